#include "Core/Tree/BinTreeItem.h"

#include <algorithm>

#include "BE/Core/SerializationErrors.h"
#include "kelcore/Contract.h"

namespace BE {

namespace {

// Data items come before bins, and names go by their letters, whatever their case.
std::pair<bool, std::u16string_view> GetSortKey(const TreeItemBase& inItem)
{
    return {inItem.GetType() == kTreeItemType_Bin, inItem.GetFoldedName()};
}

} // namespace

// Somebody else may hold on to an item for longer. There are empty entries when a damaged file could not be read to its
// end.
BinTreeItem::~BinTreeItem()
{
    for (const TreeItemBaseRef& item : mItems)
        if (item) item->LeaveParent(this);
}

kelcore::UTF16String BinTreeItem::GetTreePath() const { return TreeItemBase::GetTreePath() + u'\\'; }

bool BinTreeItem::Contains(const ITreeItemRef& inItem) const
{
    return std::ranges::any_of(
        mItems, [&](const TreeItemBaseRef& item) { return item.Get() == inItem.Get() || item->Contains(inItem); });
}

ITreeItemRef BinTreeItem::Clone() const
{
    const auto clone = ORX::NewInstance<BinTreeItem>();
    clone->CopyFrom(*this);
    clone->mIsExpanded = mIsExpanded;
    for (const TreeItemBaseRef& item : mItems) clone->Append(TreeItemBaseRef(item->Clone()));
    clone->SetSorted(mIsSorted);
    return clone;
}

void BinTreeItem::SetSorted(bool inIsSorted)
{
    mIsSorted = inIsSorted;
    if (!mIsSorted) return;
    std::ranges::stable_sort(mItems, {}, [](const TreeItemBaseRef& item) { return GetSortKey(*item); });
    ++mSortCount;
}

void BinTreeItem::AddItem(const ITreeItemRef& inItem)
{
    KEL_REQUIRE(inItem != NULL);
    InsertItem(inItem, mIsSorted ? FindSortedPosition(*TreeItemBaseRef(inItem)) : mItems.size());
}

// Looks at every item: a sorted bin does not follow the new names of its items, nor the order of its file.
std::size_t BinTreeItem::FindSortedPosition(const TreeItemBase& inItem) const
{
    const auto key = GetSortKey(inItem);
    return std::ranges::find_if(mItems, [&](const TreeItemBaseRef& item) { return GetSortKey(*item) > key; }) -
           mItems.begin();
}

void BinTreeItem::InsertItem(const ITreeItemRef& inItem, std::size_t inPosition)
{
    if (Contains(inItem)) throw exCantAddItemAlreadyInContainer();
    if (inItem.Get() == this || inItem->Contains(this)) throw exCantAddItemToItemItContains();
    TreeItemBase& item = *TreeItemBaseRef(inItem);
    mItems.insert(mItems.begin() + std::min(inPosition, mItems.size()), &item);
    item.SetParent(this);
}

std::size_t BinTreeItem::RemoveItem(const ITreeItemRef& inItem)
{
    KEL_REQUIRE(inItem != NULL);
    const auto entry =
        std::ranges::find_if(mItems, [&](const TreeItemBaseRef& item) { return item.Get() == inItem.Get(); });
    if (entry == mItems.end()) throw exCantDeleteItemNotInContainer();
    (*entry)->LeaveParent(this);
    return mItems.erase(entry) - mItems.begin();
}

template <class Function>
void BinTreeItem::ForEachInSubtree(const Function& inFunction)
{
    inFunction(*this);
    for (const TreeItemBaseRef& item : mItems) {
        if (const BinTreeItemRef bin{item})
            bin->ForEachInSubtree(inFunction);
        else
            inFunction(*item);
    }
}

void BinTreeItem::SetLockedRecursive(bool inIsLocked)
{
    ForEachInSubtree([=](TreeItemBase& item) { item.SetLocked(inIsLocked); });
}

void BinTreeItem::SetPersistentRecursive(bool inIsPersistent)
{
    ForEachInSubtree([=](TreeItemBase& item) { item.SetPersistent(inIsPersistent); });
}

void BinTreeItem::Serialize(Archive& ar)
{
    SerializePart(ar);
    if (ar.IsReading()) {
        ar.Items("Items", "Item", mItems);
    } else {
        std::vector<TreeItemBaseRef> items;
        std::ranges::copy_if(mItems, std::back_inserter(items),
                             [](const TreeItemBaseRef& item) { return item->IsPersistent(); });
        ar.Items("Items", "Item", items);
    }
    ar.Value("Expanded", mIsExpanded);
    ar.Value("Sorted", mIsSorted); // the items stay in the order of the file
    ar.AfterRead([this] { AdoptReadItems(); });
}

// A damaged file may list anything. An item that is listed twice gets one place, so that a bin that holds itself is
// found among its own parents.
void BinTreeItem::AdoptReadItems()
{
    for (const TreeItemBaseRef& item : std::exchange(mItems, {})) {
        if (item->GetParent()) continue;
        for (ITreeItemRef bin = this; bin; bin = bin->GetParent())
            if (bin.Get() == item.Get()) throw exIllegalData(u"A bin holds itself: " + item->GetName());
        Append(item);
    }
}

void BinTreeItem::Append(const TreeItemBaseRef& inItem)
{
    mItems.push_back(inItem);
    inItem->SetParent(this);
}

} // namespace BE
