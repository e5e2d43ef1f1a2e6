#pragma once
#include <ostream>

#include "kelmediatypes/TickTime.h"

// What failed checks show, in all tests: GoogleTest includes this file in place of its own, which is empty.
namespace kelmediatypes {

inline void PrintTo(const TickTime& inTime, std::ostream* out)
{
    *out << inTime.ToSeconds() << " s (" << inTime.GetTicks() << ")";
}

} // namespace kelmediatypes
