#include "Core/Tree/TreeItem.h"

#include "kelcore/Contract.h"
#include "kelcore/Text.h"

namespace BE {

void TreeItemBase::Init(const ISerializeableRef& inData, const kelcore::UTF16String& inName, bool inPersistent,
                        bool inLocked)
{
    mData = inData;
    SetName(inName);
    mIsPersistent = inPersistent;
    mIsLocked = inLocked;
}

kelcore::UTF16String TreeItemBase::GetTreePath() const { return mParent ? mParent->GetTreePath() + mName : mName; }

void TreeItemBase::SetParent(ITreeItem* inParent)
{
    KEL_REQUIRE(inParent == NULL || inParent->GetType() == kTreeItemType_Bin);
    mParent = inParent;
}

void TreeItemBase::LeaveParent(const ITreeItem* inParent)
{
    if (mParent == inParent) mParent = nullptr;
}

void TreeItemBase::SetName(const kelcore::UTF16String& inName)
{
    mName = inName;
    mFoldedName = kelcore::utility::FoldCase(inName);
}

using SetTreeItemNameAction = SetAction<&TreeItemBase::GetName, &TreeItemBase::SetName>;
IActionRef TreeItemBase::CreateSetNameAction(const kelcore::UTF16String& inName)
{
    return CreateAction(SetTreeItemNameAction{this, inName});
}

void TreeItemBase::CopyFrom(const TreeItemBase& inOther)
{
    CopyPersistentProperties(inOther);
    Init(inOther.mData, inOther.mName, inOther.mIsPersistent, inOther.mIsLocked);
    mSelectionCount = inOther.mSelectionCount;
}

void TreeItemBase::SerializePart(Archive& outer)
{
    Archive ar = outer.Part("TreeItemBase", 4, 1);
    Node::SerializePart(ar);
    ar.Ref("Data", mData);
    ar.Value("Locked", mIsLocked);
    if (ar.Version() >= 3) ar.Value("Name", mName);
    if (ar.IsWriting()) return;
    SetName(mName);
    mIsPersistent = true; // others are not stored
}

ITreeItemRef TreeItem::Clone() const
{
    const auto clone = ORX::NewInstance<TreeItem>();
    clone->CopyFrom(*this);
    return clone;
}

} // namespace BE
