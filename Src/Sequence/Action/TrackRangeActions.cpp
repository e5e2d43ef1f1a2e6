#include "Sequence/Action/TrackRangeActions.h"

#include "Sequence/Action/ClipItemActions.h"
#include "Sequence/Action/ClipTrackActions.h"
#include "Sequence/Action/NotificationActions.h"
#include "Sequence/Action/TransitionItemActions.h"

namespace BE {

using kelmediatypes::kTime_Max;
using kelmediatypes::kTime_Zero;
using kelmediatypes::TickTime;

namespace {

// Only a transition that the cut goes through. A host may have moved the clips away from under another one.
bool IsCutAt(const TransitionTrackItemRef& inTransition, const TickTime& inTime)
{
    return inTransition && inTransition->GetStart() < inTime && inTime < inTransition->GetEnd();
}

void EndHeadTransitionBy(ITransaction& transaction, const ClipTrackItem& inClip, const TickTime& inEnd)
{
    if (const TransitionTrackItemRef head = inClip.GetHead(); IsCutAt(head, inEnd))
        SetExtent(transaction, head, head->GetStart(), inEnd, head->GetStart() + head->GetAlignment());
}

void StartTailTransitionFrom(ITransaction& transaction, const ClipTrackItem& inClip, const TickTime& inStart)
{
    if (const TransitionTrackItemRef tail = inClip.GetTail(); IsCutAt(tail, inStart))
        SetExtent(transaction, tail, inStart, tail->GetEnd(), inClip.GetEnd());
}

// The clip ends at the first time; a copy, which takes over its tail transition, plays on from the second.
void Split(ITransaction& transaction, const ClipTrackRef& inTrack, const ClipTrackItemRef& inClip,
           const TickTime& inEnd, const TickTime& inStartOfRest)
{
    const ClipTrackItemRef rest(inClip->Clone());
    transaction.AddAction(TrackItemTrimEndAction{inClip, inEnd});
    transaction.AddAction(TrackItemTrimStartAction{rest, inStartOfRest});
    transaction.AddAction(ClipTrackAddItemAction{inTrack, rest});
    EndHeadTransitionBy(transaction, *inClip, inEnd);
    if (const TransitionTrackItemRef tail = inClip->GetTail()) {
        transaction.AddAction(TrackItemSetTailTransitionAction{inClip, nullptr});
        transaction.AddAction(TrackItemSetTailTransitionAction{rest, tail});
        StartTailTransitionFrom(transaction, *rest, inStartOfRest);
    }
}

// A fade at the end that is lifted stays, as far as it lies outside. A transition to the neighbour there goes.
void LiftTail(ITransaction& transaction, const ClipTrackRef& inTrack, const ClipTrackItemRef& inClip,
              const TickTime& inEnd)
{
    if (const TransitionTrackItemRef tail = inClip->GetTail()) {
        if (tail->GetStart() >= inEnd || tail->HasIncomingClip())
            transaction.AddAction(ClipTrackRemoveItemAction{inTrack, tail});
        else
            SetExtent(transaction, tail, tail->GetStart(), inEnd, inEnd);
    }
    EndHeadTransitionBy(transaction, *inClip, inEnd);
    transaction.AddAction(TrackItemTrimEndAction{inClip, inEnd});
}

void LiftHead(ITransaction& transaction, const ClipTrackRef& inTrack, const ClipTrackItemRef& inClip,
              const TickTime& inStart)
{
    if (const TransitionTrackItemRef head = inClip->GetHead()) {
        if (head->GetEnd() <= inStart || head->HasOutgoingClip())
            transaction.AddAction(ClipTrackRemoveItemAction{inTrack, head});
        else
            SetExtent(transaction, head, inStart, head->GetEnd(), inStart + head->GetAlignment());
    }
    StartTailTransitionFrom(transaction, *inClip, inStart);
    transaction.AddAction(TrackItemTrimStartAction{inClip, inStart});
}

std::vector<ClipTrackItemRef> GetClipsInRange(const ClipTrack& inTrack, const TickTime& inStart, const TickTime& inEnd)
{
    const TrackItemTrack& row = inTrack.GetClipItemTrack();
    std::vector<ClipTrackItemRef> clips;
    for (std::size_t i = row.CountEndingUpTo(inStart), last = row.CountStartingBefore(inEnd); i < last; ++i)
        clips.emplace_back(&ClipTrack::AsClip(row.GetStoredItems()[i]));
    return clips;
}

// They give way to what comes to lie there.
void RemoveLostTransitions(ITransaction& transaction, const ClipTrackRef& inTrack, const TickTime& inStart,
                           const TickTime& inEnd)
{
    const TrackItemTrack& row = inTrack->GetTransitionItemTrack();
    std::vector<TransitionTrackItemRef> lost;
    for (std::size_t i = row.CountEndingUpTo(inStart), last = row.CountStartingBefore(inEnd); i < last; ++i) {
        TransitionTrackItem& transition = ClipTrack::AsTransition(row.GetStoredItems()[i]);
        if (inTrack->HasLostClips(transition)) lost.emplace_back(&transition);
    }
    for (const TransitionTrackItemRef& transition : lost)
        transaction.AddAction(ClipTrackRemoveItemAction{inTrack, transition});
}

// It names the first items themselves: an edit without undo may have changed how many lie before them.
struct ShiftItems {
    ClipTrackRef mClipTrack;
    TrackItemRef mFirstClip, mFirstTransition;
    TickTime mOffset;

