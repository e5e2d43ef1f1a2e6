#pragma once
#include "BE/Core/IBinTreeItem.h"
#include "Core/Tree/TreeItem.h"

namespace BE {

// Bins hold each other from the top down. No bin is ever part of itself, so that every walk through a tree ends.
class BinTreeItem final : public IBinTreeItem, public TreeItemBase, public Stored<BinTreeItem> {
    ORX_OBJECT(BinTreeItem, IBinTreeItem, TreeItemBase, StoredObject, BinTreeItem)
    ORX_INTERFACE_ID(BinTreeItem, "ff242b61-0a24-4217-86a0-cf8f1471560f")
    static constexpr StoredClass kClass{kBinTreeItemClassID, "BinTreeItem", 4, 4};
    ~BinTreeItem() override;

    TreeItemType GetType() const override { return kTreeItemType_Bin; }
    kelcore::UTF16String GetTreePath() const override;
    bool Contains(const ITreeItemRef& inItem) const override;
    ITreeItemRef Clone() const override;

    void GetItems(std::vector<ITreeItemRef>& outItems) const override { outItems = GetItems(); }
    std::vector<ITreeItemRef> GetItems() const { return {mItems.begin(), mItems.end()}; }
    void SetSorted(bool inIsSorted) override;
    ORX::UInt64 GetItemCount() const override { return mItems.size(); }
    bool IsExpanded() const override { return mIsExpanded; }
    void SetExpanded(bool inIsExpanded) override { mIsExpanded = inIsExpanded; }

    // At the end, or where the order of a sorted bin wants it. The item must not be here or below already.
    void AddItem(const ITreeItemRef& inItem);
    void InsertItem(const ITreeItemRef& inItem, std::size_t inPosition); // whatever the order
    std::size_t RemoveItem(const ITreeItemRef& inItem);                  // answers the position that it had
    std::size_t GetSortCount() const { return mSortCount; }              // positions from before a sort mean nothing

    void SetLockedRecursive(bool inIsLocked);
    void SetPersistentRecursive(bool inIsPersistent);

    void Serialize(Archive& ar) override;

private:
    template <class Function> void ForEachInSubtree(const Function& inFunction);
    std::size_t FindSortedPosition(const TreeItemBase& inItem) const;
    void Append(const TreeItemBaseRef& inItem);
    void AdoptReadItems();

    std::vector<TreeItemBaseRef> mItems;
    bool mIsExpanded = false;
    bool mIsSorted = false;
    std::size_t mSortCount = 0;
};
using BinTreeItemRef = ORX::InterfaceRef<BinTreeItem>;

} // namespace BE
