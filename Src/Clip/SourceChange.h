#pragma once
#include "Clip/Clip.h"

namespace BE {

// Keeps a cut on its frames while its source changes. Make it before the change, and finish it afterwards:
//
//     old source              |-----[ cut ]----------|
//     new source   |----------------[ cut ]----|          all of it lies later by the offset
//
// The points, the speed curve, the markers and the poster frame go along, and so do the keyframes of its effects.
class SourceChange {
public:
    using Time = kelmediatypes::TickTime;

    explicit SourceChange(const IClipRef& inCut);
    void Finish(const Time& inOffset) const;

    const ClipRef& GetCut() const { return mCut; }
    const Time& GetStart() const { return mStart; } // of what it played

private:
    Time MoveSpeedCurve(const Time& inOffset) const;
    void MoveKeyframesOfEffects(const Time& inOffset) const;

    const ClipRef mCut;
    Time mStart, mEnd; // native, and counted from the start of the source in either direction
};

} // namespace BE
