/*
 * Keeps a list of ItemHolder pointers in the small array mFew until that is full, and in the
 * vector mMany from then on. GetAll hides which of the two is in use. The counts, Add and Remove
 * run under the lock from GetHoldersLock.
 */
#include "Sequence/ItemHolders.h"

#include <algorithm>

#include "Core/Archive.h"
#include "Sequence/ItemHolder.h"
#include "Sequence/Link/HoldersLock.h"

namespace BE {

namespace {

ORX::UInt32 Count(const ItemHolders& inHolders, ItemHolder::Role inRole)
{
    const std::lock_guard lock(GetHoldersLock());
    return ORX::UInt32(std::ranges::count(inHolders.GetAll(), inRole, &ItemHolder::GetRole));
}

} // namespace

ORX::UInt32 ItemHolders::GetLinkCount() const { return Count(*this, ItemHolder::Role::kLink); }

ORX::UInt32 ItemHolders::GetGroupCount() const { return Count(*this, ItemHolder::Role::kGroup); }

void ItemHolders::NotePlaceChanged() const
{
    for (ItemHolder* const holder : GetAll()) holder->Unsort();
}

void ItemHolders::NoteAttachmentChanged() const
{
    for (ItemHolder* const holder : GetAll()) holder->Touch();
}

void ItemHolders::SerializeCounts(Archive& ar) const
{
    // The counts follow from the list, so they are written but not read back.
    if (ar.IsReading()) return;
    ORX::UInt32 groups = GetGroupCount(), links = GetLinkCount();
    ar.Value("GroupRefCount", groups);
    ar.Value("LinkRefCount", links);
}

std::span<ItemHolder* const> ItemHolders::GetAll() const
{
    if (mMany) return *mMany;
    // Slots fill from the front, so the first null ends the span.
    return {mFew.begin(), std::ranges::find(mFew, nullptr)};
}

void ItemHolders::Add(ItemHolder& inHolder)
{
    const std::lock_guard lock(GetHoldersLock());
    if (!mMany && mFew.back()) mMany = std::make_unique<std::vector<ItemHolder*>>(mFew.begin(), mFew.end());
    if (mMany)
        mMany->push_back(&inHolder);
    else
        *std::ranges::find(mFew, nullptr) = &inHolder;
}

void ItemHolders::Remove(const ItemHolder& inHolder)
{
    const std::lock_guard lock(GetHoldersLock());
    if (!mMany) {
        // Order is not kept: the back slot moves into the gap, so taking a out of {a, b} leaves
        // {b, null}.
        if (mFew.front() == &inHolder) mFew.front() = mFew.back();
        mFew.back() = nullptr;
        return;
    }
    mMany->erase(std::ranges::find(*mMany, &inHolder));
    // The temporary from std::exchange keeps the vector alive until its pointers are copied.
    if (mMany->size() == mFew.size()) std::ranges::copy(*std::exchange(mMany, nullptr), mFew.begin());
}

} // namespace BE
