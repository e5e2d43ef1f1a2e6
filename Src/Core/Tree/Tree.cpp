#include "Core/Tree/Tree.h"

#include "BE/Core/TreeFactory.h"
#include "BE/Core/TreeItemFactory.h"
#include "Core/Serializer.h"
#include "Core/Tree/TreeActions.h"
#include "Core/Tree/TreeItemSelection.h"
#include "kelcore/Contract.h"

namespace BE {

namespace {

const Key kTreeKey = "Tree";

// The path starts at the bin that holds the item, so only bins on the way are entered.
ITreeItemRef FindItemAt(const ITreeItemRef& inItem, std::u16string_view inPath)
{
    const kelcore::UTF16String name = inItem->GetName();
    if (!inPath.starts_with(name)) return {};
    inPath.remove_prefix(name.size());

    const BinTreeItemRef bin(inItem);
    if (!bin) return inPath.empty() ? inItem : ITreeItemRef();
    if (!inPath.starts_with(u'\\')) return {};
    inPath.remove_prefix(1);
    if (inPath.empty()) return inItem;
    for (const ITreeItemRef& item : bin->GetItems())
        if (const ITreeItemRef found = FindItemAt(item, inPath)) return found;
    return {};
}

struct MoveItem {
    ITreeItemRef mItem;
    BinTreeItemRef mFromBin, mToBin;

    MoveItem(const ITreeItemRef& inItem, const BinTreeItemRef& inFromBin, const BinTreeItemRef& inToBin)
        : mItem(inItem), mFromBin(inFromBin), mToBin(inToBin)
    {
        KEL_REQUIRE(inFromBin != NULL);
        KEL_REQUIRE(inToBin != NULL);
        KEL_REQUIRE(inToBin != inFromBin);
    }
    void Commit(ITransaction& transaction) const
    {
        transaction.AddAction(TreeRemoveItemAction{mItem, mFromBin});
        transaction.AddAction(TreeAddItemAction{mItem, mToBin});
    }
};

struct MoveItems {
    std::vector<ITreeItemRef> mItems;
    BinTreeItemRef mToBin;

    MoveItems(const std::vector<ITreeItemRef>& inItems, const BinTreeItemRef& inToBin)
        : mItems(inItems), mToBin(inToBin)
    {
        KEL_REQUIRE(inToBin != NULL);
    }
    void Commit(ITransaction& transaction) const
    {
        for (const ITreeItemRef& item : mItems)
            transaction.AddAction(MoveItem{item, BinTreeItemRef(item->GetParent()), mToBin});
    }
};

struct RemoveSelectionItems {
    ITreeItemSelectionRef mSelection;

    void Commit(ITransaction& transaction) const
    {
        std::vector<ITreeItemRef> items;
        mSelection->GetItems(items);
        for (const ITreeItemRef& item : items) {
            transaction.AddAction(TreeRemoveItemAction{item, BinTreeItemRef(item->GetParent())});
            mSelection->RemoveItem(item);
        }
    }
};

void RemoveUnselected(const ITreeItemRef& inItem)
{
    if (inItem->IsSelected()) return;
    if (const BinTreeItemRef bin{inItem}) {
        for (const ITreeItemRef& item : bin->GetItems()) RemoveUnselected(item);
        if (bin->GetItemCount() > 0) return;
    }
    if (const BinTreeItemRef parent{inItem->GetParent()}) parent->RemoveItem(inItem);
}

} // namespace

Tree::Tree(const kelcore::UTF16String& inName)
    : NodeWithNoChildren("Tree"), mRootBin(TreeItemFactory::CreateBinTreeItem(inName, {}, true, false)),
      mSelection(ORX::NewInstance<TreeItemSelection>())
{}

ORX::Result Tree::Save(const kelcore::UTF16String& inFilePath)
{
    return Serializer::SaveToFile(ORX::ORXUnknownRef(ITreeRef(this)), kTreeKey, inFilePath, {});
}

ITreeItemRef Tree::FindItem(const kelcore::UTF16String& inPath) const { return FindItemAt(mRootBin, inPath); }

IActionRef Tree::CreateAddItemAction(const ITreeItemRef& inItem, const ITreeItemRef& inTarget)
{
    KEL_REQUIRE(inItem != NULL);
    KEL_REQUIRE(inTarget != NULL);
    return CreateAction(TreeAddItemAction{inItem, BinTreeItemRef(inTarget)});
}

IActionRef Tree::CreateMergeTreeAction(const ITreeRef& inSource, bool inPersistent, bool inLocked)
{
    KEL_REQUIRE(inSource != NULL);
    KEL_REQUIRE(inSource->GetRootBin()->GetTreePath() == GetRootBin()->GetTreePath());
    return CreateAction(TreeMergeTreeAction{inSource, this, inLocked, inPersistent});
}

TreeMoveObstacle Tree::CanMoveItems(const std::vector<ITreeItemRef>& inItems, const ITreeItemRef& inTarget,
                                    bool inAllowLocked) const
{
    KEL_REQUIRE(inTarget != NULL);
    if (inTarget->IsLocked()) return kTreeMoveObstacle_Locked;
    for (const ITreeItemRef& item : inItems) {
        if (item->GetParent() == inTarget || item == inTarget) return kTreeMoveObstacle_AlreadyThere;
        if (item->Contains(inTarget)) return kTreeMoveObstacle_TargetBelowItem;
        if (item->IsLocked() && !inAllowLocked) return kTreeMoveObstacle_Locked;
        if (item->GetType() != kTreeItemType_Bin && inTarget == mRootBin) return kTreeMoveObstacle_DataInRootBin;
    }
    return kTreeMoveObstacle_None;
}

IActionRef Tree::CreateMoveItemsAction(const std::vector<ITreeItemRef>& inItems, const ITreeItemRef& inTarget)
{
    KEL_REQUIRE(inTarget != NULL);
    return CreateAction(MoveItems{inItems, BinTreeItemRef(inTarget)});
}

IActionRef Tree::CreateRemoveSelectedItemsAction()
{
    KEL_REQUIRE_AS(mSelection != NULL, "inSelection != NULL");
    return CreateAction(RemoveSelectionItems{mSelection});
}

void Tree::RemoveUnselectedItems() { RemoveUnselected(mRootBin); }

void Tree::Serialize(Archive& ar)
{
    Node::SerializePart(ar);
    ar.Ref("RootBin", mRootBin);
    ar.AfterRead([this] {
        SetRoot(this);
        mSelection = ORX::NewInstance<TreeItemSelection>();
    });
}

ITreeRef TreeFactory::CreateTree(const kelcore::UTF16String& inName) { return ORX::NewInstance<Tree>(inName); }

ORX::Result TreeFactory::LoadTree(const kelcore::UTF16String& inFilePath, ITreeRef& outTree)
{
    return Serializer::LoadFromFile(inFilePath, kTreeKey, {}, outTree);
}

} // namespace BE
