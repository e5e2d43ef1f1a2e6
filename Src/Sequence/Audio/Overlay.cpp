/*
 * Lays one list of spans over another in a single pass through both, so each list must be in the
 * order of time and free of overlaps within itself.
 */
#include "Sequence/Audio/Overlay.h"

#include <algorithm>

namespace BE {

std::vector<AudioSpan> Overlay(const std::vector<AudioSpan>& inBase, const std::vector<AudioSpan>& inTop)
{
    std::vector<AudioSpan> spans;
    spans.reserve(inBase.size() + inTop.size());
    auto base = inBase.begin();
    const auto addBaseBetween = [&](const kelmediatypes::TickTime& inFrom, const kelmediatypes::TickTime& inTo) {
        for (; base != inBase.end() && base->start < inTo; ++base) {
            const AudioSpan part{std::max(base->start, inFrom), std::min(base->end, inTo), base->item};
            if (part.start < part.end) spans.push_back(part);
            // A base span that reaches past inTo stays current, so that the next call can add its
            // rest: A from 0 to 10 under x from 4 to 6 gives A 0 to 4, x, A 6 to 10.
            if (base->end > inTo) return;
        }
    };

    kelmediatypes::TickTime uncovered = kelmediatypes::kTime_Min;
    for (const AudioSpan& top : inTop) {
        addBaseBetween(uncovered, top.start);
        spans.push_back(top);
        uncovered = top.end;
    }
    addBaseBetween(uncovered, kelmediatypes::kTime_Max);
    return spans;
}

} // namespace BE
