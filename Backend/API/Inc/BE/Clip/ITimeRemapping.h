#pragma once
#include "ORX/Unknown.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

struct IComponentParam;

// The speed ramps of a clip: a curve from its native time to seconds of the source. It also answers MF::ITimeTransform.
struct ITimeRemapping : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ITimeRemapping, "c3d1a6f4-0b7e-4c52-9a38-5e1f8d2b7640")
    virtual bool IsIdentity() const = 0;                        // it changes nothing, and is not stored
    virtual kelmediatypes::TickTime GetRemappedEnd() const = 0; // the last keyframe, or zero

    // Edit the curve through this; linked sound has its own. On a track it has a keyframe at each end of the source.
    // The last one moves on while a file grows, so select keyframes only when you move them.
    //
    // To set a whole curve, remove its keyframes and add yours. To let the user change the speed of one stretch, add a
    // keyframe with MF::kInterpolation_Time at both ends of the stretch. Then let
    // ISequenceEditor::CreateMoveTimeRemapKeyframesAction move the second one and all behind it.
    //
    // A stretch that begins with MF::kInterpolation_SpeedRamp leads smoothly from one speed to the next, if it plays at
    // the mean of both. Between two keyframes of the same value a frame stands still: add the first, move all behind it
    // by the length of the hold, and add the second there.
    virtual ORX::InterfaceRef<IComponentParam> GetSpeedParam() const = 0;

    // Both at once, without undo. The first one gives a curve without keyframes two that change nothing; the second
    // one lets a curve go on at normal speed until it has reached that time of the source.
    virtual void InitDefaultKeyframes(const kelmediatypes::TickTime& inEnd) = 0;
    virtual void ExtendToTime(const kelmediatypes::TickTime& inTime) = 0;

    virtual ORX::InterfaceRef<ITimeRemapping> Clone() = 0;
};
using ITimeRemappingRef = ORX::InterfaceRef<ITimeRemapping>;

} // namespace BE
