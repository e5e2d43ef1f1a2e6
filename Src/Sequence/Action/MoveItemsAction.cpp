#include "Sequence/Action/MoveItemsAction.h"
#include "Sequence/ClipTrackItem.h"

#include <functional>
#include <unordered_set>

#include "Sequence/Action/AddItemsAction.h"
#include "Sequence/Action/Brackets.h"
#include "Sequence/Action/GroupActions.h"
#include "Sequence/Action/LinkActions.h"
#include "Sequence/Action/NotificationActions.h"
#include "Sequence/Action/RemoveActions.h"
#include "Sequence/Query/AddQuery.h"

namespace BE {

namespace {

using Items = TrackItemGroup::Items;

// As a rule one at most, but a clip can be linked twice.
std::vector<LinkRef> FindLinks(Sequence& inSequence, const ITrackItemRef& inClip)
{
    const PersistentGroupRef group = inSequence.FindGroup(inClip);
    std::vector<LinkRef> links;
    for (ItemHolder* const holder : ClipTrackItemRef(inClip)->GetHolders().GetAll())
        if (inSequence.GetLinkList().Contains(*holder) || (group && group->GetLinkList().Contains(*holder)))
            links.emplace_back(static_cast<Link*>(holder));
    return links;
}

// The members of the links and groups that hold some of the clips. The removal takes the clips out of them.
struct Ties {
    std::vector<Items> links, groups;
    std::unordered_set<const ITrackItemGroup*> seen; // with the other links of their members

