#pragma once
#include "Document.h"

// Another master clip plays in place of the old one: another take, or the export of a scene in place of the scene. In
// and out point, speed, gain, effects and name of the clip stay. Picture and sound change together, except what is
// locked. The other clips of a group do not change.
//
// Throws if the new footage is too short, or has other channels: then place it anew. If it begins at another moment
// than the old one, slip the clip afterwards.
//
// An action of the host's own, which looks at the clip when it is executed. So a trim can come before it in one step.
struct Replace {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mClip;
    BE::IMasterClipRef mMasterClip;

    void Commit(BE::ITransaction& transaction) const;
};
