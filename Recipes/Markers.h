#pragma once
#include "BE/Marker/IMarkers.h"
#include "BE/Sequence/ISequence.h"

// The notes and the chapters of a film are markers of its sequence.

// A reviewer writes a note at a picture. Two at one picture: the second note goes to the next one.
struct AddNote {
    BE::ISequenceRef mSequence;
    kelmediatypes::TickTime mTime;
    kelcore::UTF16String mText, mReviewer;

    void Commit(BE::ITransaction& transaction) const;
};

// A player can jump to a chapter.
struct AddChapter {
    BE::ISequenceRef mSequence;
    kelmediatypes::TickTime mTime;
    kelcore::UTF16String mName;

    void Commit(BE::ITransaction& transaction) const;
};
bool IsChapter(const BE::IMarkerRef& inMarker);

// From the time on. No two markers can begin at the same time.
kelmediatypes::TickTime FindFreeTime(const BE::IMarkersRef& inMarkers, kelmediatypes::TickTime inTime,
                                     const kelmediatypes::FrameRate& inRate);
