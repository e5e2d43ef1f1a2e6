#pragma once
#include "BE/Editing.h"

namespace Recipes {

// An edge of a shot moves, and the rest of the film with it. Less far, if there is no more footage. Its sound follows
// the edge, in one piece. What lies on the pictures that go is deleted with them. A name that begins with the shot, and
// such music, still do so when the head is trimmed. A voice, and what others say under a silent picture, stay whole
// and on most of their pictures, or the edit throws. It also throws where a shot that gets shorter is heard under the
// pictures beside it. For a clip that is no shot take Trim, unless the film has sound alone.
struct RippleTrim {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mClip;
    BE::SequenceTrimType mSide;
    kelmediatypes::TickTime mWish;

    void Commit(BE::ITransaction& transaction) const;
};

} // namespace Recipes
