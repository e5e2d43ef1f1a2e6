/*
 * Keeps the provisional outcome of a query in an item of its own, so that its points and alignment
 * can be shifted while the clip or transition behind it stays as it is. CreateFromItem starts one
 * from a source item, CreateCopy duplicates one that exists, and the setters then adjust it. The
 * source reference leads back from the result to the item it was set to.
 */
#pragma once
#include "BE/Sequence/IFeedbackTrackItem.h"
#include "Sequence/TrackItem.h"

namespace BE {

class FeedbackTrackItem;
using FeedbackTrackItemRef = ORX::InterfaceRef<FeedbackTrackItem>;

// A light copy of a clip or a transition, which a query changes as its edit would change the item.
class FeedbackTrackItem final : public IFeedbackTrackItem, public TrackItem {
    ORX_OBJECT(FeedbackTrackItem, IFeedbackTrackItem, FeedbackTrackItem, TrackItem)
    ORX_INTERFACE_ID(FeedbackTrackItem, "28e5ae55-c999-4c9c-8101-2a07507abc67")
    using Time = kelmediatypes::TickTime;

    static FeedbackTrackItemRef Create() { return ORX::NewInstance<FeedbackTrackItem>(); }
    static FeedbackTrackItemRef CreateFromItem(const ITrackItemRef& inSourceItem);
    static FeedbackTrackItemRef CreateCopy(const FeedbackTrackItem& inSource);
    // The base is told that this is a feedback item; what it stands for is asked through
    // GetFeedbackType, which says clip until something else is set.
    FeedbackTrackItem() : TrackItem(kTrackItemType_Feedback) {}
    void CopyFrom(const ITrackItemRef& inSourceItem);

    TrackItemType GetFeedbackType() const override { return mFeedbackType; }
    void SetFeedbackType(TrackItemType inFeedbackType);
    Time GetInPoint() const override { return mInPoint; }
    // Neither this nor SetOutPoint compares the two points, so the caller keeps them in order.
    void SetInPoint(const Time& inPoint) { mInPoint = inPoint; }
    Time GetOutPoint() const override { return mOutPoint; }
    void SetOutPoint(const Time& inPoint) { mOutPoint = inPoint; }
    Time GetAlignment() const { return mAlignment; }
    void SetAlignment(const Time& inAlignment);
    ITrackItemRef GetSourceItem() const override { return mSourceItem; }
    void SetSourceItem(const ITrackItemRef& inSourceItem) { mSourceItem = inSourceItem; }

    ITrackItemRef Clone() override { return CreateCopy(*this); }
    ITrackItemRef CloneDetached() override { return Clone(); }

private:
    TrackItemType mFeedbackType = kTrackItemType_Clip;
    Time mInPoint, mOutPoint, mAlignment;
    ITrackItemRef mSourceItem;
};

} // namespace BE
