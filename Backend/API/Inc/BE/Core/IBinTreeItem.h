#pragma once
#include <vector>

#include "BE/Core/ITreeItem.h"

namespace BE {

// The further side of a tree item that holds others.
struct IBinTreeItem : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IBinTreeItem, "84557725-715c-4651-92e2-0523aacd41a6")
    virtual void GetItems(std::vector<ITreeItemRef>& outItems) const = 0;

    // Orders the items: bins come last, and each kind is in the order of its names, whatever their case. From then on
    // new items go to their place. Switching it off changes no order.
    virtual void SetSorted(bool inIsSorted) = 0;

    virtual ORX::UInt64 GetItemCount() const = 0;
    virtual bool IsExpanded() const = 0; // kept for the host's view
    virtual void SetExpanded(bool inIsExpanded) = 0;
};
using IBinTreeItemRef = ORX::InterfaceRef<IBinTreeItem>;

struct exCantAddItemAlreadyInContainer : ORX::Exception {
    exCantAddItemAlreadyInContainer() noexcept : Exception("BE: This container already holds the item.") {}
};
struct exCantAddItemToItemItContains : ORX::Exception {
    exCantAddItemToItemItContains() noexcept
        : Exception("BE: Adding this item to this container would create a circular item tree.")
    {}
};
struct exCantDeleteItemNotInContainer : ORX::Exception {
    exCantDeleteItemNotInContainer() noexcept : Exception("BE: An item must be in a container to be deleted.") {}
};

} // namespace BE
