#pragma once
#include "Document.h"

// Another version of a film, to be cut on its own. Its sound is rendered anew.
BE::ISequenceRef MakeVersion(Document& ioDocument, const BE::ISequenceRef& inSequence,
                             const kelcore::UTF16String& inName);

// Two versions of a film share their footage, titles and nested scenes. From now on this one has its own, which all of
// its clips play that have played the same as this clip. So a new file can take its place in this version alone. Each
// shot keeps its camera, its effects and its notes. What is nested in the scene is still shared. Throws if one of the
// clips is locked.
void Separate(Document& ioDocument, const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip);

// A part that a film and another version of it have in common.
struct Part {
    Document::Time oldStart, newStart, length;
    bool operator==(const Part&) const = default;
};

// What two cuts have in common, in the order of the new one. What lies between two parts there is new, and what no part
// has of the old cut is gone. This compares the pictures on the lowest track, by their files: a new version of a file
// counts as new. For the sound another camera at the same moment is no change, and for a grade it is one. What a client
// has to see is more: see Differences.h.
std::vector<Part> CompareCuts(const BE::ISequenceRef& inOld, const BE::ISequenceRef& inNew,
                              bool inCamerasCount = false);

// A version made of parts of a film: an excerpt, or a finished film in the order of a new cut. Each part brings all its
// clips, notes and automation, and the version has the mixer of the film. What runs across the edge of a part is cut
// there, music too. Lost are dissolves at the edges, and markers for discs. No track is locked.
BE::ISequenceRef TakeParts(Document& ioDocument, const BE::ISequenceRef& inFilm, const std::vector<Part>& inParts,
                           const kelcore::UTF16String& inName);

// A scene of another version takes the place of a scene of the film, and the rest of the film moves. All clips that are
// seen and heard in the old scene come along, music too, and what was there goes. Locked tracks stay as they are, and
// so do the faders. Lost are notes and automation of the scene, and at both ends dissolves and speech that runs across.
//
// Both films have to lie in one project.
struct RestoreScene {
    BE::ISequenceRef mFilm;
    Document::Time mStart, mEnd;
    BE::ISequenceRef mOldFilm;
    Document::Time mOldStart, mOldEnd;

    void Commit(BE::ITransaction& transaction) const;
};
