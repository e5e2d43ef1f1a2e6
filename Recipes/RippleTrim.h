#pragma once
#include "BE/Editing.h"

namespace Recipes {

// An edge of a shot moves, and the rest of the film with it. Less far, if there is no more footage. Its sound follows
// the edge. But what a shorter shot says on under the pictures behind it stays there. What lies on the pictures that go
// is deleted with them. A name that begins with the shot, and such music, still do so when the head is trimmed. A
// voice, and what others say under a silent picture, stay whole, or the edit throws. For a clip that is no shot take
// Trim, unless the film has sound alone.
struct RippleTrim {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mClip;
    BE::SequenceTrimType mSide;
    kelmediatypes::TickTime mWish;

    void Commit(BE::ITransaction& transaction) const;
};

} // namespace Recipes
