#pragma once
#include "Sequence/Sequence.h"

namespace BE {

// |     A     | B |  ->  | A | X | A'| B |
// Lays items down at the places that they carry. The later pieces of the clips that they split are linked to each other
// and join the group. The own selection is sorted, but the caller cleans it.
struct SequenceOverwriteItemsAction {
    SequenceRef mSequence;
    TrackItemGroupRef mGroup;

    void Commit(ITransaction& transaction) const;
};

} // namespace BE
