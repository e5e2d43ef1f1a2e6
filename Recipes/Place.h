#pragma once
#include "BE/Editing.h"

namespace Recipes {

// An insert parts the shots at the time, and the rest of the film moves away. Music on other tracks plays on.
enum class Edit { kOverwrite, kInsert };

// New clips go on the tracks. On a higher track a picture is a cutaway. Name a track for its sound: where this would
// cover music or a voice, the edit throws. A track that is not there yet is added. An overwrite puts sound alone on its
// sample.
struct Place {
    BE::ISequenceRef mSequence;
    Edit mEdit;
    BE::ITrackItemSelectionRef mPiece;
    kelmediatypes::TickTime mTime;
    int mTrack = 0, mSoundTrack = mTrack;

    void Commit(BE::ITransaction& transaction) const;
};

} // namespace Recipes
