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

// A move takes away what lies between two clips. Where both still meet, it comes back.
struct Fade {
    BE::ITransitionTrackItemRef mTransition;
    BE::IClipTrackItemRef mBefore, mAfter;
};
std::vector<Fade> FindFades(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip);
void AddFades(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const std::vector<Fade>& inFades);

// So far away clips are in nobody's way while the film moves. Then they land, and cover nothing.
constexpr kelmediatypes::TickTime kAway(1'001'000.0); // whole pictures at each frame rate

// What such a clip would cover on its track.
BE::ITrackItemRef FindInWay(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip,
                            const kelmediatypes::TickTime& inStart);

// A clip alone, as far as footage and neighbours allow. Answers how far that is.
kelmediatypes::TickTime TrimOne(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence,
                                const BE::ITrackItemRef& inItem, BE::SequenceTrimType inSide,
                                const kelmediatypes::TickTime& inWish);

} // namespace Recipes
