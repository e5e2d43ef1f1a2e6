#pragma once
#include "Footage.h"

// Footage that tells its timecode and its reel. Our recorders write the time of the first picture into the name of the
// file: "Harbour 10-00-02-00.wav". A name without a time counts from zero. One that ends with "mute" has no sound.
class TimedFootage final : public Footage, public BE::Deprecated::IMediaLoggingInfo {
    ORX_OBJECT(TimedFootage, Footage, BE::Deprecated::IMediaLoggingInfo)
public:
    explicit TimedFootage(const Text& inPath) : Footage(inPath) {}

    ORX::UInt32 HasStream(const Guid& inMediaType) override;
    kelmediatypes::TickTime GetStart() override;
    Text GetTimecode(const kelmediatypes::TickTime& inTime); // counted from the first picture
    Text GetTapeName() override { return u"Card 7"; }
    bool IsDropFrame() override { return false; }
    Text GetLogComment() override { return {}; }
    bool GetLoggingFlag() override { return false; }

    // For recorders with a second clock.
    bool UsesAlternateStart() override { return false; }
    kelmediatypes::TickTime GetAlternateStart() override { return {}; }
    Text GetAlternateTapeName() override { return {}; }
};

BE::Deprecated::IMediaInfoRef OpenTimedFootage(const kelcore::UTF16String& inPath); // or a title

class TimedFootageProvider final : public BE::IMediaInfoProvider {
    ORX_OBJECT(TimedFootageProvider, BE::IMediaInfoProvider)
public:
    ORX::Result GetMediaInfo(kelcore::utility::Guid&, kelcore::UTF16String& ioFilePath, kelcore::UTF16String&,
                             MF::BinaryData&, BE::PluginDependencyMap&, bool, const kelmediatypes::FrameRate&,
                             const kelmediatypes::PixelAspectRatio&, const ORX::ParamRect&,
                             const kelmediatypes::FrameRate&, BE::Deprecated::IMediaInfoRef& outInfo) override;
};
