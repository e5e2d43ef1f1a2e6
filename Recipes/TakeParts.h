#pragma once
#include "CompareCuts.h"

// A version made of parts of a film: an excerpt, or a finished film in the order of a new cut. It is in no project yet.
// Each part brings all its clips, notes and automation, and the version has the mixer of the film. What runs across the
// edge of a part is cut there, music too. Lost are dissolves at the edges, and markers for discs. No track is locked.
BE::ISequenceRef TakeParts(const BE::ISequenceRef& inFilm, const std::vector<Part>& inParts,
                           const kelcore::UTF16String& inName);

// A scene of another version takes the place of a scene of the film, and the rest of the film moves. All clips that are
// seen and heard in the old scene come along, music too, and what was there goes. Locked tracks stay as they are, and
// so do the faders. Lost are notes and automation of the scene, and at both ends dissolves and speech that runs across.
//
// Both films have to lie in one project.
struct RestoreScene {
    BE::ISequenceRef mFilm;
    kelmediatypes::TickTime mStart, mEnd;
    BE::ISequenceRef mOldFilm;
    kelmediatypes::TickTime mOldStart, mOldEnd;

    void Commit(BE::ITransaction& transaction) const;
};
