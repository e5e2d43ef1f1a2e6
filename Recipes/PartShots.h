#pragma once
#include <tuple>

#include "BE/Editing.h"

namespace Recipes {

// Words belong to the picture of their speaker: they run on under the silent pictures that lie beside it after an edit,
// and end where another sound begins. So for the edit they go back to their picture. Where they were heard over another
// speaker, he gets his own sound back, unless his recorder was started late. Each has its picture, sound and way.
using Words = std::vector<std::tuple<BE::ITrackItemRef, BE::ITrackItemRef, kelmediatypes::TickTime>>;
void RollSoundBack(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence,
                   const BE::ITrackItemRef& inPicture, BE::SequenceTrimType inSide, Words* outWords = nullptr);
void RunOn(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const Words& inWords);

// Parts the shots at the time: either a shot is cut there, with all speech that is heard under it, or speech that runs
// across the cut goes back. In a film of sound alone the user has to cut what runs on there, or to lock it. Some tracks
// are cut along: slides that have to stay with the speech.
void PartShots(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const kelmediatypes::TickTime& inTime,
               Words& ioWords, const std::vector<BE::ITrackRef>& inAlong = {});
void CutTracks(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence,
               const std::vector<BE::ITrackRef>& inTracks, const kelmediatypes::TickTime& inTime);

} // namespace Recipes
