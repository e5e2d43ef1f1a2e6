#pragma once
#include <sys/mman.h>

#include <cstddef>
#include <memory>

namespace BE {

inline constexpr std::size_t kLargePageSize = 2 * 1024 * 1024;

// For fresh memory that a project is about to fill: the system takes longer to hand that out in small pages than it
// takes to read or write the file.
inline void AskForLargePages(void* inMemory, std::size_t inSize)
{
    if (std::align(kLargePageSize, kLargePageSize, inMemory, inSize))
        madvise(inMemory, inSize - inSize % kLargePageSize, MADV_HUGEPAGE);
}

} // namespace BE
