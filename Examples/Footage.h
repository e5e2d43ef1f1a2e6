#pragma once
#include "BE/Host/MediaInfo.h"

// The engine opens no media file; its host does, and tells it what is in there. Our footage is a WAVE file (32-bit
// float, stereo, 48 kHz) with a picture that nobody draws.

inline constexpr kelmediatypes::FrameRate kVideoRate = kelmediatypes::kFrameRate_VideoPAL;
inline constexpr ORX::ParamRect kFrameRect{0, 0, 1920, 1080}; // of footage and titles; AddSequence has that of films
inline constexpr kelmediatypes::FieldType kProgressive{0};

// What our footage and titles have in common: nothing is in doubt, and there are no settings to change.
class Picture : public BE::Deprecated::IVideoSource, public MF::ISource {
    ORX_PART(Picture, BE::Deprecated::IVideoSource, MF::ISource)
public:
    kelmediatypes::FrameRate GetFrameRate() override { return kVideoRate; }
    ORX::ParamRect GetFrameRect() override { return kFrameRect; }
    kelmediatypes::PixelAspectRatio GetPixelAspectRatio() override { return kelmediatypes::kPixelAspectRatio_Square; }
    kelmediatypes::FieldType GetFieldType() override { return kProgressive; }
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
};

class Importer : public BE::Deprecated::IMediaInfo {
    ORX_PART(Importer, BE::Deprecated::IMediaInfo)
public:
    using Text = kelcore::UTF16String;
    using Guid = kelcore::utility::Guid;

    Guid GetImplementationID() override { return Guid("0c5e7b1a-3d42-4f6b-9a18-52e4c7d90b33"); }
    ORX::Result CreateImporterStream(const Guid& inMediaType, ORX::SInt32 inIndex, const MF::BinaryData&,
                                     const kelmediatypes::FrameRate&, const Text&, MF::ISourceRef& outSource) override
    {
        GetImporterStream(outSource, inMediaType, inIndex);
        return ORX::kResult_Success;
    }
    bool IsCacheable() override { return true; }

    // What follows serves files that change while they are open, and importers with settings.
    ORX::ImmutableString GetStationName() override { return {}; }
    bool IsFilePending() override { return false; }
    ORX::Result CloneWithImporterPrefs(BE::Deprecated::IMediaInfoRef& outInfo, const MF::BinaryData&) override
    {
        outInfo = this;
        return ORX::kResult_Success;
    }
    ORX::Result ChangeImporterSettings(const ORX::ORXUnknownRef&, MF::BinaryData&, BE::PluginDependencyMap&,
                                       Text&) override
    {
        return ORX::kResult_Failure;
    }
    void GetImporterData(MF::BinaryData& outData) override { outData.clear(); }
    Text GetImporterText() override { return {}; }
    bool Flag15() override { return false; }
    bool Flag16() override { return false; }
    bool Flag17() override { return false; }
    bool Flag20() override { return false; }
};

// What the engine is told of a file, which has one stream of each kind. If its name ends with "mute", it has no sound,
// and with "still" it is a photo.
class Footage : public Importer, public BE::Deprecated::IMediaFile, public BE::Deprecated::IMediaLoggingInfo {
    ORX_PART(Footage, Importer, BE::Deprecated::IMediaFile, BE::Deprecated::IMediaLoggingInfo)
public:
    explicit Footage(const Text& inPath);
    bool OpenStreams(); // as long as the file is now; false when it cannot be read
    virtual kelmediatypes::FrameRate GetPictureRate() const { return kVideoRate; } // yours is in the file

    Text GetFilePath() override { return mFilePath; }
    Text GetActualMediaFilePath(ORX::UInt64) override { return mFilePath; }
    Text GetTitle(ORX::UInt64) override;

    ORX::UInt32 HasStream(const Guid& inMediaType) override;
    void GetStreamIndices(ORX::UInt64 inStreamNumber, ORX::SInt32& outAudioIndex, ORX::SInt32& outVideoIndex) override;
    void GetImporterStream(MF::ISourceRef& outSource, const Guid& inMediaType, ORX::SInt32) override;
    void GetModificationState(MF::BinaryData& outState) override { outState = mVersion; }

    // Of the first picture. Our recorders write it into the name of the file: "Harbour 10-00-02-00.wav".
    kelmediatypes::TickTime GetStart() override;
    Text GetTapeName() override { return {}; }
    bool IsDropFrame() override { return false; }
    Text GetLogComment() override { return {}; }
    bool GetLoggingFlag() override { return false; }
    bool UsesAlternateStart() override { return false; } // for recorders with a second clock
    kelmediatypes::TickTime GetAlternateStart() override { return {}; }
    Text GetAlternateTapeName() override { return {}; }

    // The engine asks this of rendered files and proxies alone, and never of footage.
    ORX::Result DeleteFile(const Text& inPath, const MF::BinaryData&) override;
    Guid GetFirstID() override { return {}; }
    Guid GetSecondID() override { return {}; }
    void ReleaseFile(const Text&, const MF::BinaryData&) override {}
    ORX::Result RefreshFile(const Text&, const MF::BinaryData&, const BE::PluginDependencyMap&) override
    {
        return ORX::kResult_Success;
    }
    bool Flag10() override { return false; }

private:
    bool IsStill() { return GetTitle(0).ends_with(u"still"); }

    const Text mFilePath;
    const MF::BinaryData mVersion;
    MF::ISourceRef mSound, mPicture;
};

// A title has no file. This name stands for the path of each, and its text is with its media (see Pictures.cpp).
inline const kelcore::UTF16String kTitlePath = u"Title";

// Footage, or a title. Empty when the file cannot be read.
BE::Deprecated::IMediaInfoRef OpenFootage(const kelcore::UTF16String& inPath);

// Opens the footage of an opened project again, on several threads of the engine at once. It looks nowhere but at the
// saved paths, and takes any version: Document::Open refuses another one.
class FootageProvider final : public BE::IMediaInfoProvider {
    ORX_OBJECT(FootageProvider, BE::IMediaInfoProvider)
public:
    ORX::Result GetMediaInfo(kelcore::utility::Guid&, kelcore::UTF16String& ioFilePath, kelcore::UTF16String&,
                             MF::BinaryData&, BE::PluginDependencyMap&, bool, const kelmediatypes::FrameRate&,
                             const kelmediatypes::PixelAspectRatio&, const ORX::ParamRect&,
                             const kelmediatypes::FrameRate&, BE::Deprecated::IMediaInfoRef& outInfo) override;
};
