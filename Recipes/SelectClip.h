#pragma once
#include "BE/Editing.h"

namespace Recipes {

// What a click selects for a drag, a copy or a delete: a shot with its titles and sounds. If the shot was cut, each is
// selected with the piece on which it lies longest; a story over several comes alone. So does any other clip, with its
// sound, and a cutaway with the titles on it.
BE::ITrackItemSelectionRef SelectClip(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip);

} // namespace Recipes
