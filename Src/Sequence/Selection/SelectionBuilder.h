#pragma once
#include "BE/Host/AudioPreview.h"
#include "Clip/Clip.h"
#include "Sequence/ClipTrackItem.h"
#include "Sequence/TrackItemSelection.h"

namespace BE {

// Makes the items of a new selection, and links those that were placed together.
class SelectionBuilder {
public:
    using Time = kelmediatypes::TickTime;

    SelectionBuilder() = default; // for items that exist
    SelectionBuilder(const kelmediatypes::FrameRate& inFrameRate,
                     const ORX::InterfaceRef<Deprecated::ISourceFactory>& inSourceFactory)
        : mFrameRate(inFrameRate), mSourceFactory(inSourceFactory)
    {}

    // Aligns the points of the clip, and puts its item at its in point plus the shift. Answers the end of the item, or
    // zero when the clip is too short for one.
    Time PlaceChildClip(const IChildClipRef& inChildClip, const Time& inShift, ORX::UInt64 inTrackIndex);

    // A new item at time zero on track 0, which plays a copy of the clip of the given one between the points.
    void PlaceItemSourceRange(const ITrackItemRef& inItem, Time inInPoint, Time inOutPoint);

    void Place(const ITrackItemRef& inItem);

    // Of the items that were placed since the last call, if there are two.
    void EndGroup(bool inLink);
    ITrackItemSelectionRef Finish(bool inLink);

    Time Align(Time inTime) const { return inTime.AlignToFrame(mFrameRate); }

private:
    ClipTrackItemRef CreateItem(const IChildClipRef& inChildClip) const;

    const kelmediatypes::FrameRate mFrameRate;
    const ORX::InterfaceRef<Deprecated::ISourceFactory> mSourceFactory;
    const TrackItemSelectionRef mSelection = ORX::NewInstance<TrackItemSelection>();
    TrackItemGroup::Items mPlaced;
};

} // namespace BE
