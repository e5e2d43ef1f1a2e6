#include "Footage.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <regex>

#include "BE/Clip/IVideoClip.h"
#include "BE/Clip/MasterClipFactory.h"
#include "BE/Core/IExecutor.h"
#include "BE/Core/MediaTypes.h"
#include "BE/Media/MediaFactory.h"
#include "BE/Media/Relinking.h"
#include "ORX/Files.h"
#include "ORX/Hash.h"
#include "ORX/Timecode.h"
#include "Recipes/Expect.h"
#include "Sound.h"

using kelcore::UTF16String;
using kelcore::utility::Guid;
using namespace BE;
using namespace BE::Deprecated;
using namespace Recipes;
using namespace kelmediatypes;

namespace {

class FootageSound final : public Sound {
    ORX_OBJECT(FootageSound, Sound)
};

// Nothing is in doubt here, and there are no settings to change.
class Picture : public IVideoSource, public MF::ISource {
    ORX_PART(Picture, IVideoSource, MF::ISource)
public:
    Picture(const TickTime& inDuration, const FrameRate& inRate, bool inIsStill)
        : mDuration(inDuration), mRate(inRate), mIsStill(inIsStill)
    {}
    TickTime GetDuration() override { return mDuration; }
    FrameRate GetFrameRate() override { return mRate; }
    ORX::UInt32 GetKind() override { return mIsStill ? MF::kSourceKind_StillImage : 0; }
    ORX::ParamRect GetFrameRect() override { return {0, 0, 1920, 1080}; }
    PixelAspectRatio GetPixelAspectRatio() override { return kPixelAspectRatio_Square; }
    FieldType GetFieldType() override { return kProgressive; }
    bool IsNumberedStills() override { return false; }
    bool IsContinuousTime() override { return false; }
    bool CarriesPulldown() override { return false; }
    ORX::UInt32 GetCodecType() override { return 0; }
    ORX::UInt32 GetAlphaType() override { return 0; }
    bool IsAlphaInverted() override { return false; }
    ORX::ParamColor GetAlphaMatteColor() override { return {}; }
    bool IsAlphaUncertain(ORX::UInt32) override { return false; }
    bool IsPixelAspectRatioUncertain() override { return false; }
    bool IsFieldTypeUncertain() override { return false; }

private:
    const TickTime mDuration;
    const FrameRate mRate;
    const bool mIsStill;
};

class FootagePicture final : public Picture {
    ORX_OBJECT(FootagePicture, Picture)
public:
    using Picture::Picture;
};

class Importer : public IMediaInfo {
    ORX_PART(Importer, IMediaInfo)
public:
    Guid GetImplementationID() override { return Guid("0c5e7b1a-3d42-4f6b-9a18-52e4c7d90b33"); }
    ORX::Result CreateImporterStream(const Guid& inMediaType, ORX::SInt32 inIndex, const MF::BinaryData&,
                                     const FrameRate&, const UTF16String&, MF::ISourceRef& outSource) override
    {
        GetImporterStream(outSource, inMediaType, inIndex);
        return ORX::kResult_Success;
    }
    bool IsCacheable() override { return true; }

    // What follows serves files that change while they are open, and importers with settings.
    ORX::ImmutableString GetStationName() override { return {}; }
    bool IsFilePending() override { return false; }
    ORX::Result CloneWithImporterPrefs(IMediaInfoRef& outInfo, const MF::BinaryData&) override
    {
        outInfo = this;
        return ORX::kResult_Success;
    }
    ORX::Result ChangeImporterSettings(const ORX::ORXUnknownRef&, MF::BinaryData&, PluginDependencyMap&,
                                       UTF16String&) override
    {
        return ORX::kResult_Failure;
    }
    void GetImporterData(MF::BinaryData& outData) override { outData.clear(); }
    UTF16String GetImporterText() override { return {}; }
    bool Flag15() override { return false; }
    bool Flag16() override { return false; }
    bool Flag17() override { return false; }
    bool Flag20() override { return false; }
};

// A title has no file. This name stands for the path of each.
const UTF16String kTitlePath = u"Title";

// The same object for all titles: what they show is drawn from the importer preferences of their media.
class Title final : public Picture, public Importer {
    ORX_OBJECT(Title, Picture, Importer)
public:
    Title() : Picture(TickTime(1, kVideoRate), kVideoRate, /*still*/ true) {} // a clip can be of any length

    UTF16String GetFilePath() override { return kTitlePath; }
    UTF16String GetActualMediaFilePath(ORX::UInt64) override { return kTitlePath; }
    UTF16String GetTitle(ORX::UInt64) override { return kTitlePath; }
    ORX::UInt32 HasStream(const Guid& inMediaType) override { return inMediaType == kMediaType_Video; }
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

// What the engine is told of a file, which has one stream of each kind.
class Footage final : public Importer, public IMediaFile, public IMediaLoggingInfo {
    ORX_OBJECT(Footage, Importer, IMediaFile, IMediaLoggingInfo)
public:
    Footage(const UTF16String& inPath, const FrameRate& inRate, const ORX::InterfaceRef<FootageSound>& inSound)
        : mFilePath(inPath), mTitle(std::filesystem::path(inPath).stem().u16string()), mVersion(GetVersion(inPath)),
          mRate(inRate), mSound(inSound),
          mPicture(ORX::NewInstance<FootagePicture>(inSound->GetDuration(), inRate, mTitle.ends_with(u"still")))
    {}

