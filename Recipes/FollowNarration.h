#pragma once
#include "BE/Editing.h"

// A sentence of the narrator has become longer or shorter, and the pictures follow. The shot in which it ends gets
// longer or shorter, too, and the next sentences move, also those that begin over the same shot. Execute it before you
// place a longer sentence, and after you have trimmed a shorter one.
struct FollowNarration {
    BE::ISequenceRef mSequence;
    kelmediatypes::TickTime mEnd; // of the old sentence
    kelmediatypes::TickTime mChange;

    void Commit(BE::ITransaction& transaction) const;
};
