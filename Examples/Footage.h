#pragma once
#include "BE/Host/MediaInfo.h"

// The engine opens no media file; its host does, and tells it what is in there. Our footage is a WAVE file with a
// picture that nobody draws.

inline constexpr kelmediatypes::FrameRate kVideoRate = kelmediatypes::kFrameRate_VideoPAL;
inline constexpr ORX::ParamRect kFrameRect{0, 0, 1920, 1080};
inline constexpr kelmediatypes::FieldType kProgressive{0};

// Empty when the file cannot be read.
BE::Deprecated::IMediaInfoRef OpenFootage(const kelcore::UTF16String& inPath);

// Finds the footage of an opened project again, on several threads of the engine at once.
class FootageProvider final : public BE::IMediaInfoProvider {
    ORX_OBJECT(FootageProvider, BE::IMediaInfoProvider)
public:
    ORX::Result GetMediaInfo(kelcore::utility::Guid&, kelcore::UTF16String& ioFilePath, kelcore::UTF16String&,
                             MF::BinaryData&, BE::PluginDependencyMap&, bool, const kelmediatypes::FrameRate&,
                             const kelmediatypes::PixelAspectRatio&, const ORX::ParamRect&,
                             const kelmediatypes::FrameRate&, BE::Deprecated::IMediaInfoRef& outInfo) override;
};
