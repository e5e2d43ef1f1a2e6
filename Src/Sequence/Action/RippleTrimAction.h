#pragma once
#include "BE/Sequence/TrimOptions.h"
#include "Sequence/Sequence.h"

namespace BE {

// A tail:  | abcd | B |  ->  | ab | B |          A head keeps its start:  | abcd | B |  ->  | cd | B |
//
// What follows moves along on the clips' own tracks and on all that are sync-locked. It moves back only as far as every
// unlocked track has room. A transition to the first clip that moves stays if the two still meet.
struct SequenceRippleTrimItemsAction {
    SequenceRef mSequence;
    TrackItemGroupRef mSelection; // one clip on each track
    SequenceTrimType mSideToTrim;
    TrimOptions mOptions;
    kelmediatypes::TickTime mOffset;

    void Commit(ITransaction& transaction) const;
};

} // namespace BE
