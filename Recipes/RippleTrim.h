#pragma once
#include "BE/Editing.h"

namespace Recipes {

// An edge of a shot moves, and the rest of the film with it. Less far, if there is no more footage. What lies on the
// pictures that go is deleted with them, and so is what their speaker says there. What others say under a silent
// picture stays whole, or the edit throws. Music that begins with the shot still does so when the head is trimmed. For
// a clip that is no shot take Trim, unless the film has sound alone.
struct RippleTrim {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mClip;
    BE::SequenceTrimType mSide;
    kelmediatypes::TickTime mWish;

    void Commit(BE::ITransaction& transaction) const;
};

} // namespace Recipes
