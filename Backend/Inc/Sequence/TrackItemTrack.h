#pragma once
#include <span>

#include "BE/Core/Keys.h"
#include "Sequence/TrackItem.h"

namespace BE {

// One row of a clip track: items in the order of their starts. The lock of the track guards it.
//
// An edit changes the starts of items where they lie, so the order may be wrong until it is done. Searches then give
// wrong answers, but safe ones.
class TrackItemTrack {
public:
    using Time = kelmediatypes::TickTime;
    using ItemList = std::vector<ITrackItemRef>;
    using Items = std::span<TrackItem* const>;

    // An item, or a whole gap.
    struct Stretch {
        TrackItem* item; // null in a gap
        Time start, end;
    };

    // It accepts items of this kind alone.
    TrackItemTrack(const kelcore::utility::Guid& inMediaType, TrackItemType inItemType)
        : mMediaType(inMediaType), mItemType(inItemType)
    {}
    ~TrackItemTrack();
    TrackItemTrack(const TrackItemTrack&) = delete;
    TrackItemTrack& operator=(const TrackItemTrack&) = delete;

    void AddItem(const ITrackItemRef& inItem);
    TrackItemRef RemoveItem(const ITrackItemRef& inItem); // removes and answers what FindStored finds
    void CopyFrom(const TrackItemTrack& inSource);
    void SetIndex(ORX::UInt64 inIndex);

    // For the engine. None of these makes an object.
    Items GetStoredItems() const { return mTrackItems; }
    Items GetItemsFrom(const TrackItemRef& inItem) const; // or from where it would lie; none without it
    Time GetEnd() const { return mTrackItems.empty() ? Time() : mTrackItems.back()->GetEnd(); }
    std::size_t CountStartingBefore(const Time& inTime) const;
    std::size_t CountStartingUpTo(const Time& inTime) const;
    std::size_t CountEndingUpTo(const Time& inTime) const;
    TrackItem* FindStored(const TrackItem& inItem) const; // the item itself, else one with its start, else null
    Stretch FindAt(const Time& inTime) const;
    Stretch FindBefore(const Time& inStart) const; // what leads up to a start; before zero, the last gap
    bool IsRangeFree(const Time& inStart, const Time& inEnd) const;

    bool IsInOrder(const TrackItem& inItem) const; // it starts between the neighbours that it has

    // For hosts, with gap items: see IClipTrack.
    ITrackItemRef GetItemAt(const Time& inTime) const { return ToItem(FindAt(inTime)); }
    ITrackItemRef GetPreviousItem(const ITrackItemRef& inItem) const;
    ITrackItemRef GetNextItem(const ITrackItemRef& inItem) const;
    ITrackItemRef MakeTrailingGap() const { return MakeGap(GetEnd(), kelmediatypes::kTime_Max); }
    void GetItems(ItemList& outItems) const;
    void GetItemsInRange(const Time& inStart, const Time& inEnd, ItemList& outItems) const;
    void GetItemsInRangeWithGaps(const Time& inStart, const Time& inEnd, ItemList& outItems) const;
    void CollectItems(ItemList& ioItems) const; // appends, without gaps

    void PreProcess(PreProcessContext& ioContext) const;
    void PostProcess(PostProcessContext& ioContext) const;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) const;

    // Writing an item may enter other sequences, so it holds the lock only while it lists them.
    void Serialize(Archive& outer, Key inKey, ORX::CriticalSection& inLock);

private:
    ITrackItemRef MakeGap(const Time& inStart, const Time& inEnd) const;
    ITrackItemRef ToItem(const Stretch& inStretch) const;
    bool StartsAt(std::size_t inPosition, const Time& inTime) const;
    std::size_t FindPosition(const TrackItem& inItem) const;
    bool Accepts(const TrackItemRef& inItem) const;
    bool IsSound(const TrackItemRef& inReadItem) const;
    void TakeReadItems();

    kelcore::utility::Guid mMediaType;
    const TrackItemType mItemType;
    ORX::UInt64 mIndex = 0;
    std::vector<TrackItem*> mTrackItems;  // each holds a reference; plain pointers make room as one block of memory
    std::vector<TrackItemRef> mReadItems; // while a file is read
};

} // namespace BE
