#pragma once
#include "BE/Core/ITree.h"

namespace BE {

// Why items can't be moved.
enum TreeMoveObstacle : ORX::UInt32 {
    kTreeMoveObstacle_None = 0,
    kTreeMoveObstacle_AlreadyThere = 1, // or an item is the target itself
    kTreeMoveObstacle_TargetBelowItem = 2,
    kTreeMoveObstacle_Locked = 3,
    kTreeMoveObstacle_DataInRootBin = 4, // the root bin takes nothing but bins
};

// Edits a tree. The actions change nothing until an executor runs them.
struct ITreeEditor : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ITreeEditor, "45e87bde-da76-443f-b31d-19069c93e87a")

    // For an item that is in no bin yet.
    virtual IActionRef CreateAddItemAction(const ITreeItemRef& inItem, const ITreeItemRef& inTarget) = 0;

    // Adds copies of what the source holds. Bins that both trees have become one; another item whose name is taken
    // gets a new one. The root bins must have the same name.
    //
    //     | Root\  A\ a b |  +  | Root\  A\ b c  B\ d |   ->   | Root\  A\ a b b_1 c  B\ d |
    virtual IActionRef CreateMergeTreeAction(const ITreeRef& inSource, bool inPersistent, bool inLocked) = 0;

    // The first obstacle. With inAllowLocked only the target must not be locked.
    virtual TreeMoveObstacle CanMoveItems(const std::vector<ITreeItemRef>& inItems, const ITreeItemRef& inTarget,
                                          bool inAllowLocked) const = 0;
    virtual IActionRef CreateMoveItemsAction(const std::vector<ITreeItemRef>& inItems,
                                             const ITreeItemRef& inTarget) = 0;

    // The items leave the selection as well, for good.
    virtual IActionRef CreateRemoveSelectedItemsAction() = 0;

    // Leaves the selected items, what lies below them, and the bins on the way to them. Done at once, and not undoable.
    virtual void RemoveUnselectedItems() = 0;
};
using ITreeEditorRef = ORX::InterfaceRef<ITreeEditor>;

} // namespace BE
