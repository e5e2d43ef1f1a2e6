#include "Sequence/Action/LinkActions.h"

#include <algorithm>
#include <unordered_set>

#include "Sequence/Action/GroupActions.h"
#include "Sequence/Action/NotificationActions.h"
#include "Sequence/ClipTrack.h"

namespace BE {

namespace {

using Items = TrackItemGroup::Items;

// Items that pull others in: each is met once, in the order of its first mention.
class Gathering {
public:
    explicit Gathering(const Items& inItems) { Add(inItems); }
    void Add(const Items& inItems)
    {
        for (const ITrackItemRef& item : inItems)
            if (mSeen.insert(item.Get()).second) mItems.push_back(item);
    }
    ITrackItemRef Next() { return mNext < mItems.size() ? mItems[mNext++] : nullptr; }
    bool Contains(const ITrackItemRef& inItem) const { return mSeen.contains(inItem.Get()); }
    const Items& GetItems() const { return mItems; }

private:
    Items mItems;
    std::unordered_set<const ITrackItem*> mSeen;
    std::size_t mNext = 0;
};

Items GetClips(const ITrackItemGroupRef& inGroup)
{
    Items clips;
    inGroup->GetItemsOfType(kTrackItemType_Clip, clips);
    return clips;
}

// Of those that a host has selected, some may have been removed since.
Items GetRemaining(Items inItems)
{
    std::erase_if(inItems, IsUnattached);
    return inItems;
}

LinkRef AddNewLink(ITransaction& transaction, const LinkContainerRef& inContainer, const Items& inItems)
{
    const LinkRef link = Link::Create();
    FillGroup(transaction, link, inItems);
    transaction.AddAction(GroupAddLinkAction{inContainer, link});
    return link;
}

void LinkItems(ITransaction& transaction, const SequenceRef& inSequence, const Items& inItems)
{
    AddNewLink(transaction, inSequence, inItems);
    for (const ITrackItemRef& item : inItems) transaction.AddAction(TrackItemLinkStatusChangedAction{item});
}

// Linked items leave together, and their link goes back to the sequence.
void Ungroup(ITransaction& transaction, const SequenceRef& inSequence, const PersistentGroupRef& inGroup,
             const Items& inMembers)
{
    Gathering leaving(inMembers);
    while (const ITrackItemRef item = leaving.Next())
        while (const LinkRef link = inGroup->FindLink(item)) {
            const Items linked = link->GetTrackItems();
            leaving.Add(linked);
            DissolveLink(transaction, inGroup, link);
            LinkItems(transaction, inSequence, linked);
        }

    const TrackItemFilter isLeaving = [&](const ITrackItemRef& item) { return leaving.Contains(item); };
    const bool survives = std::ranges::count_if(inGroup->GetTrackItems(), std::not_fn(isLeaving)) >= 2;
    if (!survives) return DissolveGroup(transaction, inSequence, inGroup);
    for (const ITrackItemRef& item : inGroup->GetItemsIf(isLeaving))
        transaction.AddAction(TrackItemGroupStatusChangedAction{item});
    RemoveFromGroup(transaction, inGroup, isLeaving);
}

void MoveLinkIntoGroup(ITransaction& transaction, const SequenceRef& inSequence, const LinkRef& inLink,
                       const PersistentGroupRef& inGroup)
{
    // Relinking after a cut may have linked the same items twice.
    const LinkRef held = inGroup->FindLink(inLink->GetFirstTrackItem());
    if (!held || inLink->AnyItemMatches([&](const ITrackItemRef& item) { return !held->FindHeldItem(item); }))
        AddNewLink(transaction, inGroup, inLink->GetTrackItems())->CopyPersistentProperties(*inLink);
    DissolveLink(transaction, inSequence, inLink);
}

void GroupItems(ITransaction& transaction, const SequenceRef& inSequence, const Items& inClips)
{
    const PersistentGroupRef group = PersistentGroup::Create();
    Gathering members(inClips);
    while (const ITrackItemRef item = members.Next()) {
        if (const PersistentGroupRef oldGroup = inSequence->FindGroup(item)) {
            members.Add(oldGroup->GetTrackItems());
            Ungroup(transaction, inSequence, oldGroup, oldGroup->GetTrackItems());
        }
        while (const LinkRef link = inSequence->FindLink(item)) {
            members.Add(link->GetTrackItems());
            MoveLinkIntoGroup(transaction, inSequence, link, group);
        }
        // Linked items have been announced with their link.
        if (!group->FindLink(item)) transaction.AddAction(TrackItemGroupStatusChangedAction{item});
    }
    FillGroup(transaction, group, members.GetItems());
    transaction.AddAction(inSequence->CreateAddGroupAction(group));
}

void TieEachList(ITransaction& transaction, const SequenceRef& inSequence, const TrackItemInfoList& inLists,
                 void (*inTie)(ITransaction&, const SequenceRef&, const Items&))
{
    for (const TrackItemInfos& places : inLists) {
        Items clips;
        for (const TrackItemInfo& place : places) {
            const ClipTrackItemRef clip = inSequence->GetTrackOf(place)->FindClipAt(place.start);
            if (clip && place.type == kTrackItemType_Clip) clips.push_back(clip);
        }
        clips = GetDistinctItems(clips);
        if (clips.size() >= 2) inTie(transaction, inSequence, clips);
    }
}

} // namespace

void TakeOutOfLink(ITransaction& transaction, const SequenceRef& inSequence, const LinkRef& inLink,
                   const TrackItemFilter& inFilter)
{
    const std::size_t leaving = inLink->GetItemsIf(inFilter).size();
    if (leaving == 0) return;
    if (inLink->GetItemCount() - leaving >= 2)
        RemoveFromGroup(transaction, inLink, inFilter);
    else if (inSequence->GetLinkList().Contains(*inLink))
        DissolveLink(transaction, inSequence, inLink);
    else
        DissolveLink(transaction, inSequence->FindGroup(inLink->GetFirstTrackItem()), inLink);
}

void SequenceLinkItemsAction::Commit(ITransaction& transaction) const
{
    LinkItems(transaction, mSequence, GetRemaining(GetDistinctItems(TrackItemGroupRef(mGroup)->GetTrackItems())));
}

void SequenceUnlinkItemsAction::Commit(ITransaction& transaction) const
{
    const LinkRef given(mLink);
    const LinkRef link =
        given && mSequence->GetLinkList().Contains(*given) ? given : mSequence->FindLink(mLink->GetFirstTrackItem());
    KEL_REQUIRE_AS(link != NULL, "inLink != NULL");
    DissolveLink(transaction, mSequence, link);
}

void SequenceGroupItemsAction::Commit(ITransaction& transaction) const
{
    GroupItems(transaction, mSequence, GetRemaining(GetClips(mGroup)));
}

void SequenceUngroupItemsAction::Commit(ITransaction& transaction) const
{
    std::vector<PersistentGroupRef> groups;
    std::map<PersistentGroupRef, Items> members;
    for (const ITrackItemRef& item : GetClips(mGroup)) {
        const PersistentGroupRef group = mSequence->FindGroup(item);
        if (!group) continue;
        if (!members.contains(group)) groups.push_back(group);
        members[group].push_back(group->FindHeldItem(item));
    }
    for (const PersistentGroupRef& group : groups) Ungroup(transaction, mSequence, group, members[group]);
}

void SequenceLinkItemInfosAction::Commit(ITransaction& transaction) const
{
    TieEachList(transaction, mSequence, mLists, LinkItems);
}

void SequenceGroupItemInfosAction::Commit(ITransaction& transaction) const
{
    TieEachList(transaction, mSequence, mLists, GroupItems);
}

} // namespace BE
