#pragma once
#include "BE/Editing.h"

namespace Recipes {

// A plain drag: what SelectClip answers goes to another time, over what lies there, and a gap stays behind. Pictures
// can change their track, and their sound stays on its own unless you move that, too. A title or a cutaway then belongs
// to the shot below it, and subtitles follow their words. Throws like an overwrite. But a voice can come to lie over a
// speaker: the user hears it.
struct Move {
    BE::ISequenceRef mSequence;
    BE::ITrackItemSelectionRef mClips;
    kelmediatypes::TickTime mOffset;
    int mTrackOffset = 0, mSoundTrackOffset = 0;

    void Commit(BE::ITransaction& transaction) const;
};

} // namespace Recipes
