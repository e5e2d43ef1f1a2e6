#pragma once
#include "BE/Core/Action.h"
#include "ORX/Values.h"
#include "kelmediatypes/VideoFormat.h"

namespace BE {

// A clip on a video track. Its IVideoSegments answer the format of its clip until it is given one of its own.
struct IVideoClipTrackItem : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IVideoClipTrackItem, "9fadae22-09cf-48b5-a193-c6dc70698010")

    // A rectangle of zeros, or the unknown ratio, makes it follow its clip again.
    virtual IActionRef CreateSetFrameRectAction(const ORX::ParamRect& inFrameRect) = 0;
    virtual IActionRef CreateSetPixelAspectRatioAction(const kelmediatypes::PixelAspectRatio& inRatio) = 0;
};
using IVideoClipTrackItemRef = ORX::InterfaceRef<IVideoClipTrackItem>;

} // namespace BE
