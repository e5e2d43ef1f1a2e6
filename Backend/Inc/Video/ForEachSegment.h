#pragma once
#include "MF/Cutlist.h"

namespace BE {

// The index of the first segment that does not end before the time. A list tells its length only by failing past its
// end, so the search doubles the index before it bisects.
inline std::uint32_t FindFirstSegment(MF::IRenderableCutlist& inCutlist, const kelmediatypes::TickTime& inTime)
{
    const auto endsBefore = [&](std::uint64_t inIndex) {
        MF::CutlistSegment segment;
        return inIndex < UINT32_MAX && inCutlist.GetSegment(std::uint32_t(inIndex), segment) >= 0 &&
               segment.end < inTime;
    };
    std::uint64_t low = 0, high = 0; // it is one of these, or between them
    for (; endsBefore(high); high = 2 * high + 1) low = high + 1;
    while (low < high) {
        const std::uint64_t middle = (low + high) / 2;
        if (endsBefore(middle))
            low = middle + 1;
        else
            high = middle;
    }
    return std::uint32_t(low);
}

// Visits the segments that overlap or touch a range, in their order.
template <class Visit>
void ForEachSegment(MF::IRenderableCutlist& inCutlist, const kelmediatypes::TickTime& inStart,
                    const kelmediatypes::TickTime& inEnd, Visit inVisit)
{
    MF::CutlistSegment segment;
    for (std::uint32_t i = FindFirstSegment(inCutlist, inStart);
         inCutlist.GetSegment(i, segment) >= 0 && segment.start <= inEnd; ++i)
        inVisit(segment);
}

} // namespace BE
