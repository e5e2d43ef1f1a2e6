#pragma once
#include "ORX/Types.h"
#include "kelmediatypes/TickTime.h"

// The short names of the renderer's insides, and the rounding of times, which may be negative.
namespace AR {

using kelmediatypes::FrameRate;
using kelmediatypes::TickTime;
using ORX::SInt32;
using ORX::SInt64;
using ORX::UInt32;
using ORX::UInt64;

constexpr bool IsRate(const FrameRate& inRate) { return inRate.GetTicksPerFrame() > 0; }

template <class Integer>
constexpr Integer DivideDown(Integer inValue, Integer inDivisor)
{
    return inValue / inDivisor - (inValue % inDivisor < 0);
}

// The frame in which a time lies.
constexpr SInt64 FrameAt(const TickTime& inTime, const FrameRate& inRate)
{
    return DivideDown(inTime.GetTicks(), inRate.GetTicksPerFrame());
}

// The first frame that does not begin before a time: the one that a render from this time starts with. A time that went
// through a speed may be some ticks off, and still means the same frame.
constexpr SInt64 FrameFrom(const TickTime& inTime, const FrameRate& inRate)
{
    const SInt64 ticksPerFrame = inRate.GetTicksPerFrame();
    return DivideDown(inTime.GetTicks() - ticksPerFrame / 1024 - 1, ticksPerFrame) + 1;
}

// What changes with time is worked out on a grid and interpolated between, so that it does not depend on the blocks.
inline constexpr SInt64 kGridFrames = 32;
constexpr SInt64 GridPointAt(SInt64 inFrame) { return DivideDown(inFrame, kGridFrames) * kGridFrames; }

} // namespace AR
