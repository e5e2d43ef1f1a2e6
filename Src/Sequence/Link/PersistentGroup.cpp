/*
 * Treats a persistent group as two parts, its own items (TrackItemGroup) and its links
 * (LinkContainer), and runs cloning, sorting, cleaning, remapping and saving on both.
 */
#include "Sequence/PersistentGroup.h"

#include "Core/CompoundAction.h"

namespace BE {

PersistentGroupRef PersistentGroup::Clone(const PersistentGroup& inSource)
{
    const PersistentGroupRef group = Create();
    group->CopyFrom(inSource);
    group->CopyLinksFrom(inSource);
    return group;
}

void PersistentGroup::Sort()
{
    TrackItemGroup::Sort();
    SortLinks();
}

void PersistentGroup::RemoveUnattached()
{
    // Links are cleaned before the group's own items, and CreateRemoveUnattachedAction lists its
    // two actions in the same order.
    RemoveUnattachedLinks();
    RemoveUnattachedItems();
}

void PersistentGroup::RemapItems(const TrackItemGroup& inCounterparts)
{
    TrackItemGroup::RemapItems(inCounterparts);
    LinkContainer::RemapItems(inCounterparts);
}

IActionRef PersistentGroup::CreateRemoveUnattachedAction()
{
    return ComposeActions({CreateRemoveUnattachedLinksAction(), TrackItemGroup::CreateRemoveUnattachedAction()});
}

void PersistentGroup::Serialize(Archive& ar)
{
    TrackItemGroup::SerializePart(ar);
    LinkContainer::SerializePart(ar);
}

} // namespace BE
