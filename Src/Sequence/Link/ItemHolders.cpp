#include "Sequence/ItemHolders.h"

#include <algorithm>

#include "Core/Archive.h"
#include "Sequence/ItemHolder.h"

namespace BE {

ORX::UInt32 ItemHolders::GetLinkCount() const
{
    return ORX::UInt32(std::ranges::count(mHolders, ItemHolder::Role::kLink, &ItemHolder::GetRole));
}

ORX::UInt32 ItemHolders::GetGroupCount() const { return ORX::UInt32(mHolders.size()) - GetLinkCount(); }

void ItemHolders::NotePlaceChanged() const
{
    for (ItemHolder* const holder : mHolders) holder->Touch();
}

void ItemHolders::SerializeCounts(Archive& ar) const
{
    if (ar.IsReading()) return;
    ORX::UInt32 groups = GetGroupCount(), links = GetLinkCount();
    ar.Value("GroupRefCount", groups);
    ar.Value("LinkRefCount", links);
}

void ItemHolders::Remove(const ItemHolder& inHolder)
{
    if (const auto found = std::ranges::find(mHolders, &inHolder); found != mHolders.end()) mHolders.erase(found);
}

} // namespace BE
