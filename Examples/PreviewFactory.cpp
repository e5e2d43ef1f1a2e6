#include "PreviewFactory.h"

#include <filesystem>

#include "BE/Backend.h"
#include "BE/Core/IPreferences.h"
#include "BE/FileCache/IFileOwner.h"
#include "ORX/Files.h"
#include "Player.h"
#include "Recipes/Expect.h"
#include "Sound.h"

using kelcore::UTF16String;
using kelmediatypes::FrameRate;
using kelmediatypes::TickTime;
using namespace BE;
using namespace Recipes;

namespace {

class Preview final : public Sound, public IAudioPreviewSource, public IFileOwner, public ORX::IWeakReferenceCapable {
    ORX_BROKERED_OBJECT(Preview, Sound, IAudioPreviewSource, IFileOwner, ORX::IWeakReferenceCapable)
public:
    Preview(const UTF16String& inPath, const IAudioRenderableRef& inSound, TickTime inStart, TickTime inLength)
        : mPath(inPath), mSound(inSound), mStart(inStart), mLength(inLength)
    {}

    bool TakeUpFile() { return mIsComplete = Open(mPath); }

    // Silence would pass for the sound, and an export for complete.
    ORX::Result Read(ORX::SInt64 inFirstFrame, AR::AudioBuffer& outBuffer) override
    {
        return mIsComplete ? Sound::Read(inFirstFrame, outBuffer) : ORX::kResult_Failure;
    }

    void Render(const IRenderProgressRef& inProgress, const ORX::ImmutableString&) override
    {
        if (!mSound) return;
        mStatus = Player(mSound, mStart, mStart + mLength, Player::Mode::kExport).WriteWave(mPath, inProgress);
        if (ORX::ResultSucceeded(mStatus) && TakeUpFile())
            mSound = nullptr; // this preview may outlive its project
        else
            DeleteFile(mPath);
    }
    bool IsComplete(bool) override { return mIsComplete; }
    ORX::Result GetStatus() override { return mStatus; }
    TickTime GetConformedTime() override { return mIsComplete ? mLength : TickTime(); }
    void PrepareForSave(const ORX::ConstString&, ORX::UInt32) override {}
    UTF16String GetFilePath() override { return mPath; }
    ORX::UInt64 GetFileSize() override
    {
        ORX::UInt64 size = 0;
        ORX::File::SizeOnDisk(mPath, size);
        return size;
    }
    ORX::Result CopyTo(const UTF16String&, const UTF16String& inNewPath) override
    {
        std::error_code error;
        return std::filesystem::copy_file(mPath, inNewPath, error) ? ORX::kResult_Success : ORX::kResult_Failure;
    }
    ORX::Result DeleteFile(const UTF16String&) override
    {
        mIsComplete = false;
        return ORX::File::Delete(mPath);
    }

    // What follows serves sources that keep their file open, or write it in the background.
    void ReleaseFile(const UTF16String&) override {}
    ORX::Result RefreshFromFile(const UTF16String&) override { return ORX::kResult_Success; }
    void Start(bool) override {}
    void Stop() override {}
    void NoteRenderContext(const ORX::ImmutableString&) override {}
    void RequestConform() override {}
    void CompleteConform() override {}

private:
    const UTF16String mPath;
    IAudioRenderableRef mSound; // until it is rendered
    const TickTime mStart, mLength;
    std::atomic<ORX::Result> mStatus = ORX::kResult_Success;
    std::atomic<bool> mIsComplete = false;
};

} // namespace

// The engine deletes the previews of earlier days only where it expects them.
UTF16String GetPreviewFolder(const UTF16String& inProjectPath)
{
    const IPreferencesRef preferences = GetBackend()->GetPreferences();
    preferences->SetProjectPath(inProjectPath);
    UTF16String folder;
    ExpectSuccess(preferences->GetScratchDiskPath(kScratchDiskFolder_PreviewAudio, folder), "a folder for previews");
    return folder;
}

void PreviewFactory::CreatePreviewSource(IAudioPreviewSourceRef& outSource, const IAudioRenderableRef& inRenderable,
                                         const Time& inLength, const Time& inStart, const FrameRate&,
                                         const UTF16String&)
{
    const UTF16String path = mFolder + u"Preview " + kelcore::utility::Guid::CreateUnique().AsString() + u".wav";
    Time length = inLength; // the last frame counts even if only a part of it is asked for
    if (length.AlignToFrame(kAudioRate) < inLength) length.AddFrames(1, kAudioRate);
    outSource = ORX::NewInstance<Preview>(path, inRenderable, inStart, length);
}

void PreviewFactory::OpenPreviewSource(IAudioPreviewSourceRef& outSource, const IAudioRenderableRef&,
                                       const Time& inLength, const FrameRate&, const UTF16String&,
                                       const UTF16String& inPath)
{
    outSource = nullptr;
    // Links are followed first, or one of them could lead anywhere.
    std::error_code missing;
    const auto file = std::filesystem::canonical(ORX::NativePath(inPath), missing);
    const auto folder = std::filesystem::canonical(ORX::NativePath(mFolder), missing);
    if (file.parent_path().parent_path() != folder.parent_path()) return;
    const auto preview = ORX::NewInstance<Preview>(inPath, nullptr, Time(), inLength);
    if (preview->TakeUpFile()) outSource = preview;
}
