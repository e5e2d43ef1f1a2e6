/*
 * Manages links on two levels: those held directly, through LinkContainer, and those inside the
 * persistent groups in mGroups. Searches, copying, remapping and saving deal with the direct links
 * first and then with the groups. When items leave, a group's links are cleaned before the group
 * itself, and DissolveIfTooSmall then decides whether the group stays. Changes can be made
 * directly or through the actions created here.
 */
#include "Sequence/PersistentGroupContainer.h"

#include "Sequence/Action/GroupActions.h"

namespace BE {

PersistentGroupRef PersistentGroupContainer::FindGroup(const ITrackItemRef& inItem) const
{
    return static_cast<PersistentGroup*>(FindHolder(mGroups, inItem));
}

LinkRef PersistentGroupContainer::FindLink(const ITrackItemRef& inItem, bool inSearchGroups) const
{
    // A direct link wins. The links inside a group are searched only on request, and only in the
    // group that FindGroup gives for the item.
    if (LinkRef link = FindLink(inItem); link || !inSearchGroups) return link;
    const PersistentGroupRef group = FindGroup(inItem);
    return group ? group->FindLink(inItem) : nullptr;
}

ITrackItemRef PersistentGroupContainer::FindOriginal(const ITrackItemRef& inItem) const
{
    // An item known to the direct links is preferred; the groups are asked only if there is none.
    const ITrackItemRef linked = LinkContainer::FindOriginal(inItem);
    return linked ? linked : mGroups.FindItem(inItem);
}

void PersistentGroupContainer::AddGroup(const PersistentGroupRef& inGroup)
{
    KEL_REQUIRE(inGroup != NULL);
    KEL_REQUIRE(inGroup->GetTrackItems().size() >= 2);
    mGroups.Add(*inGroup);
}

void PersistentGroupContainer::RemoveGroup(const PersistentGroupRef& inGroup)
{
    KEL_REQUIRE(inGroup != NULL);
    // As with links, a group that is not in the list itself is matched with a held one by its
    // first item.
    ItemHolder* const held = mGroups.Contains(*inGroup) ? inGroup.Get() : mGroups.FindByFirstItem(*inGroup);
    KEL_REQUIRE_AS(held, "!\"Trying to remove a non-existing persistent group from a persistent group container "
                         "(Sequence or Selection)\"");
    mGroups.Remove(*held);
}

void PersistentGroupContainer::MergeGroup(const PersistentGroupRef& inGroup)
{
    KEL_REQUIRE(inGroup != NULL);
    const PersistentGroupRef held = FindGroup(inGroup->GetFirstTrackItem());
    const PersistentGroupRef group = held ? held : PersistentGroup::Create();
    // Items come before links, and a new group is added last, because AddGroup asks for two items.
    // Only the first item of inGroup decides which held group it is merged into.
    group->AddMissingItems(*inGroup);
    for (const LinkRef& link : inGroup->GetLinks()) group->MergeLink(link);
    if (!held) AddGroup(group);
}

void PersistentGroupContainer::RemoveFromGroups(const ITrackItemRef& inItem)
{
    // Taking the item out of the group is what ends this loop; RemoveFromLinks alone would leave
    // the group to be found again.
    while (const PersistentGroupRef group = static_cast<PersistentGroup*>(mGroups.FindHolderOf(inItem))) {
        group->RemoveFromLinks(inItem);
        group->RemoveItem(inItem);
        mGroups.DissolveIfTooSmall(*group);
    }
}

void PersistentGroupContainer::RemoveFromGroupsIf(const TrackItemFilter& inFilter)
{
    for (const PersistentGroupRef& group : mGroups.GetAll<PersistentGroup>()) {
        group->RemoveFromLinksIf(inFilter);
        group->RemoveItemsIf(inFilter);
        mGroups.DissolveIfTooSmall(*group);
    }
}

void PersistentGroupContainer::RemoveUnattachedGroups()
{
    for (const PersistentGroupRef& group : mGroups.GetUnchecked<PersistentGroup>()) {
        group->RemoveUnattached();
        // Marked as checked once its unattached items are gone, so GetUnchecked need not offer it
        // to the next call.
        mGroups.SetChecked(*group);
        mGroups.DissolveIfTooSmall(*group);
    }
}

void PersistentGroupContainer::Sort()
{
    SortLinks();
    mGroups.SortUnsorted();
}

void PersistentGroupContainer::RemoveUnattached()
{
    RemoveUnattachedGroups();
    RemoveUnattachedLinks();
}

void PersistentGroupContainer::CopyFrom(const PersistentGroupContainer& inSource)
{
    CopyLinksFrom(inSource);
    // Each group is cloned with its links, but the clones still refer to the source's items.
    // RemapItems is what moves them to counterparts.
    for (const PersistentGroupRef& group : inSource.GetGroups()) mGroups.Add(*PersistentGroup::Clone(*group));
}

void PersistentGroupContainer::RemapItems(const TrackItemGroup& inCounterparts)
{
    LinkContainer::RemapItems(inCounterparts);
    // The group's own RemapItems covers both its items and its links.
    for (const PersistentGroupRef& group : mGroups.GetAll<PersistentGroup>()) group->RemapItems(inCounterparts);
}

IActionRef PersistentGroupContainer::CreateAddGroupAction(const PersistentGroupRef& inGroup)
{
    KEL_REQUIRE(inGroup != NULL);
    KEL_REQUIRE(inGroup->GetItemCount() >= 2);
    return CreateAction(GroupAddGroupAction{this, inGroup});
}

IActionRef PersistentGroupContainer::CreateRemoveGroupAction(const PersistentGroupRef& inGroup)
{
    KEL_REQUIRE(inGroup != NULL);
    // Adding a group takes two items, but one that has shrunk to a single item can still be
    // removed.
    KEL_REQUIRE(inGroup->GetItemCount() >= 1);
    return CreateAction(GroupRemoveGroupAction{this, inGroup});
}

IActionRef PersistentGroupContainer::CreateRemoveUnattachedGroupsAction()
{
    return CreateAction(GroupRemoveUnattachedGroupsAction{this});
}

IActionRef PersistentGroupContainer::CreateRemoveUnattachedAction()
{
    return CreateAction(GroupRemoveUnattachedAction{this});
}

IActionRef PersistentGroupContainer::CreateSortGroupsAction(bool inExecuteForward, bool inExecuteBackward)
{
    return CreateAction(GroupSortGroupsAction{this, inExecuteForward, inExecuteBackward});
}

void PersistentGroupContainer::SerializePart(Archive& outer)
{
    Archive ar = outer.Part("PersistentGroupContainer", 1);
    // The direct links are nested in this part ahead of the groups, and reading follows the same
    // order.
    LinkContainer::SerializePart(ar);
    std::vector<PersistentGroupRef> groups = GetGroups();
    ar.Items("Groups", "Group", ar.IsWriting() ? groups : mGroupsRead);
    ar.AfterRead([this] {
        // Groups enter mGroups in this callback, after waiting in mGroupsRead.
        for (const PersistentGroupRef& group : std::exchange(mGroupsRead, {})) mGroups.AddRead(group.Get());
    });
}

} // namespace BE
