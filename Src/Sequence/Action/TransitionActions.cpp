#include "Sequence/Action/TransitionActions.h"

#include "BE/Sequence/IVideoTransitionTrackItem.h"
#include "Sequence/Action/Brackets.h"
#include "Sequence/Action/ClipItemActions.h"
#include "Sequence/Action/ClipTrackActions.h"
#include "Sequence/Action/NotificationActions.h"
#include "Sequence/Action/TrackItemActions.h"
#include "Sequence/Action/TransitionItemActions.h"
#include "Sequence/Query/TransitionQueries.h"

namespace BE {

namespace {

// A track finds a transition, and its clips, by its start. So it leaves before that changes.
void TakeOffItsTrack(ITransaction& transaction, const Sequence& inSequence, const TransitionTrackItemRef& inTransition)
{
    if (!inTransition->IsInTrack()) return;
    const ClipTrackRef track = inSequence.GetTrackOf(TrackItemInfo(*inTransition));
    KEL_REQUIRE(track->Holds(*inTransition) && !track->IsLocked());
    transaction.AddAction(ClipTrackRemoveItemAction{track, inTransition});
}

void Place(ITransaction& transaction, const SequenceRef& inSequence, const TransitionTrackItemRef& inTransition,
           const TransitionPlacement& inPlace)
{
    const auto& [outgoing, incoming, start, end, alignment] = inPlace;
    const ClipTrackRef track = inSequence->GetTrackOf(TrackItemInfo(outgoing ? *outgoing : *incoming));
    TakeOffItsTrack(transaction, *inSequence, inTransition);
    for (const TransitionTrackItemRef& old :
         {outgoing ? outgoing->GetTail() : nullptr, incoming ? incoming->GetHead() : nullptr})
        if (old) transaction.AddAction(ClipTrackRemoveItemAction{track, old});

    if (const IVideoTransitionTrackItemRef video{inTransition})
        transaction.AddAction(video->CreateSetTransitionSequenceAction(inSequence));
    SetExtent(transaction, inTransition, start, end, start + alignment);
    if (inTransition->GetTrackIndex() != track->GetIndex())
        transaction.AddAction(TrackItemSetTrackIndexAction{inTransition, track->GetIndex()});
    transaction.AddAction(TransitionSetHasIncomingClipAction{inTransition, bool(incoming)});
    transaction.AddAction(TransitionSetHasOutgoingClipAction{inTransition, bool(outgoing)});

    transaction.AddAction(ClipTrackAddItemAction{track, inTransition});
    if (outgoing) transaction.AddAction(TrackItemSetTailTransitionAction{outgoing, inTransition});
    if (incoming) transaction.AddAction(TrackItemSetHeadTransitionAction{incoming, inTransition});
    for (const ClipTrackItemRef& clip : {outgoing, incoming})
        if (clip) transaction.AddAction(TrackChangedAction{track, clip->GetStart(), clip->GetEnd()});
}

void PlaceWithUpkeep(ITransaction& transaction, const SequenceRef& inSequence,
                     const TransitionTrackItemRef& inTransition, const TransitionPlacement& inPlace)
{
    transaction.AddAction(inSequence->CreateRemoveUnattachedItemsAction(false, true));
    Sorted(transaction, inSequence, [&] { Place(transaction, inSequence, inTransition, inPlace); });
    transaction.AddAction(inSequence->CreateRemoveUnattachedItemsAction(true, false));
}

TransitionPlacement FitToClips(const SequenceAddTransitionAction& inAction)
{
    KEL_REQUIRE_AS(inAction.mOutgoingItem || inAction.mIncomingItem,
                   "inOutgoingItem != NULL || inIncomingItem != NULL");
    TransitionPlacement place{inAction.mOutgoingItem, inAction.mIncomingItem};
    place.Fit(inAction.mTransition, kIgnoreMedia, kelmediatypes::kFrameRate_Zero);
    return place;
}

} // namespace

void SequenceAddTransitionAction::Commit(ITransaction& transaction) const
{
    if (const TransitionPlacement place = FitToClips(*this); place.HasRoom())
        PlaceWithUpkeep(transaction, mSequence, mTransition, place);
}

void SequenceAddTransitionAction::Attach(ITransaction& transaction) const
{
    if (const TransitionPlacement place = FitToClips(*this); place.HasRoom())
        Place(transaction, mSequence, mTransition, place);
}

void AddTransition::Commit(ITransaction& transaction) const
{
    const ITrackGroupRef trackGroup = mSequence->GetTrackGroup(mTransition->GetMediaType());
    KEL_REQUIRE(mTrackIndex < trackGroup->GetClipTrackCount());
    TransitionPlacement place;
    if (PlaceTransition(mSequence, mTransition, mTrackIndex, mTime, mIsOneSided, mFrameMediaType, place) ==
        kSequenceResult_Ok)
        PlaceWithUpkeep(transaction, mSequence, mTransition, place);
}

} // namespace BE
