#pragma once
#include "BE/Editing.h"

// A layer goes above or below others, with its links, its dissolves and its effects. The numbers are those of the
// tracks of pictures.
struct MoveLayer {
    BE::ISequenceRef mSequence;
    ORX::UInt64 mFrom, mTo;

    void Commit(BE::ITransaction& transaction) const;
};
