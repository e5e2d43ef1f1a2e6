#pragma once
#include "Sequence/TrackItem.h"

// The edits of the place of one item. None of them looks at its neighbours.
namespace BE {

struct TrackItemSetStartAction {
    TrackItemSetStartAction(const TrackItemRef& inTrackItem, const kelmediatypes::TickTime& inStart);
    void Commit(ITransaction& transaction) const;

    TrackItemRef mTrackItem;
    kelmediatypes::TickTime mStart;
};

struct TrackItemSetEndAction {
    TrackItemSetEndAction(const TrackItemRef& inTrackItem, const kelmediatypes::TickTime& inEnd);
    void Commit(ITransaction& transaction) const;

    TrackItemRef mTrackItem;
    kelmediatypes::TickTime mEnd;
};

// Only what the item says of itself: it stays on the track that it is on, and sends no message.
using TrackItemSetTrackIndexAction = SetAction<&TrackItem::GetTrackIndex, &TrackItem::SetTrackIndex>;

} // namespace BE
