#pragma once
#include <vector>

#include "BE/Sequence/ITrackItem.h"

namespace BE {

// A stretch of a track in which one item is heard, or in which it records.
struct AudioSpan {
    kelmediatypes::TickTime start, end;
    ITrackItemRef item;
};

// What lies under a span of inTop is cut, split or dropped. All three lists are in the order of time, with silence in
// their gaps.
//
//   top        | x |     | y |
//   base    |  A  |B|     C      |   ->   |A | x |  C  | y | C |
std::vector<AudioSpan> Overlay(const std::vector<AudioSpan>& inBase, const std::vector<AudioSpan>& inTop);

} // namespace BE
