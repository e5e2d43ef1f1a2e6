#pragma once
#include <map>
#include <set>
#include <tuple>

#include "BE/Sequence/ITrackItem.h"

namespace BE {

// The place of an item, which names it without holding it: an edit can speak of a piece that it has yet to cut.
struct TrackItemInfo {
    TrackItemInfo(TrackItemType inType, const kelcore::utility::Guid& inMediaType, ORX::UInt64 inTrackIndex,
                  const kelmediatypes::TickTime& inStart)
        : type(inType), mediaType(inMediaType), trackIndex(inTrackIndex), start(inStart)
    {}
    explicit TrackItemInfo(const ITrackItem& inItem)
        : TrackItemInfo(inItem.GetType(), inItem.GetMediaType(), inItem.GetTrackIndex(), inItem.GetStart())
    {}
    explicit TrackItemInfo(const ITrackItemRef& inItem) : TrackItemInfo(*inItem) {}

    kelcore::utility::Guid GetMediaType() const { return mediaType; }

    // The order of the time line.
    friend bool operator<(const TrackItemInfo& a, const TrackItemInfo& b)
    {
        return std::tie(a.start, a.trackIndex, a.type, a.mediaType) <
               std::tie(b.start, b.trackIndex, b.type, b.mediaType);
    }
    friend bool operator==(const TrackItemInfo&, const TrackItemInfo&) = default;

    TrackItemType type;
    kelcore::utility::Guid mediaType;
    ORX::UInt64 trackIndex;
    kelmediatypes::TickTime start;
};

// Orders items as their places are ordered.
struct TrackItemCompare {
    bool operator()(const ITrackItemRef& a, const ITrackItemRef& b) const
    {
        const kelmediatypes::TickTime startOfA = a->GetStart(), startOfB = b->GetStart();
        return startOfA != startOfB ? startOfA < startOfB : TrackItemInfo(a) < TrackItemInfo(b);
    }
};

struct TrackItemInfoTrackLess {
    bool operator()(const TrackItemInfo& a, const TrackItemInfo& b) const
    {
        return std::tie(a.trackIndex, a.mediaType) < std::tie(b.trackIndex, b.mediaType);
    }
};
using TrackItemInfoSet = std::set<TrackItemInfo, TrackItemInfoTrackLess>; // one place on each track

// The track that each item is to go to, by where it is now.
using TrackIndexMap = std::map<TrackItemInfo, ORX::UInt64>;

} // namespace BE
