#pragma once
#include <algorithm>
#include <limits>

namespace BE {

// What a document holds for a number. It has no text for an infinity, so the largest number of that sign stands in.
template <class Number>
constexpr Number ToFinite(Number inNumber)
{
    return std::clamp(inNumber, std::numeric_limits<Number>::lowest(), std::numeric_limits<Number>::max());
}

} // namespace BE
