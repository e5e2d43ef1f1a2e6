#pragma once
#include "BE/Editing.h"

namespace Recipes {

// Clips go to another time, over what lies there.
void MoveInTime(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence,
                const BE::ITrackItemSelectionRef& inClips, const kelmediatypes::TickTime& inOffset);

// The engine puts sound alone on a whole sample. At 29.97 this can lie before the picture with which the sound was to
// begin, and there it would stay behind. So afterwards this brings it to its picture.
void AlignSound(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence,
                const BE::ITrackItemSelectionRef& inClips, const kelmediatypes::TickTime& inWish);

// Throws if a clip has been covered since they had these lengths.
using Lengths = std::vector<std::pair<BE::ITrackItemRef, kelmediatypes::TickTime>>;
Lengths GetLengths(const BE::ISequenceRef& inSequence);
void ExpectWholeClips(const BE::ISequenceRef& inSequence, const Lengths& inLengths);

} // namespace Recipes
