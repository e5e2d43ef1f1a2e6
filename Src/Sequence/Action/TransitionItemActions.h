#pragma once
#include "BE/Sequence/ISequence.h"
#include "BE/Sequence/SequenceTrimType.h"
#include "Sequence/ClipTrackItem.h"

// The edits of one transition on a track.
namespace BE {

// These three send no message: the edit that uses them announces the range.
struct TransitionSetAlignmentAction
    : SetAction<&TransitionTrackItem::GetAlignment, &TransitionTrackItem::SetAlignment> {
    TransitionSetAlignmentAction(const TransitionTrackItemRef& inTrackItem, const kelmediatypes::TickTime& inAlignment);
};
using TransitionSetHasIncomingClipAction =
    SetAction<&TransitionTrackItem::HasIncomingClip, &TransitionTrackItem::SetHasIncomingClip>;
using TransitionSetHasOutgoingClipAction =
    SetAction<&TransitionTrackItem::HasOutgoingClip, &TransitionTrackItem::SetHasOutgoingClip>;

// Commits what differs: alignment, start, end. All three times are times of the sequence.
void SetExtent(ITransaction& transaction, const TransitionTrackItemRef& inTransition, kelmediatypes::TickTime inStart,
               kelmediatypes::TickTime inEnd, kelmediatypes::TickTime inCut);

// After an end of a clip has moved, its transitions follow their cuts and are cut back to the clip. Where the two
// overlap the favoured one wins, and the other one goes when nothing is left of it.
//
//   [head]      [tail]  ->  [head]il]
struct TrackItemFixTransitionsAction {
    TrackItemFixTransitionsAction(const ISequenceRef& inSequence, const ClipTrackItemRef& inOwnerTrackItem,
                                  SequenceTrimType inFavoredSide);
    void Commit(ITransaction& transaction) const;

    ISequenceRef mSequence;
    ClipTrackItemRef mOwnerTrackItem;
    SequenceTrimType mFavoredSide;
};

} // namespace BE
