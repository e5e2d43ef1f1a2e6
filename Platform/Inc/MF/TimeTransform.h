#pragma once
#include "ORX/Unknown.h"
#include "kelmediatypes/TickTime.h"

namespace MF {

// Maps one time line onto another, such as the time of a clip onto that of its media. A chain, such as a speed and its
// curve, can be asked for its first link only.
struct ITimeTransform : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ITimeTransform, "a32e9997-0838-4a0b-9206-5752877d86b5")
    virtual kelmediatypes::TickTime MapTime(const kelmediatypes::TickTime& inTime, bool inFirstOnly) = 0;
    virtual kelmediatypes::TickTime GetLowerBound(const kelmediatypes::TickTime& inTime) = 0;
    virtual kelmediatypes::TickTime GetUpperBound(const kelmediatypes::TickTime& inTime) = 0;
    virtual kelmediatypes::TickTime UnmapTime(const kelmediatypes::TickTime& inTime, bool inFirstOnly) = 0;
    virtual double GetSpeedAtTime(const kelmediatypes::TickTime& inTime) = 0;
};
using ITimeTransformRef = ORX::InterfaceRef<ITimeTransform>;

// The numbers of a transform at constant speed.
struct ITimeTransformData : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ITimeTransformData, "5029226a-1568-481c-ba1b-9184aaa7c203")
    virtual kelmediatypes::TickTime GetOrigin() = 0;
    virtual double GetRate() = 0;
    virtual kelmediatypes::TickTime GetLowerLimit() = 0;
    virtual kelmediatypes::TickTime GetUpperLimit() = 0;
};
using ITimeTransformDataRef = ORX::InterfaceRef<ITimeTransformData>;

// Maps t to origin + t * rate, kept within the limits. Answers both interfaces and never changes, so that threads
// can share it.
ITimeTransformRef CreateTimeTransform(const kelmediatypes::TickTime& inOrigin, double inRate,
                                      const kelmediatypes::TickTime& inLowerLimit,
                                      const kelmediatypes::TickTime& inUpperLimit);

// Whether CreateTimeTransform made it. A chain with a speed curve answers ITimeTransformData too, for its first link.
bool IsLinear(const ITimeTransformRef& inTransform);

} // namespace MF
