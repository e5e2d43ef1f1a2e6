#pragma once
#include "Sequence/Sequence.h"

// Which clips a ripple begins with, and how far they can move back. All offsets here are zero or negative.
namespace BE {

// Whether a ripple leaves behind the clip that starts exactly at its position. One that spans it always stays.
inline constexpr bool kSkipItemAtPosition = true, kTakeItemAtPosition = false;

// The first clip to move on each unlocked track, or an earlier one that overlaps the first of another and is linked to
// it.
RippleStarts CollectRippleItems(const Sequence& inSequence, const kelmediatypes::TickTime& inPosition,
                                bool inSkipItemAtPosition);

// Has a track begin with this clip, and others with what overlaps it and is linked to it, unless they begin earlier.
void AddRippleStart(RippleStarts& ioStarts, const Sequence& inSequence, const ITrackItemRef& inFirst);

// Minus the gap before the clip. A locked track, or a start of kTime_Max, sets no limit.
kelmediatypes::TickTime GetRippleRoomBefore(const Sequence& inSequence, const TrackItemInfo& inInfo);

// The least room of all, in whole frames when the sequence has video.
kelmediatypes::TickTime ClampRippleOffset(const Sequence& inSequence, const RippleStarts& inStarts);

// How much of a range can close. Tracks without a sync lock stay where they are, but count too.
kelmediatypes::TickTime ComputeRippleDeleteOffset(const Sequence& inSequence, const kelmediatypes::TickTime& inStart,
                                                  const kelmediatypes::TickTime& inEnd);

// The first time of the range at which a clip lies on a track of the group's clips; without one, its end.
kelmediatypes::TickTime FindFirstEditPosition(const Sequence& inSequence,
                                              const kelmediatypes::TickTime& inStartPosition,
                                              const kelmediatypes::TickTime& inEndPosition,
                                              const TrackItemGroup& inGroup);

} // namespace BE
