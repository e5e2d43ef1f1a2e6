#pragma once
#include <algorithm>
#include <utility>

#include "kelmediatypes/TickTime.h"

namespace BE {

// The range of a time line that has changed since somebody last looked. It starts empty.
struct TimeSpan {
    kelmediatypes::TickTime start = kelmediatypes::kTime_Max, end = kelmediatypes::kTime_Min;

    bool IsEmpty() const { return start >= end; }
    void Widen(const kelmediatypes::TickTime& inStart, const kelmediatypes::TickTime& inEnd)
    {
        start = std::min(start, inStart);
        end = std::max(end, inEnd);
    }
    TimeSpan Take() { return std::exchange(*this, {}); }
};

} // namespace BE
