#pragma once
#include "BE/Editing.h"

// Sound without a picture overwrites what lies there. It lies on its sample if everything counts by the rate of the
// sound: the selection, and the edit.
struct PlaceSound {
    BE::ISequenceRef mFilm;
    BE::ITrackItemSelectionRef mSound;
    kelmediatypes::TickTime mTime;
    ORX::UInt64 mTrack = 0;

    void Commit(BE::ITransaction& transaction) const;
};
