#pragma once
#include "BE/Editing.h"

namespace Recipes {

// Sound that begins before its picture, or runs on after it, goes back to the edge of that. The neighbour gets its own
// sound back, unless its recorder was started late.
void RollSoundBack(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence,
                   const BE::ITrackItemRef& inPicture, BE::SequenceTrimType inSide);

// What an edit needs that takes a part out of the film. Sound that runs across a cut is rolled back to it: what was
// heard beyond the cut is lost. Only under a silent shot it stays: those pictures lie over the words.

// Parts the shots at the time: either a shot is cut there, with all speech that is heard under it, or speech that runs
// across the cut goes back to it. In a film of sound alone the user has to cut what runs on there, or to lock it. Some
// tracks are cut along: slides that have to stay with the speech.
void PartShots(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const kelmediatypes::TickTime& inTime,
               const std::vector<BE::ITrackRef>& inAlong = {});
void CutTracks(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence,
               const std::vector<BE::ITrackRef>& inTracks, const kelmediatypes::TickTime& inTime);

// What begins and ends in the part, and is not locked. Pictures bring their sound. Companions stay out, and so does
// music on a track without a sync lock.
BE::ITrackItemSelectionRef SelectPart(const BE::ISequenceRef& inSequence, const kelmediatypes::TickTime& inStart,
                                      const kelmediatypes::TickTime& inEnd);

} // namespace Recipes
