#pragma once
#include "BE/Component/IFilterPreset.h"
#include "BE/Editing.h"
#include "BE/Host/Plugins.h"

namespace Recipes {

// A look is one effect or several, such as a grade, or the animation of all titles. Each has a value of the room's own,
// which all copies keep, also those in presets. By that they are told from the effects of one clip alone, such as the
// correction of a shot.
BE::IActionRef AddLook(const BE::ITrackItemRef& inClip, const BE::IVideoFilterRef& inPlugin);
std::vector<BE::IComponentRef> FindLook(const BE::ITrackItemRef& inClip);
BE::IActionRef RemoveLook(const BE::ITrackItemRef& inClip);

// Gives a clip the look of another one. When the user has changed that, do it again: the old copy goes.
struct PasteLook {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mFrom, mTo;

    void Commit(BE::ITransaction& transaction) const;
};

// Call IFilterPreset::PostLoad before, if the preset comes from a file.
BE::IActionRef ApplyPreset(const BE::IFilterPresetRef& inPreset, const BE::ISequenceRef& inSequence,
                           const BE::ITrackItemRef& inClip);

} // namespace Recipes
