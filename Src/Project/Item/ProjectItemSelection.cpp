/*
 * Keeps the selected items in order in mItems, with their pointers in mListed for quick lookup.
 * Append and Remove change both together, and other changes must do likewise. Select refuses an
 * item that is already there, while AddItems and sorting take duplicates.
 */
#include "Project/Item/ProjectItemSelection.h"

#include <algorithm>
#include <list>

namespace BE {

void SelectedItems::Append(const IProjectItemRef& inItem)
{
    mItems.push_back(inItem);
    mListed.insert(inItem.Get());
}

void SelectedItems::Remove(const IProjectItemRef& inItem)
{
    // extract takes out a single entry, where erase by key would take all equal ones. When it
    // finds one, mItems has the item too, and the first occurrence goes.
    if (mListed.extract(inItem.Get())) mItems.erase(std::ranges::find(mItems, inItem.Get(), &IProjectItemRef::Get));
}

void ProjectItemSelection::Select(const IProjectItemRef& inItem)
{
    if (Holds(inItem)) throw exItemAlreadyInSelection();
    Append(inItem);
}

void ProjectItemSelection::AddItems(const ProjectItems& inItems)
{
    for (const IProjectItemRef& item : inItems) Append(item);
}

IProjectItemSelectionRef ProjectItemSelection::CreateSortedSelection(const Comparator& inComparator, bool inDescending,
                                                                     const ExpandPredicate& inExpand) const
{
    const auto sorted = ORX::NewInstance<ProjectItemSelection>();
    sorted->AppendSorted(mItems, inComparator, inDescending, inExpand);
    return sorted;
}

// The comparator is the host's and may contradict itself. The sorts of arrays then run out of bounds; merging does not.
void ProjectItemSelection::AppendSorted(const ProjectItems& inItems, const Comparator& inComparator, bool inDescending,
                                        const ExpandPredicate& inExpand)
{
    std::list<IProjectItemRef> items(inItems.begin(), inItems.end());
    // Descending order swaps the arguments instead of reversing the result, so items that compare
    // equal keep their order both ways.
    items.sort([&](const auto& a, const auto& b) { return inDescending ? inComparator(b, a) : inComparator(a, b); });
    for (const IProjectItemRef& item : items) {
        Append(item);
        // Contents follow their bin at once, before its next sibling: A holding 2 and 1, then B,
        // gives A, 1, 2, B.
        if (IProjectItemContainerRef(item) && inExpand(item))
            AppendSorted(GetItemsOf(item), inComparator, inDescending, inExpand);
    }
}

IProjectItemSelectionRef ProjectItemSelection::Clone() const
{
    const auto copy = ORX::NewInstance<ProjectItemSelection>();
    // Goes in through the container's AddItem, which does not refuse duplicates.
    CloneItemsInto(*copy);
    return copy;
}

} // namespace BE
