#pragma once
#include "BE/Editing.h"

// A finished effects shot takes the place of one cut, and the sound goes on playing the take. The shot has the pictures
// of the take from `mStart` on. That can be before the cut begins, so that its edges can still be trimmed. For a clip
// of several cameras it is a time of their scene, and not of a file. It is one step of undo.
struct TakeEffectsShot {
    BE::IClipTrackItemRef mCut;
    BE::IMasterClipRef mShot;
    kelmediatypes::TickTime mStart;

    void Commit(BE::ITransaction& transaction) const;
};
