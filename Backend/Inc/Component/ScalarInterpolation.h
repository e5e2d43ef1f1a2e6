#pragma once
#include "Component/KeyframeInterpolator.h"

namespace BE {

// A value that jumps from keyframe to keyframe and has no speed.
template <class T>
struct HoldInterpolator {
    using Keyframe = MF::Keyframe<T>;
    using Time = kelmediatypes::TickTime;

    static void Interpolate(Keyframe* ioKeyframes, ORX::UInt32 inCount)
    {
        Keyframe& target = ioKeyframes[inCount / 2];
        target.SetValue(ioKeyframes[inCount / 2 - 1].GetValue());
        target.SetTemporalInterpolationMode(MF::kInterpolation_Hold);
        target.SetTemporalModeFlags(0);
    }
    static double GetSpeed(const Time&, const Keyframe&, const Keyframe&, const Keyframe&) { return 0.0; }
};

template <> struct KeyframeInterpolator<ORX::SInt64> : HoldInterpolator<ORX::SInt64> {};
template <> struct KeyframeInterpolator<bool> : HoldInterpolator<bool> {};
template <> struct KeyframeInterpolator<kelcore::UTF16String> : HoldInterpolator<kelcore::UTF16String> {};

// A colour. Its channels go straight to the next keyframe whatever the mode is, unless it holds.
template <>
struct KeyframeInterpolator<ORX::UInt64> {
    using Keyframe = MF::Keyframe<ORX::UInt64>;
    using Time = kelmediatypes::TickTime;

    static void Interpolate(Keyframe* ioKeyframes, ORX::UInt32 inCount);
    static double GetSpeed(const Time&, const Keyframe&, const Keyframe&, const Keyframe&) { return 0.0; }
};

} // namespace BE