    Ties(Sequence& inSequence, const Items& inItems)
    {
        const auto note = [&](const ITrackItemGroupRef& holder, std::vector<Items>& lists) {
            if (holder && seen.insert(holder.Get()).second) holder->GetItems(lists.emplace_back());
        };
        for (const ITrackItemRef& item : inItems) {
            if (item->GetType() != kTrackItemType_Clip) continue;
            for (const LinkRef& link : FindLinks(inSequence, item)) note(link, links);
            note(inSequence.GetGroup(item), groups);
        }
        for (const Items& members : links)
            for (const ITrackItemRef& item : members)
                for (const LinkRef& link : FindLinks(inSequence, item)) seen.insert(link.Get());
    }
};

// Those that the move has not overwritten.
TrackItemGroupRef GetSurvivors(Items inItems)
{
    std::erase_if(inItems, IsUnattached);
    const auto survivors = ORX::NewInstance<TrackItemGroup>();
    survivors->AddItems(inItems);
    return survivors;
}

// Where the move has split a member, those behind it went into the link of its second piece, and stay there.
TrackItemGroupRef GetUnlinkedSurvivors(Sequence& inSequence, const Ties& inTies, const Items& inMembers)
{
    const TrackItemGroupRef survivors = GetSurvivors(inMembers);
    const auto isStranger = [&](const ITrackItemRef& item) { return !survivors->FindItem(item); };
    Items free = survivors->GetTrackItems();
    std::erase_if(free, [&](const ITrackItemRef& item) {
        return std::ranges::any_of(FindLinks(inSequence, item), [&](const LinkRef& link) {
            return !inTies.seen.contains(link.Get()) && link->AnyItemMatches(isStranger);
        });
    });
    return GetSurvivors(std::move(free));
}

// The link is still there if two of its members have stayed behind.
void RestoreLink(ITransaction& transaction, const SequenceRef& inSequence, const TrackItemGroupRef& inMembers)
{
    const auto isStranger = [&](const ITrackItemRef& item) { return !inMembers->FindItem(item); };
    LinkRef link;
    for (const ITrackItemRef& item : inMembers->GetTrackItems()) {
        transaction.AddAction(
            TrackInfoChangedAction{inSequence->GetTrackOf(TrackItemInfo(item)), item->GetStart(), item->GetEnd()});
        for (const LinkRef& each : FindLinks(*inSequence, item))
            if (!link && !each->AnyItemMatches(isStranger)) link = each;
    }
    if (link) {
        for (const ITrackItemRef& item : inMembers->GetTrackItems())
            if (!link->FindItem(item)) transaction.AddAction(GroupAddItemAction{link, item});
    } else if (inMembers->GetItemCount() >= 2) {
        transaction.AddAction(SequenceLinkItemsAction{inSequence, inMembers});
    }
}

// Splitting a clip forms its group anew, which takes in the links of its members while the moved clips are out of them.
void FollowLinkIntoGroup(ITransaction& transaction, const SequenceRef& inSequence, const TrackItemGroupRef& inMembers)
{
    for (const ITrackItemRef& member : inMembers->GetTrackItems()) {
        const PersistentGroupRef group = inSequence->FindGroup(member);
        if (!group) continue;
        const auto isOutside = [&](const ITrackItemRef& item) { return inSequence->FindGroup(item) != group; };
        for (const LinkRef& link : FindLinks(*inSequence, member))
            if (group->GetLinkList().Contains(*link) && link->AnyItemMatches(isOutside))
                return transaction.AddAction(SequenceGroupItemsAction{inSequence, inMembers});
    }
}

} // namespace

void SequenceMoveItemsAction::Commit(ITransaction& transaction) const
{
    // Without the links and groups of the selection, or the addition would make them a second time.
    const auto items = ORX::NewInstance<TrackItemSelection>();
    items->AddItems(GetDistinctItems(mSelection->GetTrackItems()));
    items->RemoveItemsIf(std::bind_front(&Sequence::HasLostClips, mSequence.Get()));
    const Ties ties(*mSequence, items->GetTrackItems());

    const EditBody relocate = [&] { Sorted(transaction, mSequence, [&] { Relocate(transaction, items); }); };
    if (mLockUnselectedTracks && mVideoTrackOffset == 0 && mAudioTrackOffset == 0)
        WithUnselectedTracksLocked(mSequence, items, relocate);
    else
        relocate();

    for (const Items& members : ties.links)
        RestoreLink(transaction, mSequence, GetUnlinkedSurvivors(*mSequence, ties, members));
    for (const Items& members : ties.groups)
        if (const TrackItemGroupRef group = GetSurvivors(members); group->GetItemCount() >= 2)
            transaction.AddAction(SequenceGroupItemsAction{mSequence, group});
    for (const Items& members : ties.links) FollowLinkIntoGroup(transaction, mSequence, GetSurvivors(members));
}

void SequenceMoveItemsAction::Relocate(ITransaction& transaction, const TrackItemSelectionRef& inItems) const
{
    const kelmediatypes::TickTime start = inItems->GetStart();
    const kelmediatypes::TickTime target = start + AlignAddOffset(mSequence, *inItems, mOffset, mMediaType);
    const auto tracker = std::make_shared<RippleDeletePositionTracker>(RippleDeletePositionTracker{target, target});
    // Sound keeps clear of its partners, so its tracks are chosen while it is still linked.
    TrackIndexMap audioTracks = MapTracks(mSequence, inItems, kMediaType_Audio, mAudioTrackOffset);

    transaction.AddAction(SequenceRemoveItemsAction{mSequence, inItems, mRippleDelete, tracker});
    transaction.AddAction(SequenceAddItemsAction{.mSequence = mSequence,
                                                 .mSelection = inItems,
                                                 .mTimeOffset = tracker->adjustedPosition - start,
                                                 .mVideoTrackOffset = mVideoTrackOffset,
                                                 .mAudioTrackOffset = mAudioTrackOffset,
                                                 .mMediaType = mMediaType,
                                                 .mAudioTrackIndexMap = std::move(audioTracks),
                                                 .mInsert = mInsert,
                                                 .mInsertAtFirstItem = mInsertAtNextMaterial,
                                                 .mLockUnselectedTracks = false, // they are, if they are to be
                                                 .mKeepShortClips = true});
}

} // namespace BE
