#include "Sequence/Action/GroupActions.h"

#include <set>

#include "Sequence/Action/NotificationActions.h"

namespace BE {

namespace {

using Items = TrackItemGroup::Items;

struct Fill {
    TrackItemGroupRef mGroup;
    Items mItems;
    void Do() const { mGroup->AddItems(mItems); }
    void Undo() const { mGroup->RemoveAllItems(); }
};

// By identity: in the midst of an edit two items may share a place.
struct Removal {
    TrackItemGroupRef mGroup;
    Items mItems;
    void Do() const
    {
        const std::set<ITrackItemRef> items(mItems.begin(), mItems.end());
        mGroup->RemoveItemsIf([&](const ITrackItemRef& item) { return items.contains(item); });
    }
    void Undo() const { mGroup->AddItems(mItems); }
};

struct Emptying : Fill {
    explicit Emptying(const TrackItemGroupRef& inGroup) : Fill{inGroup, inGroup->GetTrackItems()} {}
    void Do() const { Fill::Undo(); }
    void Undo() const { Fill::Do(); }
};

// Of those on the tracks. What has left them was announced with its removal.
template <class StatusChangedAction>
void Announce(ITransaction& transaction, const TrackItemGroup& inGroup)
{
    for (const ITrackItemRef& item : inGroup.GetItemsIf(std::not_fn(IsUnattached)))
        transaction.AddAction(StatusChangedAction{item});
}

} // namespace

void FillGroup(ITransaction& transaction, const TrackItemGroupRef& inEmptyGroup, Items inItems)
{
    transaction.AddUndoable(Fill{inEmptyGroup, std::move(inItems)});
}

void RemoveFromGroup(ITransaction& transaction, const TrackItemGroupRef& inGroup, const TrackItemFilter& inFilter)
{
    if (Items items = inGroup->GetItemsIf(inFilter); !items.empty())
        transaction.AddUndoable(Removal{inGroup, std::move(items)});
}

void DissolveLink(ITransaction& transaction, const LinkContainerRef& inContainer, const LinkRef& inLink)
{
    Announce<TrackItemLinkStatusChangedAction>(transaction, *inLink);
    transaction.AddAction(GroupRemoveLinkAction{inContainer, inLink});
    transaction.AddUndoable(Emptying(inLink));
}

void DissolveGroup(ITransaction& transaction, const PersistentGroupContainerRef& inContainer,
                   const PersistentGroupRef& inGroup)
{
    Announce<TrackItemGroupStatusChangedAction>(transaction, *inGroup);
    transaction.AddAction(GroupRemoveGroupAction{inContainer, inGroup});
    for (const LinkRef& link : inGroup->GetLinks()) DissolveLink(transaction, inGroup, link);
    transaction.AddUndoable(Emptying(inGroup));
}

void GroupRemoveUnattachedLinksAction::Commit(ITransaction& transaction) const
{
    HolderList& links = mContainer->GetLinkList();
    for (const LinkRef& link : links.GetUnchecked<Link>()) {
        if (link->GetAttachedItemCount() < 2)
            DissolveLink(transaction, mContainer, link);
        else
            transaction.AddAction(GroupRemoveUnattachedItemsAction{link});
        links.SetChecked(*link);
    }
}

void GroupRemoveUnattachedGroupsAction::Commit(ITransaction& transaction) const
{
    HolderList& groups = mGroupContainer->GetGroupList();
    for (const PersistentGroupRef& group : groups.GetUnchecked<PersistentGroup>()) {
        if (group->GetAttachedItemCount() < 2) {
            DissolveGroup(transaction, mGroupContainer, group);
            continue;
        }
        transaction.AddAction(GroupRemoveUnattachedLinksAction{group});
        transaction.AddAction(GroupRemoveUnattachedItemsAction{group});
        groups.SetChecked(*group);
    }
}

void GroupRemoveUnattachedAction::Commit(ITransaction& transaction) const
{
    transaction.AddAction(GroupRemoveUnattachedGroupsAction{mGroupContainer});
    transaction.AddAction(GroupRemoveUnattachedLinksAction{mGroupContainer});
}

} // namespace BE
