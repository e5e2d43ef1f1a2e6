#include "Core/Tree/TreeItemSelection.h"

#include <algorithm>

#include "BE/Core/IBinTreeItem.h"
#include "Core/Tree/TreeItem.h"
#include "kelcore/Contract.h"

namespace BE {

void TreeItemSelection::AddItem(const ITreeItemRef& inItem)
{
    if (Contains(inItem)) throw exCantAddItemAlreadyInContainer();
    TreeItemBaseRef(inItem)->IncrementSelectionCount();
    mItems.push_back(inItem);
}

void TreeItemSelection::RemoveItem(const ITreeItemRef& inItem)
{
    KEL_REQUIRE(inItem != NULL);
    const auto entry = std::ranges::find(mItems, inItem);
    if (entry == mItems.end()) throw exCantDeleteItemNotInContainer();
    TreeItemBaseRef(inItem)->DecrementSelectionCount();
    mItems.erase(entry);
}

bool TreeItemSelection::Contains(const ITreeItemRef& inItem) const
{
    KEL_REQUIRE(inItem != NULL);
    return std::ranges::find(mItems, inItem) != mItems.end();
}

void TreeItemSelection::Clear()
{
    for (const ITreeItemRef& item : std::exchange(mItems, {})) TreeItemBaseRef(item)->DecrementSelectionCount();
}

} // namespace BE
