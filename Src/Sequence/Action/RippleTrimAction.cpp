#include "Sequence/Action/RippleTrimAction.h"

#include "Clip/Clip.h"
#include "Core/TimeSpan.h"
#include "Sequence/Action/ClipItemActions.h"
#include "Sequence/Action/ClipTrackActions.h"
#include "Sequence/Action/NotificationActions.h"
#include "Sequence/Action/RippleActions.h"
#include "Sequence/Action/TrackItemActions.h"
#include "Sequence/Action/TransitionActions.h"
#include "Sequence/Action/TransitionItemActions.h"
#include "Sequence/Action/TrimActions.h"
#include "Sequence/Edge.h"
#include "Sequence/Query/RippleRoom.h"

namespace BE {

using kelmediatypes::kTime_Max;
using kelmediatypes::kTime_Zero;
using kelmediatypes::TickTime;

namespace {

// The working data of one commit.
class RippleTrim {
public:
    RippleTrim(const SequenceRippleTrimItemsAction& inAction, ITransaction& inTransaction);
    void Run();

private:
    struct EditPoint {
        Edge edge;
        ClipTrackItemRef carried; // or none
        TrackItem* firstToRipple; // or none

        // The last clip of the track that does not ripple.
        Edge LastTail() const { return {edge.track, carried ? *carried : edge.item, kSequenceTrimType_Tail}; }
    };
    struct TransitionToRestore {
        TransitionTrackItemRef transition;
        ClipTrackItemRef outgoing, incoming;
    };

    void AddEditPoint(const Edge& inEdge);
    void TakeOffTransitions();
    void RestoreTransitions() const;
    void RippleBy(TickTime inShift) const;
    void TrimHead(const Edge& inHead) const;
    void TrimTail(const EditPoint& inPoint) const;
    void Move(ClipTrackItem& ioClip, TickTime inStartOffset, TickTime inEndOffset) const;
    void Refit(ClipTrackItem& ioClip, SequenceTrimType inFavoredSide) const;

