#pragma once
#include <vector>

#include "BE/Core/ITreeItem.h"

namespace BE {

// Items that the host marks, in the order in which they were added. Changes take effect at once and are not undoable.
struct ITreeItemSelection : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ITreeItemSelection, "72ab685a-f0a1-4236-a26d-e63f198e945d")
    virtual void GetItems(std::vector<ITreeItemRef>& outItems) const = 0;
    virtual ORX::UInt64 GetItemCount() const = 0;
    virtual void AddItem(const ITreeItemRef& inItem) = 0;    // throws exCantAddItemAlreadyInContainer
    virtual void RemoveItem(const ITreeItemRef& inItem) = 0; // throws exCantDeleteItemNotInContainer
    virtual bool Contains(const ITreeItemRef& inItem) const = 0;

    // Items are told only by RemoveItem and Clear: those of a selection that is just dropped stay selected.
    virtual void Clear() = 0;
    virtual ORX::ORXUnknownRef GetSelfReference() = 0;
};
using ITreeItemSelectionRef = ORX::InterfaceRef<ITreeItemSelection>;

} // namespace BE
