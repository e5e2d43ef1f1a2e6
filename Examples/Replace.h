#pragma once
#include "Document.h"

// Another master clip plays in place of the old one: another take, or an export of the whole scene in place of the
// scene. Points, speed, gain, effects and name of the clip stay. Its picture and sound change together, unless one is
// locked, and the rest of a group of the user does not.
//
// An action of the host's own, which looks at the clip when it is executed. So a trim can come before it in one step.
struct Replace {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mClip;
    BE::IMasterClipRef mMasterClip;

    void Commit(BE::ITransaction& transaction) const;
};
