#pragma once
#include "BE/Sequence/ITrackItem.h"
#include "Core/Node.h"
#include "Sequence/ITrackItemPrivate.h"

namespace BE {

// The base of all that lies on a track. Its setters send no message, and none of them moves it within its track.
class TrackItem : public ITrackItem, public ITrackItemPrivate, public Node {
    ORX_PART(TrackItem, ITrackItem, TrackItem, ITrackItemPrivate, Node)
    ORX_INTERFACE_ID(TrackItem, "97645761-baa6-4110-872f-1cee8bfe375c")
    using Guid = kelcore::utility::Guid;

    explicit TrackItem(TrackItemType inType) : Node("TrackItem"), mType(inType) {}

    TrackItemType GetType() const final { return mType; }
    Guid GetMediaType() const final { return mMediaType; }
    ORX::UInt64 GetTrackIndex() const final { return mTrackIndex; }
    Time GetStart() const final { return mStart; }
    Time GetEnd() const final { return mEnd; }
    Time GetDuration() const final { return mEnd - mStart; }

    IActionRef CreateSetStartAction(const Time& inStart) final;
    IActionRef CreateSetEndAction(const Time& inEnd) final;
    IActionRef CreateSetTrackIndexAction(ORX::UInt64 inTrackIndex);

    void Initialize(const Time& inStart, const Time& inEnd, const Guid& inMediaType, ORX::UInt64 inTrackIndex);
    void CopyFrom(const TrackItem& inSource); // all but the count of tracks
    void SetMediaType(const Guid& inMediaType) { mMediaType = inMediaType; }
    void SetTrackIndex(ORX::UInt64 inTrackIndex);
    void SetStart(const Time& inStart);
    void SetEnd(const Time& inEnd);
    void Shift(const Time& inOffset); // unchecked

    bool IsInTrack() const { return mTrackRefCount > 0; }
    void IncrementTrackRefCount();
    void DecrementTrackRefCount();

    void SendChangedMessage(); // over the whole time line

    void PreProcess(PreProcessContext&) override {}
    void PostProcess(PostProcessContext&) override {}
    void PostLoad(const IProjectLoadSupportRef&, PostProcessContext&) override {}
    void GetChildren(bool, NodeList&) const override {}
    void SerializePart(Archive& outer) override;

protected:
    virtual void OnPlaceChanged() {}      // the start or the track index
    virtual void OnAttachmentChanged() {} // the item has come onto a track or left one

private:
    Time mStart, mEnd;
    ORX::UInt64 mTrackIndex = 0;
    Guid mMediaType;
    TrackItemType mType;
    ORX::UInt32 mTrackRefCount = 0;
};
using TrackItemRef = ORX::InterfaceRef<TrackItem>;

} // namespace BE
