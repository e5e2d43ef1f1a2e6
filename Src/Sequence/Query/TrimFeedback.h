#pragma once
#include "Sequence/ClipMoves.h"

// What the queries of trim, roll, slip and slide hand out for the host to draw.
namespace BE {

// The clips alone.
ITrackItemGroupRef ShowTrim(const TrackItemGroup& inSelection, SequenceTrimType inSide,
                            kelmediatypes::TickTime inOffset);

// The clips, and the transitions at the ends that move. Those are kept within the places that their clips have now, so
// they are a sketch. Only slipped clips show other in and out points.
ITrackItemGroupRef ShowMoves(const Sequence& inSequence, const TrackItemGroup& inSelection,
                             const std::function<ClipMoves(ClipTrack&, const ClipItems&)>& inPlan,
                             kelmediatypes::TickTime inOffset);

} // namespace BE