    void Do() const { mClipTrack->ShiftItems(mFirstClip, mFirstTransition, mOffset); }
    void Undo() const { mClipTrack->ShiftItems(mFirstClip, mFirstTransition, -mOffset); }
};

TrackItemRef GetItem(const TrackItemTrack& inRow, std::size_t inPosition)
{
    return inPosition < inRow.GetStoredItems().size() ? inRow.GetStoredItems()[inPosition] : nullptr;
}

TickTime StartOf(const TrackItemRef& inItem) { return inItem ? inItem->GetStart() : kTime_Max; }

} // namespace

ClipTrackRazorAction::ClipTrackRazorAction(const ClipTrackRef& inClipTrack, const TickTime& inPosition)
    : mClipTrack(inClipTrack), mPosition(inPosition)
{
    KEL_REQUIRE(inClipTrack != NULL);
    KEL_REQUIRE(inPosition >= kelmediatypes::kTime_Zero);
}

void ClipTrackRazorAction::Commit(ITransaction& transaction) const
{
    KEL_REQUIRE(mClipTrack->IsLocked() == false);
    const ClipTrackItemRef clip = mClipTrack->FindClipAt(mPosition);
    if (!clip || clip->GetStart() == mPosition) return;
    transaction.AddAction(TrackChangedAction{mClipTrack, clip->GetStart(), clip->GetEnd()});
    Split(transaction, mClipTrack, clip, mPosition, mPosition);
}

ClipTrackLiftAction::ClipTrackLiftAction(const ClipTrackRef& inClipTrack, const TickTime& inStart,
                                         const TickTime& inEnd)
    : mClipTrack(inClipTrack), mStart(inStart), mEnd(inEnd)
{
    KEL_REQUIRE(inClipTrack != NULL);
    KEL_REQUIRE(inStart >= kelmediatypes::kTime_Zero);
    KEL_REQUIRE(inEnd > inStart);
}

void ClipTrackLiftAction::Commit(ITransaction& transaction) const
{
    KEL_REQUIRE(mClipTrack->IsLocked() == false);
    if (mClipTrack->GetEnd() <= kTime_Zero) return;
    RemoveLostTransitions(transaction, mClipTrack, mStart, mEnd);
    for (const ClipTrackItemRef& clip : GetClipsInRange(*mClipTrack, mStart, mEnd)) {
        const bool keepsHead = clip->GetStart() < mStart;
        const bool keepsTail = clip->GetEnd() > mEnd;
        if (keepsHead && keepsTail)
            Split(transaction, mClipTrack, clip, mStart, mEnd);
        else if (keepsHead)
            LiftTail(transaction, mClipTrack, clip, mStart);
        else if (keepsTail)
            LiftHead(transaction, mClipTrack, clip, mEnd);
        else
            transaction.AddAction(ClipTrackRemoveItemAction{mClipTrack, clip});
    }
    transaction.AddAction(TrackChangedAction{mClipTrack, mStart, mEnd});
    transaction.AddAction(TrackInfoChangedAction{mClipTrack, kTime_Zero, kTime_Max});
}

ClipTrackRippleAction::ClipTrackRippleAction(const ClipTrackRef& inClipTrack, const TickTime& inPosition,
                                             const TickTime& inOffset, bool inIsStrict)
    : mClipTrack(inClipTrack), mPosition(inPosition), mOffset(inOffset), mIsStrict(inIsStrict)
{
    KEL_REQUIRE(inClipTrack != NULL);
    KEL_REQUIRE(inPosition >= kelmediatypes::kTime_Zero);
}

bool ClipTrackRippleAction::IsRippled(const ClipTrackItemRef& inClipTrackItem) const
{
    KEL_REQUIRE(inClipTrackItem != NULL);
    return mIsStrict ? inClipTrackItem->GetStart() > mPosition : inClipTrackItem->GetStart() >= mPosition;
}

void ClipTrackRippleAction::Commit(ITransaction& transaction) const
{
    KEL_REQUIRE(mClipTrack->IsLocked() == false);
    if (mClipTrack->GetEnd() == kTime_Zero || mOffset == kTime_Zero) return;
    const TrackItemTrack& clips = mClipTrack->GetClipItemTrack();
    const TrackItemTrack& transitions = mClipTrack->GetTransitionItemTrack();
    const TrackItemRef clip =
        GetItem(clips, mIsStrict ? clips.CountStartingUpTo(mPosition) : clips.CountStartingBefore(mPosition));
    if (!clip) return;
    if (mOffset < kTime_Zero)
        RemoveLostTransitions(transaction, mClipTrack, clip->GetStart() + mOffset, clip->GetStart());
    TickTime changedFrom = kTime_Max;

    // Only the few transitions around the position have to be looked at: once one moves, all behind it do.
    std::size_t firstTransition = transitions.CountEndingUpTo(mPosition - TickTime::TicksToTime(1));
    while (firstTransition < transitions.GetStoredItems().size()) {
        const TransitionTrackItemRef transition =
            &ClipTrack::AsTransition(transitions.GetStoredItems()[firstTransition]);
        const ClipTrackItemRef outgoing = mClipTrack->FindOutgoingClip(*transition);
        const ClipTrackItemRef incoming = mClipTrack->FindIncomingClip(*transition);
        const ClipTrackItemRef first = outgoing ? outgoing : incoming;
        if (first ? IsRippled(first) : transition->GetStart() >= clip->GetStart()) break;
        if (incoming && IsRippled(incoming)) {
            changedFrom = std::min(changedFrom, transition->GetStart());
            transaction.AddAction(ClipTrackRemoveItemAction{mClipTrack, transition});
        } else {
            ++firstTransition;
        }
    }

    const TrackItemRef transition = GetItem(transitions, firstTransition);
    const TickTime start = std::min(StartOf(clip), StartOf(transition));
    KEL_REQUIRE_AS(start + mOffset >= kTime_Zero, "inStart >= kelmediatypes::kTime_Zero");
    transaction.AddUndoable(ShiftItems{mClipTrack, clip, transition, mOffset});
    changedFrom = std::min({changedFrom, start, start + mOffset});
    transaction.AddAction(TrackChangedAction{mClipTrack, changedFrom, kTime_Max});
}

TrackInsertAction::TrackInsertAction(const TrackRef& inTrack, const TickTime& inStart, const TickTime& inEnd)
    : mTrack(inTrack), mStart(inStart), mEnd(inEnd)
{
    KEL_REQUIRE(inTrack != NULL);
    KEL_REQUIRE(inStart >= kelmediatypes::kTime_Zero);
    KEL_REQUIRE(inEnd > inStart);
}

void TrackInsertAction::Commit(ITransaction& transaction) const
{
    if (mTrack->GetEnd() <= kTime_Zero) return;
    transaction.AddAction(mTrack->CreateRazorAction(mStart));
    transaction.AddAction(mTrack->CreateRippleAction(mStart, mEnd - mStart, kRipple_FromPosition));
}

TrackGroupLiftAction::TrackGroupLiftAction(const ITrackGroupRef& inTrackGroup, const TickTime& inStart,
                                           const TickTime& inEnd, const std::vector<bool>& inTracks)
    : mTrackGroup(inTrackGroup), mStart(inStart), mEnd(inEnd), mTracks(inTracks)
{
    KEL_REQUIRE(inTrackGroup != NULL);
    KEL_REQUIRE(inStart >= kelmediatypes::kTime_Zero);
    KEL_REQUIRE(inEnd > inStart);
}

void TrackGroupLiftAction::Commit(ITransaction& transaction) const
{
    for (std::size_t i = 0; i < std::min(mTracks.size(), mTrackGroup->GetClipTrackCount()); ++i) {
        const TrackRef track(mTrackGroup->GetClipTrack(i));
        if (mTracks[i] && !track->IsLocked()) transaction.AddAction(track->CreateLiftAction(mStart, mEnd));
    }
}

TrackGroupRippleAction::TrackGroupRippleAction(const ITrackGroupRef& inTrackGroup, const RippleStarts& inStarts,
                                               const TickTime& inPosition, const TickTime& inOffset)
    : mTrackGroup(inTrackGroup), mStarts(inStarts), mPosition(inPosition), mOffset(inOffset)
{
    KEL_REQUIRE(inTrackGroup != NULL);
    KEL_REQUIRE(inPosition >= kelmediatypes::kTime_Zero);
}

void TrackGroupRippleAction::Commit(ITransaction& transaction) const
{
    if (mOffset == kTime_Zero) return;
    for (const IClipTrackRef& each : mTrackGroup->GetClipTracks()) {
        const TrackRef track(each);
        if (!track->IsLocked() && track->IsSyncLocked()) {
            const auto own = mStarts.find({kTrackItemType_Clip, mTrackGroup->GetMediaType(), track->GetIndex(), {}});
            if (own == mStarts.end())
                transaction.AddAction(track->CreateRippleAction(mPosition, mOffset, kRipple_AfterPosition));
            else if (own->start != kTime_Max)
                transaction.AddAction(track->CreateRippleAction(own->start, mOffset, kRipple_FromPosition));
        }
        transaction.AddAction(TrackInfoChangedAction{track, kTime_Zero, kTime_Max});
    }
}

} // namespace BE
