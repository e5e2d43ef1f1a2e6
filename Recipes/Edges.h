#pragma once
#include "BE/Editing.h"

namespace Recipes {

// Another angle lies on its pictures of the shot. It goes with them, and follows only an edge that it shares.
BE::ITrackItemSelectionRef SelectEdge(const BE::ITrackItemSelectionRef& inClips, BE::SequenceTrimType inSide,
                                      const kelmediatypes::TickTime& inEdge, const kelmediatypes::TickTime& inWay);
void LiftAngles(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inShot,
                const kelmediatypes::TickTime& inStart, const kelmediatypes::TickTime& inEnd);

// How far the sound or the recording of a shot follows its edge. If it does not reach that, it stays until then.
kelmediatypes::TickTime WayOf(const BE::ITrackItemRef& inItem, BE::SequenceTrimType inSide,
                              const kelmediatypes::TickTime& inEdge, const kelmediatypes::TickTime& inWay);

// Or it ends where another one begins to speak. Then both go on doing so.
bool MeetsWords(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inItem, BE::SequenceTrimType inSide);

// A silent picture has no sound of its own. What a shot says on under it stays there when pictures of the shot go. What
// others say goes with the silent pictures, and where a face comes to light.
BE::ITrackItemGroup::Items FindWordsBeside(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inShot,
                                           BE::SequenceTrimType inSide);
void LiftWords(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inShot,
               const BE::ITrackItemGroup::Items& inWords, const kelmediatypes::TickTime& inStart,
               const kelmediatypes::TickTime& inEnd);
void LiftWordsOfOthers(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence,
                       const kelmediatypes::TickTime& inStart, const kelmediatypes::TickTime& inEnd,
                       const BE::ITrackItemRef& inShot);

} // namespace Recipes
