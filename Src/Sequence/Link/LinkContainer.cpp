/*
 * Keeps a list of links, mLinks, and finds, merges, shrinks and saves them. Lookups go through
 * FindHolder, which also accepts an item that stands for one held here. A link has at least two
 * items when it is added, and the methods that take items out call DissolveIfTooSmall afterwards.
 * Edits can also be wrapped in actions, which receive this container and the link.
 */
#include "Sequence/LinkContainer.h"

#include "Sequence/Action/GroupActions.h"
#include "Sequence/ClipTrackItem.h"

namespace BE {

namespace {

void CheckLink(const ITrackItemGroupRef& inLink)
{
    KEL_REQUIRE(inLink != NULL);
    KEL_REQUIRE(inLink->GetItemCount() >= 2);
}

} // namespace

// Both groups must have an item, since GetFirstTrackItem requires one.
bool LinkContainer::CompareByFirstItem(const TrackItemGroupRef& a, const TrackItemGroupRef& b)
{
    return TrackItemCompare()(a->GetFirstTrackItem(), b->GetFirstTrackItem());
}

ItemHolder* LinkContainer::FindHolder(const HolderList& inList, const ITrackItemRef& inItem) const
{
    if (inList.GetCount() == 0) return nullptr;
    if (ItemHolder* const holder = inList.FindHolderOf(inItem)) return holder;
    const TrackItemRef trackItemImpl(inItem);
    KEL_REQUIRE(trackItemImpl != NULL);
    KEL_REQUIRE(ClipTrackItemRef(inItem) != NULL);
    // The item itself is in no holder, so its original is tried. If that is the same object, a
    // second search could find nothing new.
    const ITrackItemRef original = FindOriginal(inItem);
    return original.Get() == inItem.Get() ? nullptr : inList.FindHolderOf(original);
}

LinkRef LinkContainer::FindLink(const ITrackItemRef& inItem) const
{
    return static_cast<Link*>(FindHolder(mLinks, inItem));
}

void LinkContainer::AddLink(const LinkRef& inLink)
{
    KEL_REQUIRE(inLink != NULL);
    KEL_REQUIRE(inLink->GetTrackItems().size() >= 2);
    mLinks.Add(*inLink);
}

void LinkContainer::RemoveLink(const LinkRef& inLink)
{
    KEL_REQUIRE(inLink != NULL);
    // A link that is not in the list itself may stand for a held one, which is then found by its
    // first item.
    ItemHolder* const held = mLinks.Contains(*inLink) ? inLink.Get() : mLinks.FindByFirstItem(*inLink);
    KEL_REQUIRE_AS(held, "Trying to remove a non-existing link from a persistent group");
    mLinks.Remove(*held);
}

void LinkContainer::MergeLink(const TrackItemGroupRef& inLink)
{
    CheckLink(inLink);
    // The first item alone decides which held link takes the others in.
    const LinkRef held = FindLink(inLink->GetFirstTrackItem());
    const LinkRef link = held ? held : Link::Create();
    link->AddMissingItems(*inLink);
    // A new link is added after it has been filled, because AddLink asks for two items.
    if (!held) AddLink(link);
}

void LinkContainer::RemoveFromLinks(const ITrackItemRef& inItem)
{
    // The item may be in several links. Each pass takes it out of one, which is what ends the
    // loop.
    while (const LinkRef link = static_cast<Link*>(mLinks.FindHolderOf(inItem))) {
        link->RemoveItem(inItem);
        mLinks.DissolveIfTooSmall(*link);
    }
}

void LinkContainer::RemoveFromLinksIf(const TrackItemFilter& inFilter)
{
    for (const LinkRef& link : mLinks.GetAll<Link>()) {
        link->RemoveItemsIf(inFilter);
        mLinks.DissolveIfTooSmall(*link);
    }
}

void LinkContainer::RemoveFromLinksOf(const ITrackItemRef& inItem, const TrackItemFilter& inFilter)
{
    while (ItemHolder* const link = mLinks.FindHolderOf(inItem)) {
        // The item goes whatever the filter says; otherwise the next search would find the same
        // link again.
        link->RemoveItemsIf([&](const ITrackItemRef& item) { return item.Get() == inItem.Get() || inFilter(item); });
        mLinks.DissolveIfTooSmall(*link);
    }
}

void LinkContainer::RemoveUnattachedLinks()
{
    for (const LinkRef& link : mLinks.GetUnchecked<Link>()) {
        link->RemoveUnattachedItems();
        mLinks.SetChecked(*link);
        mLinks.DissolveIfTooSmall(*link);
    }
}

void LinkContainer::CopyLinksFrom(const LinkContainer& inSource)
{
    // The copies refer to the same items as the source links until RemapItems exchanges them.
    for (const LinkRef& link : inSource.GetLinks()) mLinks.Add(*Link::CreateCopy(*link));
}

void LinkContainer::RemapItems(const TrackItemGroup& inCounterparts)
{
    for (const LinkRef& link : mLinks.GetAll<Link>()) link->RemapItems(inCounterparts);
}

IActionRef LinkContainer::CreateAddLinkAction(const LinkRef& inLink)
{
    CheckLink(inLink);
    return CreateAction(GroupAddLinkAction{this, inLink});
}

IActionRef LinkContainer::CreateRemoveLinkAction(const LinkRef& inLink)
{
    CheckLink(inLink);
    return CreateAction(GroupRemoveLinkAction{this, inLink});
}

IActionRef LinkContainer::CreateRemoveUnattachedLinksAction()
{
    return CreateAction(GroupRemoveUnattachedLinksAction{this});
}

void LinkContainer::SerializePart(Archive& outer)
{
    Archive ar = outer.Part("LinkContainer", 1);
    std::vector<LinkRef> links = GetLinks();
    // Links that are read wait in mLinksRead and enter mLinks in the AfterRead callback. Emptying
    // mLinksRead there keeps a link from being added twice.
    ar.Items("Links", "Link", ar.IsWriting() ? links : mLinksRead);
    ar.AfterRead([this] {
        for (const LinkRef& link : std::exchange(mLinksRead, {})) mLinks.AddRead(link.Get());
    });
}

} // namespace BE
