#pragma once
#include "ORX/Unknown.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

// A range of a media or a sequence, played at a speed.
struct IClip : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IClip, "eba2d349-3767-4849-8b2f-6830b863b88a")
    using Time = kelmediatypes::TickTime;

    virtual double GetPlaybackSpeed() const = 0;

    // In the time of the source. Without points the range is the whole source.
    virtual Time GetNativeInPoint() const = 0;
    virtual Time GetNativeOutPoint() const = 0;
};
using IClipRef = ORX::InterfaceRef<IClip>;

} // namespace BE
