#include "Sequence/Action/TrackItemActions.h"

namespace BE {

using kelmediatypes::TickTime;

namespace {

template <auto Set>
void SetAndTell(TrackItem& ioItem, const TickTime& inTime)
{
    (ioItem.*Set)(inTime);
    ioItem.SendChangedMessage();
}

} // namespace

TrackItemSetStartAction::TrackItemSetStartAction(const TrackItemRef& inTrackItem, const TickTime& inStart)
    : mTrackItem(inTrackItem), mStart(inStart)
{
    KEL_REQUIRE(inTrackItem != NULL);
    KEL_REQUIRE(inStart >= kelmediatypes::kTime_Zero);
}

void TrackItemSetStartAction::Commit(ITransaction& transaction) const
{
    transaction.AddAction(SetAction<&TrackItem::GetStart, &SetAndTell<&TrackItem::SetStart>>{mTrackItem, mStart});
}

TrackItemSetEndAction::TrackItemSetEndAction(const TrackItemRef& inTrackItem, const TickTime& inEnd)
    : mTrackItem(inTrackItem), mEnd(inEnd)
{
    KEL_REQUIRE(inTrackItem != NULL);
    KEL_REQUIRE(inEnd > kelmediatypes::kTime_Zero);
}

void TrackItemSetEndAction::Commit(ITransaction& transaction) const
{
    transaction.AddAction(SetAction<&TrackItem::GetEnd, &SetAndTell<&TrackItem::SetEnd>>{mTrackItem, mEnd});
}

} // namespace BE
