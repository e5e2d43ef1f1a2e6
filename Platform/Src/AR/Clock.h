#pragma once
#include <limits>

#include "Frames.h"
#include "MF/TimeTransform.h"

namespace AR {

// Where a block lies on its track, and which time of a clip's media, or of the track itself, each frame stands for.
struct Clock {
    SInt64 firstFrame; // from the zero of the track
    FrameRate rate;
    TickTime origin = {};                                   // of an item
    MF::ITimeTransform* transform = nullptr;                // from the time of the item
    SInt64 firstHeard = std::numeric_limits<SInt64>::min(); // what lies before only fills the delays of the effects

    // For a block that somebody knows only by its time.
    static Clock At(const TickTime& inTime, const FrameRate& inRate)
    {
        if (!IsRate(inRate)) return {0, inRate, -inTime};
        const SInt64 frame = FrameFrom(inTime, inRate);
        return {frame, inRate, TickTime(frame, inRate) - inTime};
    }

    TickTime GetTime() const { return GetTime(firstFrame); }
    TickTime GetTime(SInt64 inFrame) const
    {
        const TickTime time = TickTime(inFrame, rate) - origin;
        return transform ? transform->MapTime(time, false) : time;
    }

    Clock From(SInt64 inFrame) const { return {inFrame, rate, origin, transform, firstHeard}; }
};

// While one lives, this thread renders what nobody hears, to fill the memory of effects. So no automation is recorded.
class RunIn {
public:
    explicit RunIn(bool inIsUnheard = true) : mWasUnderWay(sIsUnderWay) { sIsUnderWay |= inIsUnheard; }
    ~RunIn() { sIsUnderWay = mWasUnderWay; }
    RunIn(const RunIn&) = delete;
    RunIn& operator=(const RunIn&) = delete;
    static bool IsUnderWay() { return sIsUnderWay; }

    // Playback has one block to make up for it, and run-ins within run-ins would add up.
    static constexpr TickTime kLongestInPlayback{0.25};

private:
    static inline thread_local bool sIsUnderWay = false;
    const bool mWasUnderWay;
};

} // namespace AR
