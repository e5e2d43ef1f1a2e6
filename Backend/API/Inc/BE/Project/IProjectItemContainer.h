#pragma once
#include <vector>

#include "BE/Project/IProjectItem.h"

namespace BE {

// A list of items: a bin, the root bin or a selection.
struct IProjectItemContainer : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IProjectItemContainer, "8E0DE2F1-A2F2-4F6B-9C4B-81F4AFB10CA0")
    virtual void GetItems(std::vector<IProjectItemRef>& outItems) const = 0;
    // Those that lie in no listed bin: first the bins, then the others.
    virtual void GetTopLevelItems(std::vector<IProjectItemRef>& outItems) const = 0;
    virtual ORX::UInt64 GetItemCount() const = 0;
    virtual bool IsEmpty() const = 0;

    // At once, without undo.
    virtual void AddItem(const IProjectItemRef& inItem) = 0;
    virtual void RemoveItem(const IProjectItemRef& inItem) = 0;
};
using IProjectItemContainerRef = ORX::InterfaceRef<IProjectItemContainer>;

// Edits that bring items into a bin, at its end. They know nothing of media and sequences: what is new to a project
// goes through IProject::CreateAddProjectItemsAction.
//
// A query writes its reason only when it refuses; the action of a refused edit throws when it is executed. The plural
// forms take an IProjectItemContainer, as a rule a selection, and move its top-level items.
struct IProjectItemContainerActions : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IProjectItemContainerActions, "d7f04b19-63ac-4e85-a2d1-8c59e3b7f620")
    virtual bool QueryAddItem(const IProjectItemRef& inItem, ORX::UInt32& outWhyNot) = 0;
    virtual IActionRef CreateAddItemAction(const IProjectItemRef& inItem) = 0;
    virtual bool QueryAddItems(const ORX::ORXUnknownRef& inItems, ORX::UInt32& outWhyNot) = 0;
    virtual IActionRef CreateAddItemsAction(const ORX::ORXUnknownRef& inItems) = 0;

    virtual bool QueryMoveItem(const IProjectItemRef& inItem, ORX::UInt32& outWhyNot) = 0;
    virtual IActionRef CreateMoveItemAction(const IProjectItemRef& inItem) = 0;
    virtual bool QueryMoveItems(const ORX::ORXUnknownRef& inItems, ORX::UInt32& outWhyNot) = 0;
    virtual IActionRef CreateMoveItemsAction(const ORX::ORXUnknownRef& inItems) = 0;
};
using IProjectItemContainerActionsRef = ORX::InterfaceRef<IProjectItemContainerActions>;

} // namespace BE
