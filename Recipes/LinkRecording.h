#pragma once
#include "BE/Editing.h"

namespace Recipes {

// A recording that runs along with a speaker, such as that of his screen, becomes a part of his shot. Edits of the shot
// then keep it in step. Replace throws for such a shot, so lock the tracks of the recording for that.
struct LinkRecording {
    BE::ISequenceRef mFilm;
    BE::ITrackItemRef mSpeaker, mRecording;

    void Commit(BE::ITransaction& transaction) const;
};

} // namespace Recipes
