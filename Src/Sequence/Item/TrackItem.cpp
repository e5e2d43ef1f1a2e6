#include "Sequence/TrackItem.h"

#include "BE/Sequence/TrackMessages.h"
#include "Core/Archive.h"
#include "Sequence/Action/TrackItemActions.h"

namespace BE {

IActionRef TrackItem::CreateSetStartAction(const Time& inStart)
{
    return CreateAction(TrackItemSetStartAction{this, inStart});
}

IActionRef TrackItem::CreateSetEndAction(const Time& inEnd) { return CreateAction(TrackItemSetEndAction{this, inEnd}); }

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
    if (ar.IsWriting()) ar.Value("MediaType", mMediaType); // the class decides it, whatever a damaged file says
    ar.Value("TrackIndex", mTrackIndex);
    ar.Value("Start", mStart);
    ar.Value("End", mEnd);
    ar.Value("TrackRefCount", mTrackRefCount);
}

} // namespace BE
