#pragma once
#include "BE/Editing.h"

// Another version of a film, to be cut on its own. It is in no project yet, and its sound has to be rendered anew.
BE::ISequenceRef MakeVersion(const BE::ISequenceRef& inSequence, const kelcore::UTF16String& inName);

// Two versions of a film share their footage, titles and nested scenes. From now on this one has its own, which all of
// its clips play that have played the same as this clip. So a new file can take its place in this version alone. Each
// shot keeps its camera, its effects and its notes. What is nested in the scene is still shared. Throws if one of the
// clips is locked.
struct Separate {
    BE::IProjectRef mProject;
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mClip;

    void Commit(BE::ITransaction& transaction) const;
};
