#include "Core/VisitedObjects.h"

#include <algorithm>
#include <cstdint>

namespace BE {

VisitedObjects::Visited VisitedObjects::Visit(const ORX::ORXUnknownRef& inObject)
{
    KEL_REQUIRE(inObject != NULL);
    if (mObjects.size() >= mSlots.size() / 2) {
        mSlots.assign(std::max<std::size_t>(64, 4 * mSlots.size()), 0);
        for (ORX::UInt32 count = 0; const ORX::ORXUnknownRef& object : mObjects) FindSlot(object.Get()) = ++count;
    }
    ORX::UInt32& slot = FindSlot(inObject.Get());
    if (slot != 0) return {slot - 1, true};
    mObjects.push_back(inObject);
    slot = ORX::UInt32(mObjects.size());
    return {slot - 1, false};
}

// The object's own, or else a free one. Objects that lie in one page are mostly visited together, so their slots lie
// together too.
ORX::UInt32& VisitedObjects::FindSlot(const ORX::ORXUnknown* inObject)
{
    constexpr ORX::UInt64 kScatter = 0x9E3779B97F4A7C15;
    const auto address = reinterpret_cast<std::uintptr_t>(inObject);
    for (std::size_t at = (address / 4096 * kScatter >> 32) + address / 16;; ++at) {
        ORX::UInt32& slot = mSlots[at & (mSlots.size() - 1)];
        if (slot == 0 || mObjects[slot - 1].Get() == inObject) return slot;
    }
}

} // namespace BE