    ITransaction& mTransaction;
    const SequenceRef& mSequence;
    const TrimOptions& mOptions;
    const TickTime mOffset, mGrowth;
    const bool mRipples;
    TickTime mPosition = kTime_Max;
    TickTime mGapFilled; // the part of the growth that needs no ripple
    std::vector<EditPoint> mPoints;
    std::vector<TransitionToRestore> mTransitions;
};

RippleTrim::RippleTrim(const SequenceRippleTrimItemsAction& inAction, ITransaction& inTransaction)
    : mTransaction(inTransaction), mSequence(inAction.mSequence), mOptions(inAction.mOptions),
      mOffset(inAction.mOffset), mGrowth(inAction.mSideToTrim == kSequenceTrimType_Head ? -mOffset : mOffset),
      mRipples(inAction.mSideToTrim == kSequenceTrimType_Head || !mOptions.noRipple),
      mGapFilled(mOptions.fillGapsFirst ? std::max(mGrowth, kTime_Zero) : kTime_Zero)
{
    ForEachTrack(*mSequence, *inAction.mSelection, [&](ClipTrack& track, const ClipItems& clips) {
        AddEditPoint({track, *clips.front(), inAction.mSideToTrim});
    });
}

void RippleTrim::AddEditPoint(const Edge& inEdge)
{
    mPosition = std::min(mPosition, inEdge.Time());
    mGapFilled = std::min(mGapFilled, inEdge.Gap());

    EditPoint point{inEdge, nullptr, nullptr};
    if (const auto next = inEdge.Facing(); next && !inEdge.IsHead() && mRipples && mOptions.carryNextItem)
        point.carried = &next->item;
    const TrackItemTrack& clips = inEdge.track.GetClipItemTrack();
    const std::size_t staying = clips.CountStartingBefore(point.LastTail().Time());
    if (staying < clips.GetStoredItems().size()) point.firstToRipple = clips.GetStoredItems()[staying];
    mPoints.push_back(point);
}

// Room is made before the clips grow, and closed after they have shrunk.
void RippleTrim::Run()
{
    TakeOffTransitions();
    if (mRipples && mGrowth > kTime_Zero) RippleBy(mGrowth - mGapFilled);
    for (const EditPoint& point : mPoints) {
        const Edge& edge = point.edge;
        TimeSpan changed{edge.item.GetStart(), edge.IsHead() ? edge.item.GetEnd() : edge.FarTime()};
        if (edge.IsHead())
            TrimHead(edge);
        else
            TrimTail(point);
        changed.Widen(edge.item.GetStart(), point.LastTail().Time());
        mTransaction.AddAction(TrackChangedAction{&edge.track, changed.start, changed.end});
    }
    if (mRipples && mGrowth < kTime_Zero) RippleBy(mGrowth);
    RestoreTransitions();
}

void RippleTrim::TakeOffTransitions()
{
    for (const EditPoint& point : mPoints) {
        const Edge tail = point.LastTail();
        const TransitionTrackItemRef transition = tail.JoiningTransition();
        if (!transition) continue;
        mTransitions.push_back({transition, &tail.item, tail.track.FindIncomingClip(*transition)});
        mTransaction.AddAction(ClipTrackRemoveItemAction{&tail.track, transition});
    }
}

void RippleTrim::RestoreTransitions() const
{
    for (const auto& [transition, outgoing, incoming] : mTransitions)
        if (outgoing->GetEnd() == incoming->GetStart())
            SequenceAddTransitionAction{mSequence, transition, outgoing, incoming}.Attach(mTransaction);
}

void RippleTrim::RippleBy(TickTime inShift) const
{
    TickTime shift = AlignRippleOffset(mSequence, inShift);
    if (shift == kTime_Zero) return;

    RippleStarts starts = CollectRippleItems(*mSequence, mPosition, kTakeItemAtPosition);
    for (const EditPoint& point : mPoints)
        if (point.firstToRipple) AddRippleStart(starts, *mSequence, point.firstToRipple);
    // The trimmed tracks themselves ripple from their edit points, whatever is linked to that.
    for (const EditPoint& point : mPoints) {
        TrackItemInfo start(point.edge.item);
        start.start = point.firstToRipple ? point.firstToRipple->GetStart() : kTime_Max;
        starts.erase(start);
        starts.insert(start);
    }
    if (shift < kTime_Zero) shift = std::max(shift, ClampRippleOffset(*mSequence, starts));
    if (shift != kTime_Zero) Ripple(mTransaction, *mSequence, starts, mPosition, shift);
}

void RippleTrim::TrimHead(const Edge& inHead) const
{
    mTransaction.AddAction(ClipRef(inHead.item.GetClip())->CreateMoveInPointAction(mOffset));
    Move(inHead.item, -mGapFilled, mGrowth - mGapFilled);
    mTransaction.AddAction(TrackItemKeepRangeAction{&inHead.item});
    CheckPlace(inHead.track, inHead.item);
    Refit(inHead.item, kSequenceTrimType_Head);
}

void RippleTrim::TrimTail(const EditPoint& inPoint) const
{
    const Edge& tail = inPoint.edge;
    if (mOptions.stretch)
        tail.Stretch(mTransaction, mOffset);
    else
        tail.Trim(mTransaction, mOffset);
    if (inPoint.carried) Move(*inPoint.carried, mOffset, mOffset);
    CheckPlace(tail.track, tail.item);
    if (inPoint.carried) CheckPlace(tail.track, *inPoint.carried);
    Refit(tail.item, kSequenceTrimType_Tail);
    if (inPoint.carried) Refit(*inPoint.carried, kSequenceTrimType_Head);
}

void RippleTrim::Move(ClipTrackItem& ioClip, TickTime inStartOffset, TickTime inEndOffset) const
{
    if (inStartOffset != kTime_Zero)
        mTransaction.AddAction(TrackItemSetStartAction{&ioClip, ioClip.GetStart() + inStartOffset});
    mTransaction.AddAction(TrackItemSetEndAction{&ioClip, ioClip.GetEnd() + inEndOffset});
}

void RippleTrim::Refit(ClipTrackItem& ioClip, SequenceTrimType inFavoredSide) const
{
    mTransaction.AddAction(TrackItemFixTransitionsAction{mSequence, &ioClip, inFavoredSide});
}

} // namespace

void SequenceRippleTrimItemsAction::Commit(ITransaction& transaction) const
{
    if (mOffset == kTime_Zero || mSelection->GetItemCount() == 0) return;
    WithSyncLock(transaction, mSequence, GetTracksOf(*mSequence, *mSelection),
                 [&] { Trimming(transaction, mSequence, [&] { RippleTrim(*this, transaction).Run(); }); });
    transaction.AddAction(TrackInfoChangedFromLinksAction{mSequence, mSelection});
}

} // namespace BE
