#pragma once
#include "BE/Sequence/IAudioTrack.h"
#include "BE/Sequence/ISequence.h"

// Adds a submix, and leads the track through it. The submix has its ID only when it is in the mixer, so this is one
// action of two edits.
struct LeadThroughSubmix {
    BE::ISequenceRef mFilm;
    BE::IAudioTrackRef mTrack, mSubmix;
    float mLevel;

    void Commit(BE::ITransaction& transaction) const;
};

// Sends a copy of the track into a submix. A new send has the volume 0, and can be turned up only when it is there.
struct SendToSubmix {
    BE::ISequenceRef mFilm;
    BE::IAudioTrackRef mTrack, mSubmix;

    void Commit(BE::ITransaction& transaction) const;
};
