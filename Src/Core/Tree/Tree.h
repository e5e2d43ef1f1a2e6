#pragma once
#include "BE/Core/ITreeEditor.h"
#include "Core/ClassIDs.h"
#include "Core/Node.h"
#include "Core/Stored.h"

namespace BE {

class Tree final : public ITree, public ITreeEditor, public NodeWithNoChildren, public Stored<Tree> {
    ORX_OBJECT(Tree, ITree, ITreeEditor, NodeWithNoChildren, StoredObject, Tree)
    ORX_INTERFACE_ID(Tree, "d6d48ec6-8bf2-45f5-b8ef-93ebea402edc")
    static constexpr StoredClass kClass{kTreeClassID, "Tree", 1, 1};

    Tree() : NodeWithNoChildren("Tree") {} // to be read from a file
    explicit Tree(const kelcore::UTF16String& inName);

    ORX::Result Save(const kelcore::UTF16String& inFilePath) override;
    ITreeItemRef GetRootBin() const override { return mRootBin; }
    ITreeItemSelectionRef GetSelection() const override { return mSelection; }
    ITreeItemRef FindItem(const kelcore::UTF16String& inPath) const override;

    IActionRef CreateAddItemAction(const ITreeItemRef& inItem, const ITreeItemRef& inTarget) override;
    IActionRef CreateMergeTreeAction(const ITreeRef& inSource, bool inPersistent, bool inLocked) override;
    TreeMoveObstacle CanMoveItems(const std::vector<ITreeItemRef>& inItems, const ITreeItemRef& inTarget,
                                  bool inAllowLocked) const override;
    IActionRef CreateMoveItemsAction(const std::vector<ITreeItemRef>& inItems, const ITreeItemRef& inTarget) override;
    IActionRef CreateRemoveSelectedItemsAction() override;
    void RemoveUnselectedItems() override;

    void Serialize(Archive& ar) override;

private:
    ITreeItemRef mRootBin;
    ITreeItemSelectionRef mSelection;
};

} // namespace BE
