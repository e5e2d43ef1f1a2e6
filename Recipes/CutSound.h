#pragma once
#include "BE/Editing.h"

// Edits of sound alone, which are exact to the sample.

// Cuts all sound, and leaves the pictures whole. Together with them it would be cut between two pictures.
BE::IActionRef CutSound(const BE::ISequenceRef& inFilm, const kelmediatypes::TickTime& inTime);

// A breath or a word goes, and the play gets shorter by it. Voices that were recorded together are cut together. Music
// runs on, and what begins later moves up.
struct CutFromPlay {
    BE::ISequenceRef mPlay;
    std::vector<bool> mVoices; // which tracks of sound hold them
    kelmediatypes::TickTime mStart, mEnd;

    void Commit(BE::ITransaction& transaction) const;
};

// The same for one speaker: his words close up as far as his next pause, and all else stays at its time. It also takes
// a verse out of a song. That is exact to the sample under pictures, too.
struct CutFromSpeech {
    BE::ISequenceRef mPlay;
    ORX::UInt64 mTrack;
    kelmediatypes::TickTime mStart, mEnd;

    void Commit(BE::ITransaction& transaction) const;
};
