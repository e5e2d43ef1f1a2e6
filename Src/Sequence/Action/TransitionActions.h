#pragma once
#include "Sequence/ClipTrackItem.h"
#include "Sequence/Sequence.h"

// The edits that put a transition on a track. One that is on a track already leaves its old place.
namespace BE {

// |   A   |   B   |  ->  |   A [==|==] B   |        In place of what the clips had there; nothing without room.
struct SequenceAddTransitionAction {
    SequenceRef mSequence;
    TransitionTrackItemRef mTransition;
    ClipTrackItemRef mOutgoingItem, mIncomingItem; // one may be missing

    void Commit(ITransaction& transaction) const;
    // Leaves the upkeep of the own selection to an edit that adds many.
    void Attach(ITransaction& transaction) const;
};

// At a time, as the query places it then.
struct AddTransition {
    SequenceRef mSequence;
    TransitionTrackItemRef mTransition;
    ORX::UInt64 mTrackIndex;
    kelmediatypes::TickTime mTime;
    bool mIsOneSided;
    kelcore::utility::Guid mFrameMediaType;

    void Commit(ITransaction& transaction) const;
};

} // namespace BE
