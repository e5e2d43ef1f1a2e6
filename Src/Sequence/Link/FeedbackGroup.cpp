#include "Sequence/FeedbackGroup.h"

#include "BE/Sequence/IFeedbackTrackItem.h"

namespace BE {

void FeedbackGroup::CheckNewItem(const ITrackItemRef& inItem) const
{
    KEL_REQUIRE(inItem != NULL);
    KEL_REQUIRE(inItem->GetType() == kTrackItemType_Feedback);
    KEL_REQUIRE_AS(!FindItem(inItem), "FindItemIterator(ITrackItemRef(inItem)) == mTrackItems.end()");
}

TrackItemType FeedbackGroup::GetKind(const ITrackItem& inItem) const
{
    const auto* const feedback = dynamic_cast<const IFeedbackTrackItem*>(&inItem);
    return feedback ? feedback->GetFeedbackType() : inItem.GetType();
}

} // namespace BE
