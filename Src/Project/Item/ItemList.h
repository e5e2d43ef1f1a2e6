#pragma once
#include <functional>
#include <unordered_set>

#include "BE/Project/IProjectItemContainer.h"

namespace BE {

using ProjectItems = std::vector<IProjectItemRef>;
using ProjectItemSet = std::unordered_set<const IProjectItem*>;

// Items in a row, for bins and selections.
class ItemList : public IProjectItemContainer {
    ORX_PART(ItemList, IProjectItemContainer)
public:
    void GetItems(ProjectItems& outItems) const override { outItems = mItems; }
    void GetTopLevelItems(ProjectItems& outItems) const override;
    ORX::UInt64 GetItemCount() const override { return mItems.size(); }
    bool IsEmpty() const override { return mItems.empty(); }

protected:
    void CloneItemsInto(IProjectItemContainer& ioTarget) const; // each once: a bin brings its own

    ProjectItems mItems;
};

// Of a bin or a selection. The second names each item once.
ProjectItems GetItemsOf(const ORX::ORXUnknownRef& inContainer);
ProjectItems GetTopLevelItemsOf(const ORX::ORXUnknownRef& inContainer);

// Visits the items and all below them, each bin before its contents. It passes over those to skip, and their contents.
void ForEachItemBelow(const ProjectItems& inItems, const std::function<void(const IProjectItemRef&)>& inVisit,
                      const ProjectItemSet& inSkipped = {});

} // namespace BE
