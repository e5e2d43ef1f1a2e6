#include "Footage.h"

#include <chrono>
#include <filesystem>

#include "BE/Core/MediaTypes.h"
#include "BE/Media/Relinking.h"
#include "ORX/Files.h"
#include "Sound.h"

using kelcore::UTF16String;
using kelcore::utility::Guid;
using namespace BE::Deprecated;
using namespace kelmediatypes;

namespace {

class FootageSound final : public Sound {
    ORX_OBJECT(FootageSound, Sound)
public:
    // A film may play more than is in the file, such as a recording of which only a part has arrived here. Silence
    // would pass for its sound, and an export for complete.
    ORX::Result Read(ORX::SInt64 inFirstFrame, AR::AudioBuffer& outBuffer) override
    {
        const ORX::Result result = Sound::Read(inFirstFrame, outBuffer);
        // Less than a picture is no loss: the end of a clip lies between two of them.
        const bool isThere = TickTime(inFirstFrame, kAudioRate) < GetDuration() + TickTime(1, kVideoRate);
        return isThere ? result : ORX::kResult_Failure;
    }
};

class FootagePicture final : public Picture {
    ORX_OBJECT(FootagePicture, Picture)
public:
    explicit FootagePicture(const TickTime& inDuration) : mDuration(inDuration) {}
    TickTime GetDuration() override { return mDuration; }
    ORX::UInt32 GetKind() override { return 0; }

private:
    const TickTime mDuration;
};

// The same object for all titles: what they show is drawn from the importer preferences of their media.
class Title final : public Picture, public Importer {
    ORX_OBJECT(Title, Picture, Importer)
public:
    TickTime GetDuration() override { return TickTime(1, kVideoRate); } // a clip can be of any length
    ORX::UInt32 GetKind() override { return MF::kSourceKind_StillImage; }

    Text GetFilePath() override { return kTitlePath; }
    Text GetActualMediaFilePath(ORX::UInt64) override { return kTitlePath; }
    Text GetTitle(ORX::UInt64) override { return kTitlePath; }
    ORX::UInt32 HasStream(const Guid& inMediaType) override { return inMediaType == BE::kMediaType_Video; }
    void GetStreamIndices(ORX::UInt64, ORX::SInt32& outAudioIndex, ORX::SInt32& outVideoIndex) override
    {
        outAudioIndex = -1;
        outVideoIndex = 0;
    }
    void GetImporterStream(MF::ISourceRef& outSource, const Guid& inMediaType, ORX::SInt32) override
    {
        outSource = HasStream(inMediaType) ? this : nullptr;
    }
    void GetModificationState(MF::BinaryData& outState) override { outState.clear(); }
};

class FootageOnDisk final : public Footage {
    ORX_OBJECT(FootageOnDisk, Footage)
public:
    using Footage::Footage;
};

// The size and date of a file, as bytes. Other footage at the same path has others, and what was rendered of the old is
// not played. The date counts in steps of two seconds, to which archives and some disks round it.
MF::BinaryData GetVersion(const UTF16String& inPath)
{
    const std::filesystem::path file(inPath);
    std::error_code error;
    using Step = std::chrono::duration<std::int64_t, std::ratio<2>>;
    const auto date = std::chrono::floor<Step>(last_write_time(file, error).time_since_epoch());
    const std::int64_t version[] = {std::int64_t(file_size(file, error)), date.count()};
    const auto* const bytes = reinterpret_cast<const std::uint8_t*>(version);
    return error ? MF::BinaryData() : MF::BinaryData(bytes, bytes + sizeof version);
}

} // namespace

Footage::Footage(const UTF16String& inPath, const UTF16String& inPathInProject)
    : mFilePath(inPath), mPathInProject(inPathInProject), mVersion(GetVersion(inPath))
{}

bool Footage::OpenStreams()
{
    const auto sound = ORX::NewInstance<FootageSound>();
    if (!sound->Open(mFilePath)) return false;
    mSound = sound;
    mPicture = ORX::NewInstance<FootagePicture>(sound->GetDuration());
    return true;
}

UTF16String Footage::GetTitle(ORX::UInt64) { return std::filesystem::path(mPathInProject).stem().u16string(); }

void Footage::GetStreamIndices(ORX::UInt64 inStreamNumber, ORX::SInt32& outAudioIndex, ORX::SInt32& outVideoIndex)
{
    outAudioIndex = outVideoIndex = inStreamNumber == 0 ? 0 : -1;
}

void Footage::GetImporterStream(MF::ISourceRef& outSource, const Guid& inMediaType, ORX::SInt32)
{
    outSource = inMediaType == BE::kMediaType_Video ? mPicture : mSound;
}

ORX::Result Footage::DeleteFile(const UTF16String& inPath, const MF::BinaryData&) { return ORX::File::Delete(inPath); }

IMediaInfoRef OpenFootage(const UTF16String& inPath) { return OpenFootage(inPath, inPath); }

IMediaInfoRef OpenFootage(const UTF16String& inPath, const UTF16String& inPathInProject)
{
    if (inPath == kTitlePath) return ORX::NewInstance<Title>();
    const auto footage = ORX::NewInstance<FootageOnDisk>(inPath, inPathInProject);
    return footage->OpenStreams() ? IMediaInfoRef(footage) : nullptr;
}

ORX::Result FootageProvider::GetMediaInfo(Guid&, UTF16String& ioFilePath, UTF16String&, MF::BinaryData&,
                                          BE::PluginDependencyMap&, bool, const FrameRate&, const PixelAspectRatio&,
                                          const ORX::ParamRect&, const FrameRate&, IMediaInfoRef& outInfo)
{
    outInfo = OpenFootage(ioFilePath);
    return outInfo ? ORX::kResult_Success : BE::kResult_MediaFileNotFound;
}
