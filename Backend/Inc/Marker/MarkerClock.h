#pragma once
#include <cmath>

#include "kelmediatypes/TickTime.h"

namespace BE {

// Between the native time in which markers are kept and the time line of their owner.
struct MarkerClock {
    using Time = kelmediatypes::TickTime;

    double speed = 1.0; // negative when the owner plays backwards
    Time end;           // of the owner's time line; only backwards needs it

    Time ToNativeTime(Time inTime) const { return ToNativeDuration(speed < 0 ? end - inTime : inTime); }
    Time ToClipTime(Time inTime) const { return speed < 0 ? end - ToClipDuration(inTime) : ToClipDuration(inTime); }
    Time ToNativeDuration(Time inDuration) const { return inDuration * std::abs(speed); }
    Time ToClipDuration(Time inDuration) const { return inDuration / std::abs(speed); }
};

} // namespace BE
