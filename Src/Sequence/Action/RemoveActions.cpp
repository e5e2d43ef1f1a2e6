#include "Sequence/Action/RemoveActions.h"

#include <algorithm>

#include "BE/Clip/IChildClip.h"
#include "BE/Clip/IMasterClip.h"
#include "Sequence/Action/ClipTrackActions.h"
#include "Sequence/Action/GroupActions.h"
#include "Sequence/Action/NotificationActions.h"

namespace BE {

void SequenceDetachItemsAction::Commit(ITransaction& transaction) const
{
    TrackItemGroup::Items items;
    mGroup->GetItemsOfType(mItemType, items);
    // From the end, where fewer items of the track have to move up.
    for (auto item = items.rbegin(); item != items.rend(); ++item)
        transaction.AddAction(ClipTrackRemoveItemAction{mSequence->GetTrackOf(TrackItemInfo(*item)), *item});
}

void SequenceRemoveItemsAction::Commit(ITransaction& transaction) const
{
    const TrackItemGroupRef group = mSelection;
    if (group->GetItemCount() == 0) return;

    transaction.AddAction(SequenceChangedAction{mSequence, group->GetStart(), group->GetEnd(),
                                                mRippleDelete || group->ContainsMediaType(kMediaType_Video),
                                                mRippleDelete || group->ContainsMediaType(kMediaType_Audio)});
    transaction.AddAction(TrackInfoChangedFromLinksAction{mSequence, group});
    transaction.AddAction(SequenceDetachItemsAction{mSequence, group, kTrackItemType_Transition});
    transaction.AddAction(SequenceDetachItemsAction{mSequence, group, kTrackItemType_Clip});
    transaction.AddAction(GroupRemoveUnattachedAction{mSequence});
    if (mRippleDelete) transaction.AddAction(SequenceRippleDeleteAction{mSequence, group, mTracker});
}

void DeleteChildClipsAction::Commit(ITransaction& transaction) const
{
    TrackItemGroup::Items uses;
    for (const auto& [mediaType, trackGroup] : mSequence->GetTrackGroups()) {
        if (mMediaType != kMediaType_Any && mMediaType != mediaType) continue;
        for (const ClipTrackItemRef& clip : GetClipItems(trackGroup))
            if (std::ranges::binary_search(mMasterClips, clip->GetChildClip()->GetMasterClip(), std::less<>()))
                uses.push_back(clip);
    }
    if (uses.empty()) return;

    const auto selection = ORX::NewInstance<TrackItemSelection>();
    selection->AddItems(uses);
    transaction.AddAction(mSequence->CreateRemoveItemsAction(selection, mRipple, 0, kKeepLockedItems));
}

} // namespace BE
