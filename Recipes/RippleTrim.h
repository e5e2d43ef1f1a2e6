#pragma once
#include "BE/Editing.h"

namespace Recipes {

// An edge of a clip moves, and the rest of the film with it. Less far, if there is no more footage. Music that begins
// with the clip still does so when the head is trimmed.
struct RippleTrim {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mClip;
    BE::SequenceTrimType mSide;
    kelmediatypes::TickTime mWish;

    void Commit(BE::ITransaction& transaction) const;
};

} // namespace Recipes
