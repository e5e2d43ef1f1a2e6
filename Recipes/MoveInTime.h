#pragma once
#include "BE/Editing.h"

namespace Recipes {

// Clips go to another time, over what lies there. Sound that begins with a picture still does so.
void MoveInTime(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence,
                const BE::ITrackItemSelectionRef& inClips, const kelmediatypes::TickTime& inOffset);

// Throws if a clip has been covered since they had these lengths.
using Lengths = std::vector<std::pair<BE::ITrackItemRef, kelmediatypes::TickTime>>;
Lengths GetLengths(const BE::ISequenceRef& inSequence);
void ExpectWholeClips(const BE::ISequenceRef& inSequence, const Lengths& inLengths);

} // namespace Recipes
