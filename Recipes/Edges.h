#pragma once
#include "BE/Editing.h"

namespace Recipes {

// Another angle lies on its pictures of the shot. It goes with them, and follows only an edge that it shares.
BE::ITrackItemSelectionRef SelectEdge(const BE::ITrackItemSelectionRef& inClips, BE::SequenceTrimType inSide,
                                      const kelmediatypes::TickTime& inEdge);
void LiftAngles(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inShot,
                const kelmediatypes::TickTime& inStart, const kelmediatypes::TickTime& inEnd);

// How far the sound or the recording of a shot follows its edge. If it does not reach one that goes back, it stays
// until then.
kelmediatypes::TickTime WayOf(const BE::ITrackItemRef& inItem, BE::SequenceTrimType inSide,
                              const kelmediatypes::TickTime& inEdge, const kelmediatypes::TickTime& inWay);

} // namespace Recipes
