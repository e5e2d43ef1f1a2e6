#pragma once
#include <memory>

#include "Clock.h"
#include "FrameReader.h"

namespace AR {

// Plays media along the time transform of a clock. Media and result have the clock's rate, and a frame is the same
// however it is reached.
struct Retimer {
    virtual ~Retimer() = default;
    virtual void Render(const Clock& inClock, AudioBuffer& outBuffer) = 0;
};

// Backwards, each begins with the last frame before the mapped time.
std::unique_ptr<Retimer> CreateReverser(FrameSource inMedia); // for exactly the natural speed
std::unique_ptr<Retimer> CreateSpeedChanger(FrameSource inMedia, bool inIsBackwards);
std::unique_ptr<Retimer> CreateTimeStretcher(FrameSource inMedia, bool inIsBackwards); // keeps the pitch

} // namespace AR
