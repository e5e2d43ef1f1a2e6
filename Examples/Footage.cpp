#include "Footage.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <regex>

#include "BE/Core/MediaTypes.h"
#include "BE/Media/Relinking.h"
#include "ORX/Files.h"
#include "ORX/Hash.h"
#include "ORX/Timecode.h"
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
        // Less than a picture of the film is no loss: the end of the file lies between two of them.
        const bool isThere = TickTime(inFirstFrame, kAudioRate) < GetDuration() + TickTime(1, kFrameRate_Video10);
        return isThere ? result : ORX::kResult_Failure;
    }
};

class FootagePicture final : public Picture {
    ORX_OBJECT(FootagePicture, Picture)
public:
    FootagePicture(const TickTime& inDuration, const FrameRate& inRate, bool inIsStill)
        : mDuration(inDuration), mRate(inRate), mIsStill(inIsStill)
    {}
    FrameRate GetFrameRate() override { return mRate; }
    TickTime GetDuration() override { return mDuration; }
    ORX::UInt32 GetKind() override { return mIsStill ? MF::kSourceKind_StillImage : 0; }

private:
    const TickTime mDuration;
    const FrameRate mRate;
    const bool mIsStill;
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

// Tells this footage from any other, wherever its copies lie: the size of the file, and a checksum of pieces from its
// first byte to its last. A camera writes at the ends when it was shot. A new mix of the same length has the same
// silence there, and differs in between. The date is no help: a copy or another time zone changes it.
MF::BinaryData GetVersion(const UTF16String& inPath)
{
    std::ifstream file(ORX::NativePath(inPath), std::ios::binary | std::ios::ate);
    const std::int64_t size = file.tellg();
    if (size < 0) return {};
    constexpr int kPieces = 8; // more of them are slow on a disk that turns
    std::string piece(1 << 15, '\0');
    const std::int64_t lastStart = std::max<std::int64_t>(size - std::ssize(piece), 0);
    ORX::MixHash sum;
    for (int i = 0; i < kPieces; ++i) {
        file.clear(); // of the end that it has met
        file.seekg(lastStart * i / (kPieces - 1)).read(piece.data(), std::ssize(piece));
        sum.Add(piece.data(), std::size_t(file.gcount()));
    }
    const std::int64_t version[] = {size, sum.value.words[0], sum.value.words[1], sum.value.words[2]};
    const auto* const bytes = reinterpret_cast<const std::uint8_t*>(version);
    return {bytes, bytes + sizeof version};
}

} // namespace

Footage::Footage(const UTF16String& inPath) : mFilePath(inPath), mVersion(GetVersion(inPath)) {}

bool Footage::OpenStreams()
{
    const auto sound = ORX::NewInstance<FootageSound>();
    if (!sound->Open(mFilePath)) return false;
    mSound = sound;
    mPicture = ORX::NewInstance<FootagePicture>(sound->GetDuration(), GetPictureRate(), IsStill());
    return true;
}

ORX::UInt32 Footage::HasStream(const Guid& inMediaType)
{
    return inMediaType != BE::kMediaType_Audio || !(IsStill() || GetTitle(0).ends_with(u"mute"));
}

// Other digits are no time: "Anna 2" counts from zero. A new version that began elsewhere would move every shot.
TickTime Footage::GetStart()
{
    static const std::regex kTimecode("(^| )(\\d\\d-){3}\\d\\d( mute)?$");
    const UTF16String name = GetTitle(0);
    if (!std::regex_search(ORX::MakeStdString(name), kTimecode)) return kTime_Zero;
    return ORX::Timecode::StringToTime(name, GetPictureRate(), kTimeDisplay_None, /*drop frame*/ false);
}

UTF16String Footage::GetTitle(ORX::UInt64) { return std::filesystem::path(mFilePath).stem().u16string(); }

void Footage::GetStreamIndices(ORX::UInt64 inStreamNumber, ORX::SInt32& outAudioIndex, ORX::SInt32& outVideoIndex)
{
    outAudioIndex = outVideoIndex = inStreamNumber == 0 ? 0 : -1;
}

void Footage::GetImporterStream(MF::ISourceRef& outSource, const Guid& inMediaType, ORX::SInt32)
{
    outSource = inMediaType == BE::kMediaType_Video ? mPicture : mSound;
}

ORX::Result Footage::DeleteFile(const UTF16String& inPath, const MF::BinaryData&) { return ORX::File::Delete(inPath); }

IMediaInfoRef OpenFootage(const UTF16String& inPath)
{
    if (inPath == kTitlePath) return ORX::NewInstance<Title>();
    const auto footage = ORX::NewInstance<FootageOnDisk>(inPath);
    return footage->OpenStreams() ? IMediaInfoRef(footage) : nullptr;
}

ORX::Result FootageProvider::GetMediaInfo(Guid&, UTF16String& ioFilePath, UTF16String&, MF::BinaryData&,
                                          BE::PluginDependencyMap&, bool, const FrameRate&, const PixelAspectRatio&,
                                          const ORX::ParamRect&, const FrameRate&, IMediaInfoRef& outInfo)
{
    outInfo = OpenFootage(ioFilePath);
    return outInfo ? ORX::kResult_Success : BE::kResult_MediaFileNotFound;
}
