#pragma once
#include "BE/Editing.h"

namespace Recipes {

// What begins and ends in the part, and is not locked. Pictures bring their sound. Companions stay out, and so does
// music on a track without a sync lock.
BE::ITrackItemSelectionRef SelectPart(const BE::ISequenceRef& inSequence, const kelmediatypes::TickTime& inStart,
                                      const kelmediatypes::TickTime& inEnd);

} // namespace Recipes
