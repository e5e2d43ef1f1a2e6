#pragma once
#include "BE/Editing.h"

// The keyframes of a clip lie in the time of its source. So an animation plays as fast as its clip, and a trim cuts off
// a part of it. These two are edits that change a clip and also take care of its animation.

// The animation keeps its pace in the film at any speed of the clip, except in a freeze.
struct KeepPace {
    BE::ITrackItemRef mClip;
    BE::IActionRef mEdit;

    void Commit(BE::ITransaction& transaction) const;
};

// How long a title flies in, and how long it flies out. On a clip of another length only the time between the two is
// longer or shorter. With neither the whole animation is, like the slow zoom into a photo.
struct Ends {
    kelmediatypes::TickTime arrival, departure;
};

// Titles get longer or shorter, at the head or at the tail, and still fly out at their ends. Refuses an edit that
// leaves no time for both.
struct KeepEnds {
    std::vector<BE::ITrackItemRef> mClips;
    BE::IActionRef mEdit;
    Ends mEnds;

    void Commit(BE::ITransaction& transaction) const;
};

// From the time since a clip of the old length began to the source of this one: a time line to which keyframes go.
MF::ITimeTransformRef FitEnds(const BE::ITrackItemRef& inClip, const kelmediatypes::TickTime& inOldLength,
                              const Ends& inEnds);
