#pragma once
#include <set>

#include "MF/Keyframe.h"

namespace BE {

// The curve of a time remapping: it leads from clip time to media time in seconds, so its slope is the playback speed.
// A speed ramp joins the speeds of the segments on both sides of it, which is why this needs all keyframes.
struct TimeRemappingInterpolator {
    using Keyframe = MF::Keyframe<double>;
    using Set = std::set<Keyframe, MF::KeyframePositionLess>;
    using Time = kelmediatypes::TickTime;

    // Fills the middle one of three or five keyframes, as KeyframeInterpolator does.
    static void Interpolate(Keyframe* ioWindow, ORX::UInt32 inCount, const Set& inKeyframes);

    // 0 before the first and after the last keyframe.
    static double GetSpeed(const Time& inTime, const Set& inKeyframes);
};

} // namespace BE
