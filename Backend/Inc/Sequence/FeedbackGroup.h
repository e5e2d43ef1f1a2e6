#pragma once
#include "Sequence/TrackItemGroup.h"

namespace BE {

// The answer of a query: a feedback item for each clip and transition that the edit would change. Asked for clips or
// for transitions, it gives the items that stand for them. It refuses a second one of a kind at the same place.
class FeedbackGroup final : public TrackItemGroup {
    ORX_OBJECT(FeedbackGroup, TrackItemGroup, FeedbackGroup)
    ORX_INTERFACE_ID(FeedbackGroup, "c788af44-177f-4ca3-b29f-432d09632af8")

    static ORX::InterfaceRef<FeedbackGroup> Create() { return ORX::NewInstance<FeedbackGroup>(); }

protected:
    void CheckNewItem(const ITrackItemRef& inItem) const override;
    TrackItemType GetKind(const ITrackItem& inItem) const override;
    TrackItemType GetTypeOfKind(TrackItemType) const override { return kTrackItemType_Feedback; }
    const char* GetMissingItemText() const override
    {
        return "Trying to remove a non-existing item from a feedback group";
    }
};
using FeedbackGroupRef = ORX::InterfaceRef<FeedbackGroup>;

} // namespace BE
