#pragma once
#include "BE/Core/Action.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

enum TrackItemType : ORX::UInt32 {
    kTrackItemType_Empty = 0,
    kTrackItemType_Clip = 1,
    kTrackItemType_Transition = 2,
    kTrackItemType_Feedback = 4,
};

// What lies on a track of a sequence: a clip, a transition or a gap. Its end does not belong to it.
struct ITrackItem : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ITrackItem, "a2666d6a-974b-4346-89b4-e4454aa506ad")
    using Time = kelmediatypes::TickTime;

    virtual TrackItemType GetType() const = 0;
    virtual kelcore::utility::Guid GetMediaType() const = 0;
    virtual ORX::UInt64 GetTrackIndex() const = 0;
    virtual Time GetStart() const = 0;
    virtual IActionRef CreateSetStartAction(const Time& inStart) = 0; // a start behind the end takes it along
    virtual Time GetEnd() const = 0;
    virtual IActionRef CreateSetEndAction(const Time& inEnd) = 0;
    virtual Time GetDuration() const = 0;

    virtual ORX::InterfaceRef<ITrackItem> Clone() = 0;
    virtual ORX::InterfaceRef<ITrackItem> CloneDetached() = 0; // a clip loses its master clip
};
using ITrackItemRef = ORX::InterfaceRef<ITrackItem>;

} // namespace BE
