#pragma once
#include "BE/Editing.h"

namespace Recipes {

// Clips go to another time, over what lies there. Sound that begins with a picture still does so.
void MoveInTime(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence,
                const BE::ITrackItemSelectionRef& inClips, const kelmediatypes::TickTime& inOffset);

// Throws if clips have been covered since they had this length together.
kelmediatypes::TickTime GetLengthOfClips(const BE::ISequenceRef& inSequence);
void ExpectAllOfClips(const BE::ISequenceRef& inSequence, const kelmediatypes::TickTime& inLength);

} // namespace Recipes
