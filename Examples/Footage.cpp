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
};

class Picture final : public IVideoSource, public MF::ISource {
    ORX_OBJECT(Picture, IVideoSource, MF::ISource)
public:
    explicit Picture(const TickTime& inDuration) : mDuration(inDuration) {}

    TickTime GetDuration() override { return mDuration; }
    FrameRate GetFrameRate() override { return kVideoRate; }
    ORX::ParamRect GetFrameRect() override { return kFrameRect; }
    PixelAspectRatio GetPixelAspectRatio() override { return kPixelAspectRatio_Square; }
    FieldType GetFieldType() override { return kProgressive; }

    // A plain film: no stills, no alpha channel, nothing in doubt.
    ORX::UInt32 GetKind() override { return 0; }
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
};

// Its size and date, as bytes. Other footage at the same path has others, and what was rendered of the old is not
// played. The date counts in steps of two seconds, to which archives and some disks round it.
MF::BinaryData GetVersionOf(const UTF16String& inPath)
{
    const std::filesystem::path file(inPath);
    using Step = std::chrono::duration<std::int64_t, std::ratio<2>>;
    const auto date = std::chrono::floor<Step>(last_write_time(file).time_since_epoch());
    const std::int64_t version[] = {std::int64_t(file_size(file)), date.count()};
    const auto* const bytes = reinterpret_cast<const std::uint8_t*>(version);
    return {bytes, bytes + sizeof version};
}

class Footage final : public IMediaInfo, public IMediaFile {
    ORX_OBJECT(Footage, IMediaInfo, IMediaFile)
public:
    Footage(const UTF16String& inPath, const MF::ISourceRef& inSound)
        : mPath(inPath), mVersion(GetVersionOf(inPath)), mSound(inSound),
          mPicture(ORX::NewInstance<Picture>(inSound->GetDuration()))
    {}

    Guid GetImplementationID() override { return Guid("0c5e7b1a-3d42-4f6b-9a18-52e4c7d90b33"); } // of this importer
    UTF16String GetFilePath() override { return mPath; }
    UTF16String GetActualMediaFilePath(ORX::UInt64) override { return mPath; }
    UTF16String GetTitle(ORX::UInt64) override { return std::filesystem::path(mPath).stem().u16string(); }

    // One stream of each kind.
    ORX::UInt32 HasStream(const Guid&) override { return 1; }
    void GetStreamIndices(ORX::UInt64 inStreamNumber, ORX::SInt32& outAudioIndex, ORX::SInt32& outVideoIndex) override
    {
        outAudioIndex = outVideoIndex = inStreamNumber == 0 ? 0 : -1;
    }
    void GetImporterStream(MF::ISourceRef& outSource, const Guid& inMediaType, ORX::SInt32) override
    {
        outSource = inMediaType == BE::kMediaType_Video ? mPicture : mSound;
    }
    ORX::Result CreateImporterStream(const Guid& inMediaType, ORX::SInt32 inIndex, const MF::BinaryData&,
                                     const FrameRate&, const UTF16String&, MF::ISourceRef& outSource) override
    {
        GetImporterStream(outSource, inMediaType, inIndex);
        return ORX::kResult_Success;
    }

    void GetModificationState(MF::BinaryData& outState) override { outState = mVersion; }
    bool IsCacheable() override { return true; }
    ORX::Result DeleteFile(const UTF16String& inPath, const MF::BinaryData&) override
    {
        return ORX::File::Delete(inPath);
    }

    // What follows serves files that stay open or change meanwhile, and importers with settings.
    ORX::ImmutableString GetStationName() override { return {}; }
    bool IsFilePending() override { return false; }
    Guid GetFirstID() override { return {}; }
    Guid GetSecondID() override { return {}; }
    void ReleaseFile(const UTF16String&, const MF::BinaryData&) override {}
    ORX::Result RefreshFile(const UTF16String&, const MF::BinaryData&, const BE::PluginDependencyMap&) override
    {
        return ORX::kResult_Success;
    }
    ORX::Result CloneWithImporterPrefs(IMediaInfoRef& outInfo, const MF::BinaryData&) override
    {
        outInfo = this;
        return ORX::kResult_Success;
    }
    ORX::Result ChangeImporterSettings(const ORX::ORXUnknownRef&, MF::BinaryData&, BE::PluginDependencyMap&,
                                       UTF16String&) override
    {
        return ORX::kResult_Failure;
    }
    void GetImporterData(MF::BinaryData& outData) override { outData.clear(); }
    UTF16String GetImporterText() override { return {}; }
    bool Flag10() override { return false; }
    bool Flag15() override { return false; }
    bool Flag16() override { return false; }
    bool Flag17() override { return false; }
    bool Flag20() override { return false; }

private:
    const UTF16String mPath;
    const MF::BinaryData mVersion;
    const MF::ISourceRef mSound, mPicture;
};

} // namespace

IMediaInfoRef OpenFootage(const UTF16String& inPath)
{
    const auto sound = ORX::NewInstance<FootageSound>();
    if (!sound->Open(inPath)) return nullptr;
    return ORX::NewInstance<Footage>(inPath, sound);
}

ORX::Result FootageProvider::GetMediaInfo(Guid&, UTF16String& ioFilePath, UTF16String&, MF::BinaryData&,
                                          BE::PluginDependencyMap&, bool, const FrameRate&, const PixelAspectRatio&,
                                          const ORX::ParamRect&, const FrameRate&, IMediaInfoRef& outInfo)
{
    outInfo = OpenFootage(ioFilePath);
    return outInfo ? ORX::kResult_Success : BE::kResult_MediaFileNotFound;
}
