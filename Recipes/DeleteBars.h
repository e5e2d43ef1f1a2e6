#pragma once
#include "BE/Editing.h"

// People dance to a song that is linked with their shots, and whole bars are deleted. These mostly end between two
// pictures. So the rest of the song is slipped, and its next bar begins when it is due.
//
// Each time the dancers can be half a picture more out of step. When this adds up, slip their pictures by one.
struct DeleteBars {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mSong; // the piece in which the bars begin
    kelmediatypes::TickTime mStart, mLength;

    void Commit(BE::ITransaction& transaction) const;
};
