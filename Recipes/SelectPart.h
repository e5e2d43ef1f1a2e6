#pragma once
#include "BE/Editing.h"

namespace Recipes {

// The end mark lies between two pictures. If a clip ends in that picture, this is in the part.
kelmediatypes::TickTime FindEndOfPart(const BE::ISequenceRef& inSequence, const kelmediatypes::TickTime& inMark);

// The shots that begin and end in the part, with their sound, as far as they are not locked. Sound can be cut off from
// them: then it is in their group.
BE::ITrackItemSelectionRef SelectPart(const BE::ISequenceRef& inSequence, const kelmediatypes::TickTime& inStart,
                                      const kelmediatypes::TickTime& inEnd);

// Throws if a silent picture would take words along, or away, from the middle of what somebody says.
void ExpectWholeWords(const BE::ISequenceRef& inSequence, const kelmediatypes::TickTime& inStart,
                      const kelmediatypes::TickTime& inEnd);
void ExpectNoWords(const BE::ISequenceRef& inSequence, const kelmediatypes::TickTime& inStart,
                   const kelmediatypes::TickTime& inEnd); // or if they would go with it

} // namespace Recipes
