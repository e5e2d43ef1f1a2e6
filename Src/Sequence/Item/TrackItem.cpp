#include "Sequence/TrackItem.h"

#include <algorithm>

#include "BE/Core/MediaTypes.h"
#include "BE/Sequence/TrackMessages.h"
#include "Core/Archive.h"
#include "Sequence/Action/NotificationActions.h"
#include "Sequence/Action/TrackItemActions.h"
#include "Sequence/ClipTrack.h"

namespace BE {

namespace {

// Who moves an item sets its start first, so a start that passes the end takes it along.
struct MoveStartAction : TrackItemSetStartAction {
    using TrackItemSetStartAction::TrackItemSetStartAction;

    void Commit(ITransaction& transaction) const
    {
        if (mStart > mTrackItem->GetEnd())
            transaction.AddAction(TrackItemSetEndAction{mTrackItem, mStart + mTrackItem->GetDuration()});
        TrackItemSetStartAction::Commit(transaction);
    }
};

// What a host sets must be a place that can be saved. The edits of a sequence pass through others, and use the steps.
// The item tells of its new place only, so the track tells of what it leaves as well.
template <class Step>
struct PlaceAction {
    Step mStep;

    void Commit(ITransaction& transaction) const
    {
        const TrackItem& item = *mStep.mTrackItem;
        const kelmediatypes::TickTime oldStart = item.GetStart(), oldEnd = item.GetEnd();
        transaction.AddAction(mStep);
        KEL_REQUIRE(item.GetStart() <= item.GetEnd());
        for (Node* const parent : item.GetParents())
            if (auto* const track = dynamic_cast<ClipTrack*>(parent)) {
                KEL_REQUIRE(track->IsInOrder(item));
                transaction.AddAction(
                    TrackChangedAction{track, std::min(oldStart, item.GetStart()), std::max(oldEnd, item.GetEnd())});
            }
    }
};

} // namespace

IActionRef TrackItem::CreateSetStartAction(const Time& inStart)
{
    return CreateAction(PlaceAction<MoveStartAction>{{this, inStart}});
}

IActionRef TrackItem::CreateSetEndAction(const Time& inEnd)
{
    return CreateAction(PlaceAction<TrackItemSetEndAction>{{this, inEnd}});
}

IActionRef TrackItem::CreateSetTrackIndexAction(ORX::UInt64 inTrackIndex)
{
    return CreateAction(TrackItemSetTrackIndexAction{this, inTrackIndex});
}

void TrackItem::Initialize(const Time& inStart, const Time& inEnd, const Guid& inMediaType, ORX::UInt64 inTrackIndex)
{
    mStart = inStart;
    mEnd = inEnd;
    mMediaType = inMediaType;
    mTrackIndex = inTrackIndex;
    OnPlaceChanged();
}

void TrackItem::CopyFrom(const TrackItem& inSource)
{
    CopyPersistentProperties(inSource);
    mType = inSource.mType;
    Initialize(inSource.mStart, inSource.mEnd, inSource.mMediaType, inSource.mTrackIndex);
}

void TrackItem::SetTrackIndex(ORX::UInt64 inTrackIndex)
{
    if (std::exchange(mTrackIndex, inTrackIndex) != inTrackIndex) OnPlaceChanged();
}

void TrackItem::SetStart(const Time& inStart)
{
    KEL_REQUIRE(inStart >= kelmediatypes::kTime_Zero);
    mStart = inStart;
    OnPlaceChanged();
}

void TrackItem::SetEnd(const Time& inEnd)
{
    KEL_REQUIRE(inEnd >= kelmediatypes::kTime_Zero);
    mEnd = inEnd;
}

void TrackItem::Shift(const Time& inOffset)
{
    mStart += inOffset;
    mEnd += inOffset;
    OnPlaceChanged();
}

void TrackItem::IncrementTrackRefCount()
{
    ++mTrackRefCount;
    OnAttachmentChanged();
}

void TrackItem::DecrementTrackRefCount()
{
    if (mTrackRefCount > 0) --mTrackRefCount;
    OnAttachmentChanged();
}

void TrackItem::SendChangedMessage()
{
    SendMessage(TrackItemChangedMessage(this, kelmediatypes::kTime_Min, kelmediatypes::kTime_Max));
}

void TrackItem::SerializePart(Archive& outer)
{
    Archive ar = outer.Part("TrackItem", 3, 3);
    Node::SerializePart(ar);
    ar.Value("Type", mType);
    // The class decides it, whatever a damaged file says. Only that of a gap leaves it open.
    const bool isGap = mMediaType == kMediaType_Any && mType == kTrackItemType_Empty;
    if (ar.IsWriting() || isGap) ar.Value("MediaType", mMediaType);
    ar.Value("TrackIndex", mTrackIndex);
    ar.Value("Start", mStart);
    ar.Value("End", mEnd);
    ar.Value("TrackRefCount", mTrackRefCount);
    if (ar.IsReading() && mTrackRefCount > 1) mTrackRefCount = 1; // a damaged one would outlast its removal
}

} // namespace BE
