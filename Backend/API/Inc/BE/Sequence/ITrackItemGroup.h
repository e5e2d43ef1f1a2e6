#pragma once
#include <vector>

#include "BE/Sequence/ITrackItem.h"

namespace BE {

// Items that are handled together: a link, a group that the user made, a selection, or the answer of a query. They are
// ordered by start, track, type and media type, and found by these four, so a copy of an item finds the item.
//
// A type is that of clips or of transitions, a media type video or audio. Lists are emptied before they are filled.
struct ITrackItemGroup : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ITrackItemGroup, "cf108118-6505-4fd8-a947-f3ab27ba8658")
    using Time = kelmediatypes::TickTime;
    using Guid = kelcore::utility::Guid;
    using Items = std::vector<ITrackItemRef>;

    virtual std::size_t GetItemCount() const = 0;
    virtual void GetItemsOnTrack(TrackItemType inTrackItemType, const Guid& inMediaType, ORX::UInt64 inTrackIndex,
                                 Items& outItems) const = 0;
    virtual void GetItemsOfType(TrackItemType inTrackItemType, const Guid& inMediaType, Items& outItems) const = 0;
    virtual void GetItemsOnTrack(const Guid& inMediaType, ORX::UInt64 inTrackIndex, Items& outItems) const = 0;
    virtual void GetItemsOfType(TrackItemType inTrackItemType, Items& outItems) const = 0;
    virtual void GetItemsOfMediaType(const Guid& inMediaType, Items& outItems) const = 0;
    virtual void GetItems(Items& outItems) const = 0;

    // The group's own item at that place, or an empty reference.
    virtual ITrackItemRef FindItem(TrackItemType inTrackItemType, const Guid& inMediaType, ORX::UInt64 inTrackIndex,
                                   const Time& inPosition) const = 0;
    virtual ITrackItemRef FindItem(const ITrackItemRef& inTrackItem) const = 0;

    // There has to be such an item, except for the end, which is zero without one.
    virtual Time GetStart() const = 0;
    virtual Time GetEnd() const = 0;
    virtual ORX::UInt64 GetMinTrackIndex(const Guid& inMediaType) const = 0;
    virtual ORX::UInt64 GetMinTrackIndex() const = 0;
    virtual ORX::UInt64 GetMaxTrackIndex(const Guid& inMediaType) const = 0;

    virtual bool ContainsMediaType(const Guid& inMediaType) const = 0;
    virtual bool ContainsItemType(TrackItemType inType) const = 0;
    virtual bool ContainsTrack(ORX::UInt64 inTrackIndex, const Guid& inMediaType) const = 0; // takes kMediaType_Any

    // Takes the transitions that reach beyond the span from their clips and out of the group, at once and without undo.
    virtual void DetachTransitionsOutside(const Time& inStart, const Time& inEnd) = 0;
};
using ITrackItemGroupRef = ORX::InterfaceRef<ITrackItemGroup>;

} // namespace BE
