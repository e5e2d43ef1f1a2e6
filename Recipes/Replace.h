#pragma once
#include "BE/Editing.h"

namespace Recipes {

// Another master clip plays in place of the old one: another take, or the export of a scene in place of the scene. In
// and out point, speeds, gain, effects and name of the clip stay. Picture and sound change together, except what is
// locked. The other clips of a group do not change.
//
// In another take the action begins elsewhere: `mOffset` tells how much later, or earlier if it is below zero. The clip
// then plays that later part, and its keyframes and notes stay on the action. In place of a still, such as a panel of a
// storyboard, a take begins at its first picture, or so much later, and is silent.
//
// Throws if all of the shot is locked. Also if the new footage is too short or has other channels.
//
// Throws as well if a clip of other footage is linked, such as a recorder: the new scene would be heard in its place.
// Lock the track of that clip for this edit, and then replace it alone. Another angle would show the old take: delete
// it first.
struct Replace {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mClip;
    BE::IMasterClipRef mMasterClip;
    kelmediatypes::TickTime mOffset = kelmediatypes::kTime_Zero;

    void Commit(BE::ITransaction& transaction) const;
};

} // namespace Recipes
