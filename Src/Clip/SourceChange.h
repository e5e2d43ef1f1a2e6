#pragma once
#include "Clip/Clip.h"
#include "Clip/SpeedCurveFit.h"

namespace BE {

// Keeps a cut on its frames after its source has become another one:
//
//     old source              |-----[ cut ]----------|
//     new source   |----------------[ cut ]----|          all of it lies later by the offset
//
// The points, the speed curve, the markers and the poster frame go along, and so do the keyframes of its effects.
class SourceChange {
public:
    using Time = kelmediatypes::TickTime;

    SourceChange(const IClipRef& inCut, const Time& inOldDuration); // of the source

    const Time& GetStart() const { return mStart; } // of what it played

    void MoveCut(const Time& inOffset);
    // Both are for a clip of a master clip, where a point that is not set is an end of the source. The first one takes
    // boundaries along, with all that lies in them; after the second one the source is just the piece that they left.
    void MoveMarks(const Time& inOffset);
    void MoveMarksAndClearRange(const Time& inOffset);
    void MoveBack() const;
    bool HasMoved() const;

private:
    Time MoveSpeedCurve();
    void SetBoundaries(const Time& inStart, const Time& inEnd);

    ClipRef mCut;
    Time mOldDuration;           // of the source
    Time mStart, mEnd;           // native, and counted from the start of the source in either direction
    Time mInPoint, mOutPoint;    // as they were
    Time mOffset, mNativeOffset; // which differ where a speed curve has begun otherwise
    SpeedCurve mOldCurve;        // if it has become another one
    bool mHasNewRange = false;   // in place of these boundaries and of the points
    Time mStartBoundary = kelmediatypes::kTime_Invalid, mEndBoundary = kelmediatypes::kTime_Invalid;
};

// Calls a function that moves cuts. The step that this answers moves them back, and calls it again for the cuts that
// there are then. It answers none when all of them were in their place already.
IUndoableRef MoveCuts(std::function<std::vector<SourceChange>()> inMove);

} // namespace BE
