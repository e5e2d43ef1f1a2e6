#pragma once
#include "BE/Editing.h"

// A shot plays backwards, or forwards again, and its sound stays in step.
struct TurnRound {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mPicture;

    void Commit(BE::ITransaction& transaction) const;
};
