/*
 * Makes the transitions of a clip follow after an end of the clip has moved.
 * TrackItemFixTransitionsAction reads the new place of the clip, works out in local spans where
 * head and tail now belong, lets the favoured one take the room where they meet, and commits what
 * differs through SetExtent. It must run after the clip has its new start and end. Until SetExtent
 * is called, the transitions still tell their old places.
 */
#include "Sequence/Action/TransitionItemActions.h"

#include "Core/TimeSpan.h"
#include "Sequence/Action/ClipItemActions.h"
#include "Sequence/Action/ClipTrackActions.h"
#include "Sequence/Action/NotificationActions.h"
#include "Sequence/Action/TrackItemActions.h"

namespace BE {

using kelmediatypes::TickTime;

namespace {

// Where a transition lies that has followed its cut.
TimeSpan SpanAround(const TransitionTrackItem& inTransition, const TickTime& inCut)
{
    // The alignment is the distance from the start of the transition to its cut. With the cut at
    // 100, an alignment of 4 and a duration of 10, it lies from 96 to 106.
    const TickTime start = inCut - inTransition.GetAlignment();
    return {start, start + inTransition.GetDuration()};
}

// Its place no longer tells the track which clips it belongs to, so the ties are undone here, and its flags cleared.
void RemoveTransition(ITransaction& transaction, const ClipTrackRef& inTrack,
                      const TransitionTrackItemRef& inTransition, const ClipTrackItemRef& inOutgoing,
                      const ClipTrackItemRef& inIncoming)
{
    if (inOutgoing) transaction.AddAction(TrackItemSetTailTransitionAction{inOutgoing, nullptr});
    if (inIncoming) transaction.AddAction(TrackItemSetHeadTransitionAction{inIncoming, nullptr});
    transaction.AddAction(TransitionSetHasOutgoingClipAction{inTransition, false});
    transaction.AddAction(TransitionSetHasIncomingClipAction{inTransition, false});
    transaction.AddAction(ClipTrackRemoveItemAction{inTrack, inTransition});
}

// Throws when a transition claims a neighbour that is not there.
ClipTrackItemRef Required(const ClipTrackItemRef& inNeighbor) { return &*inNeighbor; }

} // namespace

TransitionSetAlignmentAction::TransitionSetAlignmentAction(const TransitionTrackItemRef& inTrackItem,
                                                           const TickTime& inAlignment)
    : SetAction{inTrackItem, inAlignment}
{
    KEL_REQUIRE(inTrackItem != NULL);
    // The cut may lie on the start of a transition but not before it, so SetExtent fails for a
    // start behind the cut.
    KEL_REQUIRE(inAlignment >= kelmediatypes::kTime_Zero);
}

void SetExtent(ITransaction& transaction, const TransitionTrackItemRef& inTransition, TickTime inStart, TickTime inEnd,
               TickTime inCut)
{
    if (inCut - inStart != inTransition->GetAlignment())
        transaction.AddAction(TransitionSetAlignmentAction{inTransition, inCut - inStart});
    if (inStart != inTransition->GetStart()) transaction.AddAction(TrackItemSetStartAction{inTransition, inStart});
    if (inEnd != inTransition->GetEnd()) transaction.AddAction(TrackItemSetEndAction{inTransition, inEnd});
}

TrackItemFixTransitionsAction::TrackItemFixTransitionsAction(const ISequenceRef& inSequence,
                                                             const ClipTrackItemRef& inOwnerTrackItem,
                                                             SequenceTrimType inFavoredSide)
    : mSequence(inSequence), mOwnerTrackItem(inOwnerTrackItem), mFavoredSide(inFavoredSide)
{
    KEL_REQUIRE(inSequence != NULL);
    KEL_REQUIRE(inOwnerTrackItem != NULL);
    KEL_REQUIRE(inFavoredSide == kSequenceTrimType_Head || inFavoredSide == kSequenceTrimType_Tail);
}

void TrackItemFixTransitionsAction::Commit(ITransaction& transaction) const
{
    const ClipTrackItemRef& owner = mOwnerTrackItem;
    const ClipTrackRef track(mSequence->GetTrackGroup(owner->GetMediaType())->GetClipTrack(owner->GetTrackIndex()));
    const TickTime start = owner->GetStart(), end = owner->GetEnd();
    TransitionTrackItemRef head = owner->GetHead(), tail = owner->GetTail();

    TimeSpan headSpan, tailSpan;
    if (head) {
        headSpan = SpanAround(*head, start);
        // The head may reach back over its cut, but not before time zero or past the end of its
        // own clip. The tail below may run on into the next clip, so its end is not limited.
        headSpan = {std::max(headSpan.start, kelmediatypes::kTime_Zero), std::min(headSpan.end, end)};
    }
    if (tail) {
        tailSpan = SpanAround(*tail, end);
        tailSpan.start = std::max(tailSpan.start, start);
    }

    if (mFavoredSide == kSequenceTrimType_Head && tail) {
        // In a clip from 50 to 60 with a head up to 60, a tail from 57 to 60 becomes 60 to 60 and
        // goes. One from 57 to 63 keeps 60 to 63, with an alignment of 0.
        if (head) tailSpan.start = std::max(tailSpan.start, headSpan.end);
        if (tailSpan.IsEmpty()) {
            const ClipTrackItemRef next = tail->HasIncomingClip() ? Required(track->FindClipAt(end)) : nullptr;
            // The exchange hands over the reference and clears the local one, so the part below
            // does not resize a transition that has left the track.
            RemoveTransition(transaction, track, std::exchange(tail, nullptr), owner, next);
        }
    } else if (mFavoredSide == kSequenceTrimType_Tail && head) {
        // A head that starts before its cut keeps that part, since the tail does not start before
        // the clip.
        if (tail) headSpan.end = std::min(headSpan.end, tailSpan.start);
        if (headSpan.IsEmpty()) {
            const ClipTrackItemRef previous =
                head->HasOutgoingClip() ? Required(track->FindClipEndingAt(start)) : nullptr;
            RemoveTransition(transaction, track, std::exchange(head, nullptr), previous, owner);
        }
    }

    TimeSpan changed;
    if (head) {
        // Takes in the old start as well as the new one, so it has to come before SetExtent.
        changed.Widen(std::min(head->GetStart(), headSpan.start), end);
        SetExtent(transaction, head, headSpan.start, headSpan.end, start);
    }
    if (tail) {
        changed.Widen(start, std::max(tail->GetEnd(), tailSpan.end));
        SetExtent(transaction, tail, tailSpan.start, tailSpan.end, end);
    }
    if (head || tail) transaction.AddAction(TrackChangedAction{track, changed.start, changed.end});
}

} // namespace BE
