#pragma once
#include "BE/Editing.h"

namespace Recipes {

// An insert parts the shots at the time, and the rest of the film moves away. Where somebody is heard across a cut, he
// is seen for as long, and the new shot begins beside his words: ask it for its time. A song plays on under what comes
// into it, and under a photo beside its row. The speech of a shot pauses there: beside a photo over it, another photo
// is refused. A voice goes on over a silent picture that comes in.
enum class Edit { kOverwrite, kInsert };

// New clips go on the tracks, and the first shot to the time. Tracks that are not there yet are added. On a higher
// track a picture is a cutaway. Name a track for its sound: where this would cover music or a voice, the edit throws.
// An overwrite puts sound alone on its sample, or with a picture that begins there.
//
// Under a silent picture the old speech goes on. So a photo can change under its sentence, and only its name goes. A
// talking shot takes the place of what the people in the covered pictures say there. Nobody else loses a word: where
// the new sound would cover somebody beside it, or talk into a voice, the edit throws.
struct Place {
    BE::ISequenceRef mSequence;
    Edit mEdit;
    BE::ITrackItemSelectionRef mPiece;
    kelmediatypes::TickTime mTime;
    int mTrack = 0, mSoundTrack = mTrack;

    void Commit(BE::ITransaction& transaction) const;
};

} // namespace Recipes
