#pragma once
#include "BE/Core/ITreeItem.h"
#include "Core/ClassIDs.h"
#include "Core/Node.h"
#include "Core/Stored.h"

namespace BE {

// What bins and other tree items have in common.
class TreeItemBase : public ITreeItem, public NodeWithNoChildren {
    ORX_PART(TreeItemBase, ITreeItem, NodeWithNoChildren, TreeItemBase)
    ORX_INTERFACE_ID(TreeItemBase, "3e2fbff2-a53d-4622-8b0d-e0dc838d84ad")
    TreeItemBase() : NodeWithNoChildren("TreeItem") {}
    void Init(const ISerializeableRef& inData, const kelcore::UTF16String& inName, bool inPersistent, bool inLocked);

    ISerializeableRef GetData() const override { return mData; }
    kelcore::UTF16String GetName() const override { return mName; }
    kelcore::UTF16String GetTreePath() const override;
    ITreeItemRef GetParent() const override { return mParent; }
    bool IsSelected() const override { return mSelectionCount > 0; }
    bool IsLocked() const override { return mIsLocked; }
    bool IsPersistent() const override { return mIsPersistent; }
    IActionRef CreateSetNameAction(const kelcore::UTF16String& inName) override;

    // The bin is not counted: it holds the item, and lets go of it before it dies.
    void SetParent(ITreeItem* inParent);
    void LeaveParent(const ITreeItem* inParent); // stays where it is in another one

    void SetName(const kelcore::UTF16String& inName);
    const kelcore::UTF16String& GetFoldedName() const { return mFoldedName; }
    void SetLocked(bool inIsLocked) { mIsLocked = inIsLocked; }
    void SetPersistent(bool inIsPersistent) { mIsPersistent = inIsPersistent; }
    void IncrementSelectionCount() { ++mSelectionCount; }
    void DecrementSelectionCount() { --mSelectionCount; }

    void SerializePart(Archive& outer) override;

protected:
    void CopyFrom(const TreeItemBase& inOther); // all but its ID and its place

private:
    ISerializeableRef mData;
    kelcore::UTF16String mName;
    kelcore::UTF16String mFoldedName; // a sorted bin compares it with that of each new item
    ITreeItem* mParent = nullptr;
    ORX::SInt32 mSelectionCount = 0;
    bool mIsLocked = false;
    bool mIsPersistent = true;
};
using TreeItemBaseRef = ORX::InterfaceRef<TreeItemBase>;

// An item that stands for an object of the host.
class TreeItem final : public TreeItemBase, public Stored<TreeItem> {
    ORX_OBJECT(TreeItem, TreeItemBase, StoredObject, TreeItem)
    ORX_INTERFACE_ID(TreeItem, "8a5786e9-b0e5-4f8c-8bc7-70fcf7a88ed8")
    static constexpr StoredClass kClass{kTreeItemClassID, "TreeItem", 3, 3};

    TreeItemType GetType() const override { return kTreeItemType_Data; }
    bool Contains(const ITreeItemRef& inItem) const override { return inItem.Get() == this; }
    ITreeItemRef Clone() const override;
    void Serialize(Archive& ar) override { SerializePart(ar); }
};

} // namespace BE
