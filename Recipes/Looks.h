#pragma once
#include "BE/Host/Plugins.h"
#include "Keyframes.h"

// An effect of this clip alone, such as the correction of one shot. No look replaces it.
struct AddEffect {
    BE::ITrackItemRef mClip;
    BE::IVideoFilterRef mPlugin;

    void Commit(BE::ITransaction& transaction) const;
};

// A look is one effect or several, such as a grade, or the animation of all titles. Each has a value of the room's own,
// which all copies keep, also those in presets. By that they are found again.
struct AddLook {
    BE::ITrackItemRef mClip;
    BE::IVideoFilterRef mPlugin;

    void Commit(BE::ITransaction& transaction) const;
};
std::vector<BE::IComponentRef> FindLook(const BE::ITrackItemRef& inClip);
BE::IActionRef RemoveLook(const BE::ITrackItemRef& inClip);

// What stays of a keyframe on another clip: its time since the start, its picture, or its time to the nearer end.
enum class Keep { kStart, kPicture, kEnds };

// Gives a clip the look of another one. When the user has changed that, do it again: the old copy goes.
struct PasteLook {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mFrom, mTo;
    Keep mKeep = Keep::kStart;
    Ends mEnds = {};

    void Commit(BE::ITransaction& transaction) const;
};
