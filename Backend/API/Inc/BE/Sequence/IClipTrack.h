#pragma once
#include <vector>

#include "BE/Core/Exceptions.h"
#include "BE/Sequence/IClipTrackItem.h"
#include "BE/Sequence/ITrackItem.h"
#include "BE/Sequence/ITransitionTrackItem.h"

namespace BE {

inline constexpr kelmediatypes::TickTime kTrackTime_Max = kelmediatypes::kTime_Max;

// A track with two rows of items, one of clips and one of transitions; the type argument chooses the row. Whatever is
// free in a row is answered as a new item of the empty type that spans the whole gap, and the last gap ends at
// kTrackTime_Max. It also answers ITrack.
struct IClipTrack : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IClipTrack, "b5f14c1e-5fa6-4d56-9980-05ce7dff76cf")
    using Time = kelmediatypes::TickTime;
    using ItemList = std::vector<ITrackItemRef>;

    virtual ORX::UInt32 GetItemCount(TrackItemType inItemType) const = 0; // without the gaps
    virtual void GetItems(TrackItemType inItemType, ItemList& outItems) const = 0;
    // Also those that only reach into the range. A window draws these.
    virtual void GetItemsInRange(TrackItemType inItemType, const Time& inStart, const Time& inEnd,
                                 ItemList& outItems) const = 0;
    // Not for drawing: only the items that start in the range. Before each comes an empty item that lies over it, from
    // the start of the item before it to its own end.
    virtual void GetItemsInRangeWithGaps(TrackItemType inItemType, const Time& inStart, const Time& inEnd,
                                         ItemList& outItems) const = 0;

    virtual ITrackItemRef GetItemAt(TrackItemType inItemType, const Time& inTime) const = 0;
    // Before an item that starts at zero comes the last gap. What comes after that gap must not be asked.
    virtual ITrackItemRef GetPreviousItem(TrackItemType inItemType, const ITrackItemRef& inTrackItem) const = 0;
    virtual ITrackItemRef GetNextItem(TrackItemType inItemType, const ITrackItemRef& inTrackItem) const = 0;

    // The clips that a transition leads out of and into, or empty references, and how far their media lets it reach.
    virtual IClipTrackItemRef GetTransitionOutgoingItem(const ITransitionTrackItemRef& inTransition) const = 0;
    virtual Time GetOutgoingMediaLimit(const ITransitionTrackItemRef& inTransition) const = 0;
    virtual IClipTrackItemRef GetTransitionIncomingItem(const ITransitionTrackItemRef& inTransition) const = 0;
    virtual Time GetIncomingMediaLimit(const ITransitionTrackItemRef& inTransition) const = 0;
};
using IClipTrackRef = ORX::InterfaceRef<IClipTrack>;

} // namespace BE
