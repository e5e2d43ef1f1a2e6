#pragma once
#include "Sequence/TrackItemSelection.h"

// The smallest edits of links, groups and selections.
namespace BE {

struct GroupAddItemAction {
    TrackItemGroupRef mGroup;
    ITrackItemRef mItem;
    void Do() const { mGroup->AddItem(mItem); }
    void Undo() const { mGroup->RemoveItem(mItem); }
};
struct GroupRemoveItemAction {
    TrackItemGroupRef mGroup;
    ITrackItemRef mItem;
    void Do() const { mGroup->RemoveItem(mItem); }
    void Undo() const { mGroup->AddItem(mItem); }
};

struct GroupAddLinkAction {
    LinkContainerRef mContainer;
    LinkRef mLink;
    void Do() const { mContainer->AddLink(mLink); }
    void Undo() const { mContainer->RemoveLink(mLink); }
};
struct GroupRemoveLinkAction {
    LinkContainerRef mContainer;
    LinkRef mLink;
    void Do() const { mContainer->RemoveLink(mLink); }
    void Undo() const { mContainer->AddLink(mLink); }
};

struct GroupAddGroupAction {
    PersistentGroupContainerRef mGroupContainer;
    PersistentGroupRef mGroup;
    void Do() const { mGroupContainer->AddGroup(mGroup); }
    void Undo() const { mGroupContainer->RemoveGroup(mGroup); }
};
struct GroupRemoveGroupAction {
    PersistentGroupContainerRef mGroupContainer;
    PersistentGroupRef mGroup;
    void Do() const { mGroupContainer->RemoveGroup(mGroup); }
    void Undo() const { mGroupContainer->AddGroup(mGroup); }
};

// However many items there are, each of these is one step.
void FillGroup(ITransaction& transaction, const TrackItemGroupRef& inEmptyGroup, TrackItemGroup::Items inItems);
void RemoveFromGroup(ITransaction& transaction, const TrackItemGroupRef& inGroup, const TrackItemFilter& inFilter);

// Takes a link or a group out of its container and empties it: the undo stack keeps it, and must not tie any items. The
// items that are left on the tracks tell that they are loose.
void DissolveLink(ITransaction& transaction, const LinkContainerRef& inContainer, const LinkRef& inLink);
void DissolveGroup(ITransaction& transaction, const PersistentGroupContainerRef& inContainer,
                   const PersistentGroupRef& inGroup);

// Moves items in time. They stay where they are in their tracks, so they should lie on none.
struct GroupApplyOffsetAction {
    TrackItemGroupRef mGroup;
    kelmediatypes::TickTime mOffset;
    void Commit(ITransaction& transaction) const;
};

// Gives the items of a media type the track indexes of the map, and sorts the group. One that it lacks keeps its own.
struct GroupApplyTrackIndexMapAction {
    TrackItemGroupRef mGroup;
    kelcore::utility::Guid mMediaType;
    TrackIndexMap mIndexMap;
    void Commit(ITransaction& transaction) const;
};

// The clean-ups drop the items that lie on no track, and dissolve what has fewer than two left.
struct GroupRemoveUnattachedItemsAction {
    TrackItemGroupRef mGroup;
    void Commit(ITransaction& transaction) const { RemoveFromGroup(transaction, mGroup, IsUnattached); }
};
struct GroupRemoveUnattachedLinksAction {
    LinkContainerRef mContainer;
    void Commit(ITransaction& transaction) const;
};
struct GroupRemoveUnattachedGroupsAction {
    PersistentGroupContainerRef mGroupContainer;
    void Commit(ITransaction& transaction) const;
};
struct GroupRemoveUnattachedAction { // groups, then links
    PersistentGroupContainerRef mGroupContainer;
    void Commit(ITransaction& transaction) const;
};

// Upkeep that restores nothing. An edit adds one for undo before its changes, and one for do behind them.
template <class Object, auto Upkeep>
struct UpkeepAction {
    ORX::InterfaceRef<Object> mObject;
    bool mExecuteForward, mExecuteBackward;
    void Do() const
    {
        if (mExecuteForward) std::invoke(Upkeep, *mObject);
    }
    void Undo() const
    {
        if (mExecuteBackward) std::invoke(Upkeep, *mObject);
    }
};
using GroupSortItemsAction = UpkeepAction<TrackItemGroup, &TrackItemGroup::Sort>;
using GroupSortGroupsAction = UpkeepAction<PersistentGroupContainer, &PersistentGroupContainer::Sort>;
using SelectionRemoveUnattachedItemsAction =
    UpkeepAction<TrackItemSelection, &TrackItemSelection::RemoveUnattachedItems>;

} // namespace BE
