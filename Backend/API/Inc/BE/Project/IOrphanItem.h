#pragma once
#include <vector>

#include "BE/Export.h"
#include "BE/Project/IProjectItem.h"

namespace BE {

// A home for items that belong to no project: their edits can be undone here, and their messages go out. It is no
// item itself, so they have no parent. It also answers IExecutor.
struct IOrphanItem : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IOrphanItem, "DFEC25EF-B33B-4712-A137-C8AF78F1C6C5")
    virtual void AddItem(const IProjectItemRef& inItem) = 0; // at once, without undo
    virtual void RemoveItem(const IProjectItemRef& inItem) = 0;
    virtual void GetItems(std::vector<IProjectItemRef>& outItems) const = 0;
};
using IOrphanItemRef = ORX::InterfaceRef<IOrphanItem>;

namespace OrphanItemFactory {
BE_EXPORT IOrphanItemRef CreateOrphanItem();
}

} // namespace BE
