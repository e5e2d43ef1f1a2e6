/*
 * Deals out 64 static locks in turn, so the 65th call gets the first again.
 */
#include "ORX/Sharing.h"

namespace ORX {

CriticalSection* SharedObjectBase::GetCriticalSection() noexcept
{
    static CriticalSection sLocks[64];
    static std::atomic<UInt32> sNext{0};
    return &sLocks[sNext.fetch_add(1, std::memory_order_relaxed) % 64];
}

} // namespace ORX
