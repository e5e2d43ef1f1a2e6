#pragma once
#include "BE/Component/IComponentParam.h"

namespace BE {

// The curve of a time remapping: its positions are native times of the clip, its values seconds of the media.
struct ITimeComponentParam : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ITimeComponentParam, "f1fdeed7-3262-4fb2-8772-a4b0bff4c5bf")
    using Time = kelmediatypes::TickTime;
    using KeyframeRange = MF::KeyframeRange<double, MF::Keyframe<double>>;

    // Whether each keyframe shows the media at its own position, to a tick.
    virtual bool IsIdentity() const = 0;

    // The position at which a curve has played that much of the media. Without a range it is the curve of the
    // parameter.
    virtual Time ClipTimeFromMediaTime(const KeyframeRange& inRange, const Time& inMediaTime) const = 0;
    virtual Time ClipTimeFromMediaTime(const Time& inMediaTime) const = 0;

    // Finds the clip span that plays under another curve what this one plays from start to end.
    virtual void ConvertClipRange(const KeyframeRange& inTarget, const Time& inStart, Time& ioEnd, Time& ioInPoint,
                                  Time& outDifference) const = 0;
};
using ITimeComponentParamRef = ORX::InterfaceRef<ITimeComponentParam>;

} // namespace BE
