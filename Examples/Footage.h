#pragma once
#include "BE/Clip/IMasterClip.h"
#include "BE/Host/MediaInfo.h"

// The engine opens no media file; its host does, and tells it what is in there. Our footage is a WAVE file (32-bit
// float, stereo, 48 kHz) with a picture that nobody draws. If its name ends with "mute", it has no sound, with
// "still" it is a photo, and with "sound" it is music or a voice, without a picture. "Harbour 10-00-02-00" tells the
// timecode of its first picture.

inline constexpr kelmediatypes::FrameRate kVideoRate = kelmediatypes::kFrameRate_VideoPAL;
inline constexpr kelmediatypes::FieldType kProgressive{0};

// Empty when the file cannot be read. The rate of yours is in the file.
BE::Deprecated::IMediaInfoRef OpenFootage(const kelcore::UTF16String& inPath,
                                          const kelmediatypes::FrameRate& inRate = kVideoRate);

// What a clip plays, and what lies in a bin. At a Scale of 100 the pictures fit into the frame, whatever their size.
BE::Deprecated::IMediaRef MakeMedia(const kelcore::UTF16String& inPath,
                                    const kelmediatypes::FrameRate& inRate = kVideoRate);
BE::IMasterClipRef MakeMasterClip(const BE::Deprecated::IMediaRef& inMedia);
BE::IMasterClipRef MakeTitle(const std::string& inText);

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
