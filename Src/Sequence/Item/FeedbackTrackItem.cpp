#include "Sequence/FeedbackTrackItem.h"

#include "BE/Clip/IChildClip.h"
#include "BE/Sequence/IClipTrackItem.h"
#include "Sequence/TransitionTrackItem.h"

namespace BE {

FeedbackTrackItemRef FeedbackTrackItem::CreateFromItem(const ITrackItemRef& inSourceItem)
{
    const FeedbackTrackItemRef item = Create();
    item->CopyFrom(inSourceItem);
    return item;
}

FeedbackTrackItemRef FeedbackTrackItem::CreateCopy(const FeedbackTrackItem& inSource)
{
    const FeedbackTrackItemRef copy = Create();
    copy->TrackItem::CopyFrom(inSource);
    copy->mFeedbackType = inSource.mFeedbackType;
    copy->mInPoint = inSource.mInPoint;
    copy->mOutPoint = inSource.mOutPoint;
    copy->mAlignment = inSource.mAlignment;
    copy->mSourceItem = inSource.mSourceItem;
    return copy;
}

void FeedbackTrackItem::CopyFrom(const ITrackItemRef& inSourceItem)
{
    KEL_REQUIRE(inSourceItem != NULL);
    KEL_REQUIRE(inSourceItem->GetType() == kTrackItemType_Clip || inSourceItem->GetType() == kTrackItemType_Transition);
    Initialize(inSourceItem->GetStart(), inSourceItem->GetEnd(), inSourceItem->GetMediaType(),
               inSourceItem->GetTrackIndex());
    mSourceItem = inSourceItem;
    mFeedbackType = inSourceItem->GetType();
    if (mFeedbackType == kTrackItemType_Transition)
        return SetAlignment(TransitionTrackItemRef(inSourceItem)->GetAlignment());

    const IClipRef clip = IClipTrackItemRef(inSourceItem)->GetChildClip()->GetClip();
    mInPoint = clip->GetInPoint();
    mOutPoint = clip->GetOutPoint();
}

void FeedbackTrackItem::SetFeedbackType(TrackItemType inFeedbackType)
{
    KEL_REQUIRE(inFeedbackType == kTrackItemType_Clip || inFeedbackType == kTrackItemType_Transition);
    mFeedbackType = inFeedbackType;
}

void FeedbackTrackItem::SetAlignment(const Time& inAlignment)
{
    KEL_REQUIRE(inAlignment >= kelmediatypes::kTime_Zero);
    mAlignment = inAlignment;
}

} // namespace BE
