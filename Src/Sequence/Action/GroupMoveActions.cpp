#include "Sequence/Action/GroupActions.h"
#include "Sequence/TrackItem.h"

namespace BE {

namespace {

using kelmediatypes::kTime_Zero, kelmediatypes::TickTime;

// Keeps the items and not their group, whose links would stay alive with it.
struct Shift {
    std::vector<TrackItemRef> mItems;
    TickTime mOffset;

    void Do() const { ShiftBy(mOffset); }
    void Undo() const { ShiftBy(-mOffset); }
    void ShiftBy(const TickTime& inOffset) const
    {
        for (const TrackItemRef& item : mItems) item->Shift(inOffset);
        for (const TrackItemRef& item : mItems) item->SendChangedMessage();
    }
};

} // namespace

void GroupApplyOffsetAction::Commit(ITransaction& transaction) const
{
    std::vector<TrackItemRef> items;
    for (const ITrackItemRef& item : GetDistinctItems(mGroup->GetTrackItems())) {
        items.emplace_back(item);
        KEL_REQUIRE_AS(item->GetStart() + mOffset >= kTime_Zero, "inStart >= kelmediatypes::kTime_Zero");
        KEL_REQUIRE_AS(item->GetEnd() + mOffset > kTime_Zero, "inEnd > kelmediatypes::kTime_Zero");
    }
    transaction.AddUndoable(Shift{std::move(items), mOffset});
}

void GroupApplyTrackIndexMapAction::Commit(ITransaction& transaction) const
{
    TrackItemGroup::Items items;
    mGroup->GetItemsOfMediaType(mMediaType, items);
    for (const ITrackItemRef& item : GetDistinctItems(items)) {
        const auto entry = mIndexMap.find(TrackItemInfo(*item));
        if (entry != mIndexMap.end() && entry->second != item->GetTrackIndex())
            transaction.AddAction(TrackItemRef(item)->CreateSetTrackIndexAction(entry->second));
    }
    mGroup->Sort();
}

} // namespace BE
