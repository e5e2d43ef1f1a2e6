#pragma once
#include "Sequence/ClipTrackItem.h"
#include "Sequence/Sequence.h"

namespace BE {

inline constexpr bool kLimitToMedia = true, kIgnoreMedia = false;

// Where a transition is to lie, and on which clips.
struct TransitionPlacement {
    ClipTrackItemRef outgoing, incoming; // one may be missing
    kelmediatypes::TickTime start = {}, end = {}, alignment = {};

    bool HasRoom() const { return start < end; }
    // Sets the times to as much of the transition as the clips allow.
    void Fit(const TransitionTrackItemRef& inTransition, bool inLimitToMedia, const kelmediatypes::FrameRate& inRate);
};

// What the query tells and the action does.
SequenceResult PlaceTransition(const SequenceRef& inSequence, const TransitionTrackItemRef& inTransition,
                               ORX::UInt64 inTrackIndex, const kelmediatypes::TickTime& inTime, bool inIsOneSided,
                               const kelcore::utility::Guid& inFrameMediaType, TransitionPlacement& outPlace);

} // namespace BE
