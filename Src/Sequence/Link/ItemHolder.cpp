#include "Sequence/ItemHolder.h"

#include <algorithm>

#include "Sequence/ClipTrackItem.h"
#include "Sequence/Link/HoldersLock.h"

namespace BE {

namespace {

constinit std::atomic<ORX::UInt64> sLastAge = 0;

// For an item that is known to be a clip.
ItemHolders& HoldersOf(const ITrackItemRef& inItem) { return static_cast<ClipTrackItem&>(*inItem).GetHolders(); }

} // namespace

ItemHolder::~ItemHolder() { RemoveAllItems(); }

void ItemHolder::Unsort() { HolderList::Note(HolderList::kUnsorted, *this); }

void ItemHolder::Touch()
{
    Unsort();
    HolderList::Note(HolderList::kUnchecked, *this);
}

void ItemHolder::CheckNewItem(const ITrackItemRef& inItem) const
{
    KEL_REQUIRE(inItem != NULL);
    KEL_REQUIRE(ClipTrackItemRef(inItem) != NULL);
}

bool ItemHolder::CanHold(const ITrackItemRef& inItem) const { return ClipTrackItemRef(inItem) != NULL; }

void ItemHolder::OnItemAdded(const ITrackItemRef& inItem)
{
    HoldersOf(inItem).Add(*this);
    Touch();
}

void ItemHolder::OnItemRemoved(const ITrackItemRef& inItem)
{
    HoldersOf(inItem).Remove(*this);
    Touch();
}

void HolderList::Note(Roll inRoll, ItemHolder& inHolder)
{
    if (!inHolder.mList) return;
    inHolder.mList->Enter(inRoll, inHolder);
    if (ItemHolder* const owner = inHolder.mList->mOwner) Note(inRoll, *owner);
}

void HolderList::Enter(Roll inRoll, ItemHolder& inHolder)
{
    if (inHolder.mPositions[inRoll] != ItemHolder::kNowhere) return;
    mRolls[inRoll].push_back(&inHolder);
    inHolder.mPositions[inRoll] = ORX::UInt32(mRolls[inRoll].size() - 1);
}

// The last one of the roll fills the hole.
void HolderList::Strike(Roll inRoll, ItemHolder& inHolder)
{
    const ORX::UInt32 position = inHolder.mPositions[inRoll];
    if (position == ItemHolder::kNowhere) return;
    std::vector<ItemHolder*>& roll = mRolls[inRoll];
    roll[position] = roll.back();
    roll[position]->mPositions[inRoll] = position;
    roll.pop_back();
    inHolder.mPositions[inRoll] = ItemHolder::kNowhere;
}

void HolderList::Add(ItemHolder& inHolder)
{
    KEL_REQUIRE_AS(!inHolder.mList, "A link or a group can be in one container only");
    Enter(kAll, inHolder);
    inHolder.AddRef();
    {
        const std::lock_guard lock(GetHoldersLock());
        inHolder.mList = this;
    }
    if (inHolder.mAge == 0) inHolder.mAge = ++sLastAge;
    inHolder.Touch();
}

void HolderList::AddRead(ItemHolder* inHolder)
{
    if (!inHolder) return;
    inHolder->TakeItemsRead();
    if (inHolder->GetItemCount() >= 2 && !inHolder->mList) Add(*inHolder);
}

void HolderList::Remove(ItemHolder& inHolder)
{
    for (const Roll roll : {kAll, kUnsorted, kUnchecked}) Strike(roll, inHolder);
    {
        const std::lock_guard lock(GetHoldersLock());
        inHolder.mList = nullptr;
    }
    inHolder.Release();
}

void HolderList::DissolveIfTooSmall(ItemHolder& inHolder)
{
    if (inHolder.GetItemCount() >= 2) return;
    inHolder.RemoveAllItems();
    Remove(inHolder);
}

void HolderList::Clear()
{
    while (!mRolls[kAll].empty()) Remove(*mRolls[kAll].back());
}

bool HolderList::Precedes(const ItemHolder* a, const ItemHolder* b)
{
    const ITrackItemRef &firstOfA = a->GetFirstTrackItem(), &firstOfB = b->GetFirstTrackItem();
    if (TrackItemCompare()(firstOfA, firstOfB)) return true;
    return a->mAge < b->mAge && !TrackItemCompare()(firstOfB, firstOfA);
}

std::vector<ItemHolder*> HolderList::Sorted(Roll inRoll) const
{
    std::vector<ItemHolder*> holders = mRolls[inRoll];
    if (!std::ranges::is_sorted(holders, Precedes)) std::ranges::sort(holders, Precedes);
    return holders;
}

ItemHolder* HolderList::FindHolderOf(const ITrackItemRef& inItem) const
{
    const ClipTrackItemRef clip(inItem);
    if (!clip) return nullptr;
    const std::lock_guard lock(GetHoldersLock());
    ItemHolder* last = nullptr;
    for (ItemHolder* const holder : clip->GetHolders().GetAll())
        if (Contains(*holder) && (!last || Precedes(last, holder))) last = holder;
    return last;
}

ItemHolder* HolderList::FindByFirstItem(const ItemHolder& inModel) const
{
    const TrackItemInfo place(inModel.GetFirstTrackItem());
    for (ItemHolder* const holder : Sorted(kAll))
        if (TrackItemInfo(holder->GetFirstTrackItem()) == place) return holder;
    return nullptr;
}

ITrackItemRef HolderList::FindItem(const ITrackItemRef& inItem) const
{
    for (const ItemHolder* const holder : mRolls[kAll])
        if (ITrackItemRef found = holder->FindItem(inItem)) return found;
    return nullptr;
}

void HolderList::SortUnsorted()
{
    while (!mRolls[kUnsorted].empty()) {
        ItemHolder& holder = *mRolls[kUnsorted].back();
        holder.Sort();
        Strike(kUnsorted, holder);
    }
}

} // namespace BE
