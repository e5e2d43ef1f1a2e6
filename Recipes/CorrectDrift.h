#pragma once
#include "BE/Editing.h"

// The clock of a camera or a recorder runs a little fast or slow. At the first time it is in step. A later clap lies at
// the wrong time, and belongs to the right one. All three are times of the scene. All files on the track are corrected,
// but not their copies in layouts: do the same there. What a camera records later keeps its old speed, so wait until it
// has stopped.
struct CorrectDrift {
    BE::ISequenceRef mScene;
    BE::ITrackRef mTrack;
    kelmediatypes::TickTime mFirst, mWrong, mRight;

    void Commit(BE::ITransaction& transaction) const;
};
