#pragma once
#include "BE/Marker/IMarkers.h"
#include "BE/Sequence/ISequence.h"

// The notes and the chapters of a film are markers of its sequence.

// No two may begin at the same time.
struct AddNote {
    BE::ISequenceRef mSequence;
    kelmediatypes::TickTime mTime;
    kelcore::UTF16String mText;

    void Commit(BE::ITransaction& transaction) const;
};

// A player can jump to a chapter.
struct AddChapter {
    BE::ISequenceRef mSequence;
    kelmediatypes::TickTime mTime;
    kelcore::UTF16String mName;

    void Commit(BE::ITransaction& transaction) const;
};
