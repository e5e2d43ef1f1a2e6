/*
 * Keeps a list of items in step with the links and groups that tie them. The items live in the
 * TrackItemGroup base and the ties in the PersistentGroupContainer base, so copying, sorting and
 * removal have to go through both. Adding a link or a group brings in those of its items that are
 * not held yet.
 */
#include "Sequence/TrackItemSelection.h"

#include <ranges>

#include "Core/CompoundAction.h"
#include "Sequence/Action/GroupActions.h"
#include "Sequence/TrackItem.h"

namespace BE {

void TrackItemSelection::CheckNewItem(const ITrackItemRef& inItem) const
{
    const TrackItemRef trackItemImpl(inItem);
    KEL_REQUIRE(trackItemImpl != NULL);
    TrackItemGroup::CheckNewItem(inItem);
}

void TrackItemSelection::RemoveItem(const ITrackItemRef& inItem)
{
    const TrackItemRef trackItemImpl(inItem);
    KEL_REQUIRE(trackItemImpl != NULL);
    // From here on the held reference is used, so that the list, the links and the groups all let
    // go of the same object.
    const ITrackItemRef held = FindHeldItem(inItem);
    KEL_REQUIRE_AS(held != NULL, "FindItem(inItem) != NULL");
    TrackItemGroup::RemoveItem(held);
    RemoveFromLinks(held);
    RemoveFromGroups(held);
}

// From the end, where a removal moves the least. The group may be one of this selection, which shrinks meanwhile.
void TrackItemSelection::RemoveHeldItems(const TrackItemGroup& inGroup)
{
    const Items items = inGroup.GetTrackItems();
    // RemoveItem insists on an item that is held, so the others are passed over.
    for (const ITrackItemRef& item : items | std::views::reverse)
        if (FindItem(item)) RemoveItem(item);
}

void TrackItemSelection::AddLink(const ITrackItemGroupRef& inLink)
{
    const LinkRef srcLinkImpl(inLink);
    KEL_REQUIRE(srcLinkImpl != NULL);
    KEL_REQUIRE(srcLinkImpl->GetItemCount() >= 2);
    // An item that is already held may have a link here, so the new link is merged with what
    // exists. With A held, a link of A and B adds B and then merges. If none is held, the items
    // get a link made anew.
    if (srcLinkImpl->AnyItemMatches([this](const ITrackItemRef& item) { return bool(FindItem(item)); })) {
        AddMissingItems(*srcLinkImpl);
        return MergeLink(srcLinkImpl);
    }
    AddItems(srcLinkImpl->GetTrackItems());
    LinkContainer::AddLink(Link::Create(srcLinkImpl->GetTrackItems()));
}

void TrackItemSelection::RemoveLink(const ITrackItemGroupRef& inLink)
{
    const LinkRef linkImpl(inLink);
    KEL_REQUIRE(linkImpl != NULL);
    // Takes the linked items themselves out of the selection, and not just the tie between them.
    RemoveHeldItems(*linkImpl);
}

ITrackItemGroupRef TrackItemSelection::FindLink(const ITrackItemRef& inItem, bool inSearchGroups) const
{
    return PersistentGroupContainer::FindLink(inItem, inSearchGroups);
}

void TrackItemSelection::AddGroup(const ITrackItemGroupRef& inGroup)
{
    const PersistentGroupRef srcGroupImpl(inGroup);
    KEL_REQUIRE(srcGroupImpl != NULL);
    KEL_REQUIRE(srcGroupImpl->GetItemCount() >= 2);
    AddMissingItems(*srcGroupImpl);
    MergeGroup(srcGroupImpl);
}

void TrackItemSelection::RemoveGroup(const ITrackItemGroupRef& inGroup)
{
    const PersistentGroupRef groupImpl(inGroup);
    KEL_REQUIRE(groupImpl != NULL);
    RemoveHeldItems(*groupImpl);
}

ITrackItemGroupRef TrackItemSelection::FindGroup(const ITrackItemRef& inItem) const
{
    return PersistentGroupContainer::FindGroup(inItem);
}

void TrackItemSelection::Clear()
{
    // The ties go before the items, so that none is left naming an item that is gone.
    ClearGroups();
    ClearLinks();
    RemoveAllItems();
}

TrackItemSelectionRef TrackItemSelection::CreateCopy() const
{
    const auto copy = ORX::NewInstance<TrackItemSelection>();
    copy->PersistentGroupContainer::CopyFrom(*this);
    copy->TrackItemGroup::CopyFrom(*this);
    return copy;
}

ITrackItemSelectionRef TrackItemSelection::DeepClone() const
{
    Items items = GetTrackItems();
    for (ITrackItemRef& item : items) item = item->Clone();
    const auto clones = ORX::NewInstance<TrackItemGroup>();
    clones->AddItems(items);

    // The copy starts out with the original items, and both bases then exchange them for the
    // clones. Links and groups so keep their shape but tie the clones.
    const TrackItemSelectionRef copy = CreateCopy();
    copy->PersistentGroupContainer::RemapItems(*clones);
    copy->TrackItemGroup::RemapItems(*clones);
    return copy;
}

// The items of a film do not fit into the processor's cache, so each leaves its links while it is at hand.
void TrackItemSelection::RemoveItemsIf(const TrackItemFilter& inFilter)
{
    // The filter is asked about an item more than once, here and again below for the item and its
    // links, so it must give the same answer each time.
    RemoveFromGroupsIf(inFilter);
    TrackItemGroup::RemoveItemsIf([&](const ITrackItemRef& item) {
        if (!inFilter(item)) return false;
        RemoveFromLinksOf(item, inFilter);
        return true;
    });
}

void TrackItemSelection::RemoveUnattachedItems()
{
    RemoveUnattached();
    TrackItemGroup::RemoveUnattachedItems();
}

void TrackItemSelection::Sort()
{
    TrackItemGroup::Sort();
    PersistentGroupContainer::Sort();
}

IActionRef TrackItemSelection::CreateRemoveUnattachedAction()
{
    return ComposeActions(
        {PersistentGroupContainer::CreateRemoveUnattachedAction(), TrackItemGroup::CreateRemoveUnattachedAction()});
}

IActionRef TrackItemSelection::CreateRemoveUnattachedItemsAction(bool inExecuteForward, bool inExecuteBackward)
{
    // With neither direction the action would have nothing to do.
    KEL_REQUIRE(inExecuteForward || inExecuteBackward);
    return CreateAction(SelectionRemoveUnattachedItemsAction{this, inExecuteForward, inExecuteBackward});
}

} // namespace BE
