#pragma once
#include "BE/Sequence/ITrackItem.h"

namespace BE {

// What a clip or a transition would be after an edit. Its ITrackItem tells the place that it would have.
struct IFeedbackTrackItem : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IFeedbackTrackItem, "8038ae71-d4c0-46b6-83d1-c86bf4eb6813")
    using Time = kelmediatypes::TickTime;

    virtual TrackItemType GetFeedbackType() const = 0; // the type of the item that it stands for
    // Of a clip, in clip time. After a trim or a roll both are still the old ones: add how far the start or the end
    // moves.
    virtual Time GetInPoint() const = 0;
    virtual Time GetOutPoint() const = 0;
    virtual ITrackItemRef GetSourceItem() const = 0;
};
using IFeedbackTrackItemRef = ORX::InterfaceRef<IFeedbackTrackItem>;

} // namespace BE
