#include "Sequence/Action/ClipTrackActions.h"

#include "BE/Core/MediaTypes.h"
#include "Clip/Clip.h"
#include "Content/Nesting.h"
#include "Sequence/Action/ClipItemActions.h"
#include "Sequence/Action/NotificationActions.h"
#include "Sequence/Action/TrackRangeActions.h"

namespace BE {

namespace {

struct AddClipTrackItem {
    ClipTrackRef mClipTrack;
    ITrackItemRef mItem;

    void Do() const { mClipTrack->AddItem(mItem); }
    void Undo() const { mClipTrack->RemoveItem(mItem); }
};

struct RemoveClipTrackItem {
    ClipTrackRef mClipTrack;
    ITrackItemRef mItem;

    void Do() const { mClipTrack->RemoveItem(mItem); }
    void Undo() const { mClipTrack->AddItem(mItem); }
};

// Works at the end of the row, where no other item has to make room.
struct RemoveItemList {
    ClipTrackRef mClipTrack;
    ClipTrack::ItemList mItems;

    void Do() const
    {
        for (auto item = mItems.rbegin(); item != mItems.rend(); ++item) mClipTrack->RemoveItem(*item);
    }
    void Undo() const
    {
        for (const ITrackItemRef& item : mItems) mClipTrack->AddItem(item);
    }
};

// By the ties themselves: a host may have moved a clip away from its transition.
void UntieTransition(ITransaction& transaction, const ClipTrackRef& inTrack, const TransitionTrackItemRef& inTransition)
{
    for (Node* const parent : inTransition->GetParents()) {
        const ClipTrackItemRef clip(dynamic_cast<ClipTrackItem*>(parent));
        if (!clip || !inTrack->Holds(*clip)) continue;
        if (clip->GetTail() == inTransition) transaction.AddAction(TrackItemSetTailTransitionAction{clip, nullptr});
        if (clip->GetHead() == inTransition) transaction.AddAction(TrackItemSetHeadTransitionAction{clip, nullptr});
        transaction.AddAction(TrackInfoChangedAction{inTrack, clip->GetStart(), clip->GetEnd()});
    }
}

} // namespace

ClipTrackAddItemAction::ClipTrackAddItemAction(const ClipTrackRef& inClipTrack, const ITrackItemRef& inItem)
    : mClipTrack(inClipTrack), mItem(inItem)
{
    KEL_REQUIRE(inClipTrack != NULL);
    KEL_REQUIRE(inItem != NULL);
    KEL_REQUIRE(inItem->GetMediaType() == kMediaType_Video || inItem->GetMediaType() == kMediaType_Audio);
    KEL_REQUIRE(inItem->GetType() != kTrackItemType_Empty);
}

void ClipTrackAddItemAction::Commit(ITransaction& transaction) const
{
    KEL_REQUIRE(mClipTrack->IsLocked() == false);
    const ClipTrackItemRef clip(mItem);
    if (clip) RequireNoRing(clip->GetClip()->GetContent(), *mClipTrack);
    transaction.AddUndoable(AddClipTrackItem{mClipTrack, mItem});
    if (!clip) return;
    transaction.AddAction(TrackItemSetTailTransitionAction{clip, nullptr});
    transaction.AddAction(TrackItemSetHeadTransitionAction{clip, nullptr});
    SeedSpeedCurve(transaction, *clip);
    transaction.AddAction(clip->GetClip()->CreateSetInUseAction(mClipTrack->IsInUse()));
}

ClipTrackRemoveItemAction::ClipTrackRemoveItemAction(const ClipTrackRef& inClipTrack, const ITrackItemRef& inItem)
    : mClipTrack(inClipTrack), mItem(inItem)
{
    KEL_REQUIRE(inClipTrack != NULL);
    KEL_REQUIRE(inItem != NULL);
    KEL_REQUIRE(inItem->GetType() == kTrackItemType_Clip || inItem->GetType() == kTrackItemType_Transition);
}

void ClipTrackRemoveItemAction::Commit(ITransaction& transaction) const
{
    // Else the undo would put an item on the track that never was there.
    if (!mClipTrack->Holds(*TrackItemRef(mItem))) return;

    if (const ClipTrackItemRef clip{mItem}) {
        if (const auto head = clip->GetHead()) transaction.AddAction(ClipTrackRemoveItemAction{mClipTrack, head});
        if (const auto tail = clip->GetTail()) transaction.AddAction(ClipTrackRemoveItemAction{mClipTrack, tail});
        transaction.AddAction(clip->GetClip()->CreateSetInUseAction(false));
    } else {
        UntieTransition(transaction, mClipTrack, TransitionTrackItemRef(mItem));
    }
    transaction.AddUndoable(RemoveClipTrackItem{mClipTrack, mItem});
}

ClipTrackRemoveAllItemsAction::ClipTrackRemoveAllItemsAction(const ClipTrackRef& inClipTrack) : mClipTrack(inClipTrack)
{
    KEL_REQUIRE(inClipTrack != NULL);
}

void ClipTrackRemoveAllItemsAction::Commit(ITransaction& transaction) const
{
    for (const TrackItemTrack* row : {&mClipTrack->GetClipItemTrack(), &mClipTrack->GetTransitionItemTrack()}) {
        RemoveItemList step{mClipTrack, {}};
        row->CollectItems(step.mItems);
        transaction.AddUndoable(std::move(step));
    }
}

ClipTrackOverwriteItemAction::ClipTrackOverwriteItemAction(const ClipTrackRef& inClipTrack, const ITrackItemRef& inItem)
    : mClipTrack(inClipTrack), mItem(inItem)
{
    KEL_REQUIRE(inClipTrack != NULL);
    KEL_REQUIRE(inItem != NULL);
}

void ClipTrackOverwriteItemAction::Commit(ITransaction& transaction) const
{
    transaction.AddAction(ClipTrackLiftAction{mClipTrack, mItem->GetStart(), mItem->GetEnd()});
    transaction.AddAction(ClipTrackAddItemAction{mClipTrack, mItem});
}

} // namespace BE
