/*
 * Commits the edits that move ends of clips and transitions by an offset. Rolls, slides and slips
 * turn the clips of a track into a plan of moves, and MoveClips carries it out: it moves the
 * clips, checks their places, refits their transitions and announces the range. A trim works
 * through an Edge instead, and a transition through MoveTransition. The checks read the items
 * after the moves, so they rely on each added action taking effect at once. An offset of zero ends
 * each commit before it changes a thing.
 */
#include "Sequence/Action/TrimActions.h"

#include "Clip/Clip.h"
#include "Core/TimeSpan.h"
#include "Sequence/Action/ClipItemActions.h"
#include "Sequence/Action/ClipTrackActions.h"
#include "Sequence/Action/NotificationActions.h"
#include "Sequence/Action/TrackItemActions.h"
#include "Sequence/Action/TransitionItemActions.h"
#include "Sequence/ClipMoves.h"

namespace BE {

using kelmediatypes::kTime_Zero;
using kelmediatypes::TickTime;

namespace {

void MoveClip(ITransaction& transaction, const ClipMove& inMove, TickTime inOffset)
{
    const ClipTrackItemRef& item = inMove.clip;
    const ClipRef clip(item->GetClip());
    // With media alone set, an offset of 5 turns the points 20 and 50 into 15 and 45. With start
    // alone set, the start and the in point both go up by 5. With all three set, the clip moves
    // and its points stay.
    const TickTime pointOffset = inMove.media ? -inOffset : inOffset;
    if (inMove.start) transaction.AddAction(TrackItemSetStartAction{item, item->GetStart() + inOffset});
    if (inMove.start != inMove.media) transaction.AddAction(clip->CreateMoveInPointAction(pointOffset));
    if (inMove.end) transaction.AddAction(TrackItemSetEndAction{item, item->GetEnd() + inOffset});
    if (inMove.end != inMove.media)
        transaction.AddAction(clip->CreateSetOutPointAction(clip->GetOutPoint() + pointOffset));
    transaction.AddAction(TrackItemKeepRangeAction{item});
}

// The foremost go first, so that no transition passes another, and the track can still find the one that has to go.
void RefitTransitions(ITransaction& transaction, const SequenceRef& inSequence, const ClipMoves& inMoves,
                      TickTime inOffset)
{
    const bool isRightward = inOffset > kTime_Zero;
    // A clip that a rightward move makes shorter loses room at its start, so its head runs into
    // its tail and has to win. Leftward it is the other way round.
    const SequenceTrimType favored = isRightward ? kSequenceTrimType_Head : kSequenceTrimType_Tail;
    for (std::size_t i = 0; i < inMoves.size(); ++i) {
        const ClipTrackItemRef& clip = inMoves[isRightward ? inMoves.size() - 1 - i : i].clip;
        if (clip->HasTransitions()) transaction.AddAction(TrackItemFixTransitionsAction{inSequence, clip, favored});
    }
}

void MoveClips(ITransaction& transaction, const SequenceRef& inSequence, ClipTrack& inTrack, const ClipMoves& inMoves,
               TickTime inOffset, TimeSpan inAlsoChanged = {})
{
    TimeSpan changed = inAlsoChanged;
    // The plan must not be empty and must be in the order of time, as its first and last clip give
    // the range. The range is taken here and again after the moves, so that the message covers old
    // and new places.
    changed.Widen(inMoves.front().clip->GetStart(), inMoves.back().clip->GetEnd());
    for (const ClipMove& move : inMoves) MoveClip(transaction, move, inOffset);
    // In a loop of its own, because clips overlap while the moves are half done: when a cut rolls
    // from 10 to 13, the first clip reaches 13 while the second still starts at 10.
    for (const ClipMove& move : inMoves) CheckPlace(inTrack, *move.clip);
    RefitTransitions(transaction, inSequence, inMoves, inOffset);
    changed.Widen(inMoves.front().clip->GetStart(), inMoves.back().clip->GetEnd());
    transaction.AddAction(TrackChangedAction{&inTrack, changed.start, changed.end});
}

// Slides and slips differ in nothing but the plan they pass in. The last message goes out once for
// the whole selection, after the tracks are done.
void MoveRuns(ITransaction& transaction, const SequenceRef& inSequence, const TrackItemGroupRef& inSelection,
              ClipMoves (*inPlan)(ClipTrack&, const ClipItems&), TickTime inOffset)
{
    if (inOffset == kTime_Zero) return;
    Trimming(transaction, inSequence, [&] {
        ForEachTrack(*inSequence, *inSelection, [&](ClipTrack& track, const ClipItems& clips) {
            MoveClips(transaction, inSequence, track, inPlan(track, clips), inOffset);
        });
    });
    transaction.AddAction(TrackInfoChangedFromLinksAction{inSequence, inSelection});
}

void MoveTransition(ITransaction& transaction, const SequenceRef& inSequence,
                    const TransitionTrackItemRef& inTransition, TickTime inStartOffset, TickTime inEndOffset)
{
    const ClipTrackRef track = inSequence->GetTrackOf(TrackItemInfo(*inTransition));
    // A locked track is left as it is, without a failure.
    if (track->IsLocked()) return;
    const ClipTrackItemRef outgoing = track->FindOutgoingClip(*inTransition);
    const ClipTrackItemRef incoming = track->FindIncomingClip(*inTransition);
    // An end without a clip cannot move: using the empty reference throws.
    const TickTime cut = inStartOffset != kTime_Zero ? outgoing->GetEnd() : incoming->GetStart();
    // Where a clip is missing and the end on its side stays put, the cut is the limit. A slide
    // moves both ends, and so needs both clips.
    const TickTime clipsStart = outgoing ? outgoing->GetStart() : cut;
    const TickTime clipsEnd = incoming || inEndOffset != kTime_Zero ? incoming->GetEnd() : cut;

    const TickTime start = inTransition->GetStart() + inStartOffset, end = inTransition->GetEnd() + inEndOffset;
    Sorted(transaction, inSequence, [&] { SetExtent(transaction, inTransition, start, end, cut); });
    // The cut stays, and the transition must go on touching it. With the cut at 100, a slide of 95
    // to 105 by -3 gives 92 to 102 and an alignment of 8. By -6 the end falls to 99 and fails
    // here; by 6 the alignment would be -1, which has failed in SetExtent already.
    KEL_REQUIRE(clipsStart <= start && cut <= end && end <= clipsEnd);
    CheckPlace(*track, *inTransition);
    transaction.AddAction(TrackChangedAction{track, clipsStart, clipsEnd});
}

} // namespace

// An item that has jumped over a neighbour is out of order in its row, and so fails one of the last three.
void CheckPlace(const ClipTrack& inTrack, const TrackItem& inItem)
{
    const bool isClip = inItem.GetType() == kTrackItemType_Clip;
    // Clips and transitions have rows of their own, so a transition that lies over a clip does not
    // collide with it.
    const TrackItemTrack& row = isClip ? inTrack.GetClipItemTrack() : inTrack.GetTransitionItemTrack();
    const TrackItemTrack::Items items = row.GetStoredItems();
    // The count of items that start earlier is the index the item must have. Between neighbours at
    // 0 to 10 and 20 to 30, a place of 10 to 20 passes, as touching is allowed, and 9 to 20 fails.
    const std::size_t i = row.CountStartingBefore(inItem.GetStart());
    KEL_REQUIRE(inItem.GetEnd() > inItem.GetStart());
    KEL_REQUIRE(i < items.size() && items[i] == &inItem);
    KEL_REQUIRE(i == 0 || items[i - 1]->GetEnd() <= inItem.GetStart());
    KEL_REQUIRE(i + 1 == items.size() || inItem.GetEnd() <= items[i + 1]->GetStart());
}

void Trimming(ITransaction& transaction, const SequenceRef& inSequence, const EditBody& inBody)
{
    Sorted(transaction, inSequence, inBody);
    transaction.AddAction(inSequence->CreateRemoveUnattachedItemsAction(true, false));
}

void SequenceTrimItemsAction::Commit(ITransaction& transaction) const
{
    if (mOffset == kTime_Zero) return;
    const auto trim = [&](ClipTrack& track, const ClipItems& clips) {
        const ClipTrackItemRef& clip = clips.front();
        const Edge edge{track, *clip, mSideToTrim};
        // Holds the old extent until the new one is added: a clip from 10 to 30 whose tail is
        // trimmed to 25 still announces 10 to 30.
        TimeSpan changed{clip->GetStart(), clip->GetEnd()};
        if (const auto transition = edge.JoiningTransition())
            transaction.AddAction(ClipTrackRemoveItemAction{&track, transition});
        if (mStretch)
            edge.Stretch(transaction, mOffset);
        else
            edge.Trim(transaction, mOffset);
        CheckPlace(track, *clip);
        // Reads the new start and end, so it has to follow the trim. The transition on the trimmed
        // side keeps its room, and the one at the other end gives way.
        transaction.AddAction(TrackItemFixTransitionsAction{mSequence, clip, mSideToTrim});
        changed.Widen(clip->GetStart(), clip->GetEnd());
        transaction.AddAction(TrackChangedAction{&track, changed.start, changed.end});
    };
    Trimming(transaction, mSequence, [&] { ForEachTrack(*mSequence, *mSelection, trim); });
}

void SequenceRollItemsAction::Commit(ITransaction& transaction) const
{
    if (mOffset == kTime_Zero) return;
    const auto roll = [&](ClipTrack& track, const ClipItems& clips) {
        const Edge edge{track, *clips.front(), mSideToTrim};
        MoveClips(transaction, mSequence, track, PlanRoll(edge), mOffset, {edge.FarTime(), edge.FarTime()});
    };
    Trimming(transaction, mSequence, [&] { ForEachTrack(*mSequence, *mSelection, roll); });
}

void SequenceSlideItemsAction::Commit(ITransaction& transaction) const
{
    MoveRuns(transaction, mSequence, mSelection, PlanSlide, mOffset);
}

void SequenceSlipItemsAction::Commit(ITransaction& transaction) const
{
    MoveRuns(transaction, mSequence, mSelection, PlanSlip, mOffset);
}

void SequenceTrimTransitionAction::Commit(ITransaction& transaction) const
{
    if (mOffset == kTime_Zero) return;
    const bool isHead = mSideToTrim == kSequenceTrimType_Head;
    // The zero tells MoveTransition that the other end stays, so a transition with one clip can
    // still be trimmed on the side of that clip.
    MoveTransition(transaction, mSequence, mTransition, isHead ? mOffset : kTime_Zero, isHead ? kTime_Zero : mOffset);
}

void SequenceSlideTransitionAction::Commit(ITransaction& transaction) const
{
    // Without the test, a zero offset would still ask for the incoming clip, and throw for a
    // transition that has none.
    if (mOffset != kTime_Zero) MoveTransition(transaction, mSequence, mTransition, mOffset, mOffset);
}

} // namespace BE
