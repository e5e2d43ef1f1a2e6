/*
 * Answers questions about rows of items in which a bin and things from inside it may stand side by
 * side. GetTopLevelItems drops what lies under another listed bin, and cloning builds on that,
 * because a bin's copy brings its contents along. The free functions do the same work from outside
 * and walk down through bins.
 */
#include "Project/Item/ItemList.h"

namespace BE {

void ItemList::GetTopLevelItems(ProjectItems& outItems) const
{
    ProjectItemSet bins;
    for (const IProjectItemRef& item : mItems)
        if (IProjectItemContainerRef(item)) bins.insert(item.Get());
    const auto isUnderBin = [&](IProjectItemRef item) {
        // Tests the ancestors and not the item itself, or a bin would count as lying under itself.
        // Without bins in the list the walk is spared.
        while (!bins.empty() && (item = item->GetParent()))
            if (bins.contains(item.Get())) return true;
        return false;
    };

    ProjectItems topLevel;
    // Bins come first, then the rest, both in list order: a, B, c with B an unrelated bin gives B,
    // a, c.
    for (const bool wantsBins : {true, false})
        for (const IProjectItemRef& item : mItems)
            if (bins.contains(item.Get()) == wantsBins && !isUnderBin(item)) topLevel.push_back(item);
    outItems = std::move(topLevel);
}

void ItemList::CloneItemsInto(IProjectItemContainer& ioTarget) const
{
    ProjectItems topLevel;
    GetTopLevelItems(topLevel);
    ProjectItemSet left(topLevel.size());
    for (const IProjectItemRef& item : topLevel) left.insert(item.Get());
    // Runs over mItems, not topLevel, so the copies keep the list's order. Erasing at the first
    // meeting keeps an item listed twice from being cloned twice.
    for (const IProjectItemRef& item : mItems)
        if (left.erase(item.Get())) ioTarget.AddItem(item->Clone());
}

ProjectItems GetItemsOf(const ORX::ORXUnknownRef& inContainer)
{
    ProjectItems items;
    IProjectItemContainerRef(inContainer)->GetItems(items);
    return items;
}

ProjectItems GetTopLevelItemsOf(const ORX::ORXUnknownRef& inContainer)
{
    ProjectItems items;
    IProjectItemContainerRef(inContainer)->GetTopLevelItems(items);
    ProjectItemSet seen(items.size());
    // insert reports false for an item already seen, so the first of several stays.
    std::erase_if(items, [&](const IProjectItemRef& item) { return !seen.insert(item.Get()).second; });
    return items;
}

void ForEachItemBelow(const ProjectItems& inItems, const std::function<void(const IProjectItemRef&)>& inVisit,
                      const ProjectItemSet& inSkipped)
{
    for (const IProjectItemRef& item : inItems) {
        if (inSkipped.contains(item.Get())) continue;
        inVisit(item);
        if (const IProjectItemContainerRef bin{item}) ForEachItemBelow(GetItemsOf(bin), inVisit, inSkipped);
    }
}

} // namespace BE
