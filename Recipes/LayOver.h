#pragma once
#include "Companions.h"

namespace Recipes {

// | A |  B  | C |  ->  | A |B| N | C |        Place and Move go this way, and look for voices that others talk into.
struct LayOver {
    BE::ISequenceRef mSequence;
    BE::ITrackItemSelectionRef mPiece;
    kelmediatypes::TickTime mTime;
    int mTrack, mSoundTrack;

    void Commit(BE::ITransaction& transaction) const;
};

bool IsLoud(const BE::ITrackItemRef& inNewClip); // speech or other sound, but not only a ding
kelmediatypes::TickTime StartOf(const BE::ITrackItemSelectionRef& inPiece); // of its first shot, if it has any

} // namespace Recipes
