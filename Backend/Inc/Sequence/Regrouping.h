#pragma once
#include <span>

#include "BE/Sequence/ITrackItemGroup.h"
#include "BE/Sequence/TrackItemInfo.h"

// What an edit notes before it cuts, to link and group the pieces afterwards.
namespace BE {

using TrackItemInfos = std::vector<TrackItemInfo>; // the members of one link or group

struct TrackItemInfoList : std::vector<TrackItemInfos> {
    using vector::vector;
    bool ContainsFirstOf(const TrackItemInfos& inVector) const; // whether one of them begins as this does
};

// Appends the pieces of a clip that the clips of a group leave uncovered. The first piece is the clip itself.
//     |      clip      |
//         |X|    |Y|      ->  |1st| |2nd| |3rd|
void GetCutRegroupingInfo(const ITrackItemGroupRef& inGroup, const ITrackItemRef& inItemToCut, bool inIncludeFirst,
                          TrackItemInfos& ioInfos);
// The same for a caller that has picked out the clips on its track, in their order.
void GetCutRegroupingInfo(std::span<const ITrackItemRef> inCovers, const ITrackItemRef& inItemToCut,
                          bool inIncludeFirst, TrackItemInfos& ioInfos);

// Takes the place of the one on the same track, unless the earliest is to be kept and that one is no later.
void InsertTrackItemInfo(TrackItemInfoSet& ioSet, const TrackItemInfo& inInfo, bool inKeepEarliest);

} // namespace BE