    UTF16String GetFilePath() override { return mFilePath; }
    UTF16String GetActualMediaFilePath(ORX::UInt64) override { return mFilePath; }
    UTF16String GetTitle(ORX::UInt64) override { return mTitle; }
    void GetModificationState(MF::BinaryData& outState) override { outState = mVersion; }

    ORX::UInt32 HasStream(const Guid& inMediaType) override
    {
        return inMediaType == kMediaType_Audio ? !(mTitle.ends_with(u"still") || mTitle.ends_with(u"mute"))
                                               : !mTitle.ends_with(u"sound");
    }
    void GetStreamIndices(ORX::UInt64 inStreamNumber, ORX::SInt32& outAudioIndex, ORX::SInt32& outVideoIndex) override
    {
        outAudioIndex = inStreamNumber == 0 ? 0 : -1;
        outVideoIndex = mTitle.ends_with(u"sound") ? -1 : outAudioIndex;
    }
    void GetImporterStream(MF::ISourceRef& outSource, const Guid& inMediaType, ORX::SInt32) override
    {
        outSource = inMediaType == kMediaType_Video ? mPicture : mSound;
    }

    // Other digits are no time: "Anna 2" counts from zero. A new version that began elsewhere would move every shot.
    TickTime GetStart() override
    {
        static const std::regex kTimecode("(^| )(\\d\\d-){3}\\d\\d( mute)?$");
        if (!std::regex_search(ORX::MakeStdString(mTitle), kTimecode)) return kTime_Zero;
        return ORX::Timecode::StringToTime(mTitle, mRate, kTimeDisplay_None, /*drop frame*/ false);
    }
    UTF16String GetTapeName() override { return {}; }
    bool IsDropFrame() override { return false; }
    UTF16String GetLogComment() override { return {}; }
    bool GetLoggingFlag() override { return false; }
    bool UsesAlternateStart() override { return false; } // for recorders with a second clock
    TickTime GetAlternateStart() override { return {}; }
    UTF16String GetAlternateTapeName() override { return {}; }

    // The engine asks this of rendered files and proxies alone, and never of footage.
    ORX::Result DeleteFile(const UTF16String& inPath, const MF::BinaryData&) override
    {
        return ORX::File::Delete(inPath);
    }
    Guid GetFirstID() override { return {}; }
    Guid GetSecondID() override { return {}; }
    void ReleaseFile(const UTF16String&, const MF::BinaryData&) override {}
    ORX::Result RefreshFile(const UTF16String&, const MF::BinaryData&, const PluginDependencyMap&) override
    {
        return ORX::kResult_Success;
    }
    bool Flag10() override { return false; }

private:
    const UTF16String mFilePath, mTitle;
    const MF::BinaryData mVersion;
    const FrameRate mRate;
    const MF::ISourceRef mSound, mPicture;
};

} // namespace

IMediaInfoRef OpenFootage(const UTF16String& inPath, const FrameRate& inRate)
{
    if (inPath == kTitlePath) return ORX::NewInstance<Title>();
    const auto sound = ORX::NewInstance<FootageSound>();
    return sound->Open(inPath) ? ORX::NewInstance<Footage>(inPath, inRate, sound) : IMediaInfoRef();
}

IMediaRef MakeMedia(const UTF16String& inPath, const FrameRate& inRate)
{
    const IMediaInfoRef footage = OpenFootage(inPath, inRate);
    Expect(bool(footage), "footage in the file");
    IMediaRef media;
    ExpectSuccess(MediaFactory::CreateFileMedia(footage, /*importer's settings*/ {}, /*dependencies*/ {},
                                                /*no effect*/ {}, /*ignore video*/ false, /*ignore audio*/ false,
                                                kAllAudioChannels, /*stream*/ 0, media),
                  "a media");
    return media;
}

IMasterClipRef MakeMasterClip(const IMediaRef& inMedia)
{
    if (inMedia->IsOffline() && inMedia->IsInfinite()) // a photo, which can be seen for as long as the user wants
        ExecuteActionWithoutUndoOrNotification(inMedia->CreateSetDurationAction(TickTime(43'200.0)));
    // The display is for rates that have no timecode of their own.
    const IMasterClipRef clip = MasterClipFactory::CreateMasterClip({inMedia}, kTimeDisplay_25Timecode);
    const IVideoClipRef picture(clip->GetClip(kMediaType_Video, 0));
    if (picture) // or old footage is small, and 4K is cropped
        ExecuteActionWithoutUndoOrNotification(picture->CreateSetScaleToFrameSizeAction(true));
    return clip;
}

// Its text is saved as the importer preferences of its media. For another text execute the same action.
IMasterClipRef MakeTitle(const std::string& inText)
{
    IMediaRef media;
    ExpectSuccess(MediaFactory::CreateGeneratedMedia({}, ORX::NewInstance<Title>(), media), "a title");
    ExecuteActionWithoutUndoOrNotification(media->CreateSetImporterPrefsAction({inText.begin(), inText.end()}));
    return MakeMasterClip(media);
}

ORX::Result FootageProvider::GetMediaInfo(Guid&, UTF16String& ioFilePath, UTF16String&, MF::BinaryData&,
                                          PluginDependencyMap&, bool, const FrameRate&, const PixelAspectRatio&,
                                          const ORX::ParamRect&, const FrameRate&, IMediaInfoRef& outInfo)
{
    outInfo = OpenFootage(ioFilePath);
    return outInfo ? ORX::kResult_Success : kResult_MediaFileNotFound;
}
