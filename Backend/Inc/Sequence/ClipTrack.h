#pragma once
#include "BE/Sequence/IClipTrack.h"
#include "Sequence/ClipTrackItem.h"
#include "Sequence/Track.h"
#include "Sequence/TrackItemTrack.h"

namespace BE {

// The base of the video and audio tracks that hold items. Every item is a child node.
//
// Its lock guards the two rows for the length of one query or change. Whoever needs the backend lock too takes that
// first.
class ClipTrack : public Track, public IClipTrack {
    ORX_PART(ClipTrack, IClipTrack, ClipTrack, Track)
    ORX_INTERFACE_ID(ClipTrack, "14cec74f-4a82-4352-ae61-042be27ac512")
    using Time = kelmediatypes::TickTime;
    using Items = TrackItemTrack::Items;

    ClipTrack(const kelcore::utility::Guid& inMediaType, const char* inNodeName);
    ~ClipTrack() override;

    Time GetEnd() const override;
    ORX::UInt32 GetItemCount(TrackItemType inItemType) const final;
    void GetItems(TrackItemType inItemType, ItemList& outItems) const final;
    void GetItemsInRange(TrackItemType inItemType, const Time& inStart, const Time& inEnd,
                         ItemList& outItems) const final;
    void GetItemsInRangeWithGaps(TrackItemType inItemType, const Time& inStart, const Time& inEnd,
                                 ItemList& outItems) const final;
    ITrackItemRef GetItemAt(TrackItemType inItemType, const Time& inTime) const final;
    ITrackItemRef GetPreviousItem(TrackItemType inItemType, const ITrackItemRef& inTrackItem) const final;
    ITrackItemRef GetNextItem(TrackItemType inItemType, const ITrackItemRef& inTrackItem) const final;
    bool IsRangeFree(TrackItemType inItemType, const Time& inStart, const Time& inEnd) const;
    void CollectItems(ItemList& ioItems) const; // appends the clips, then the transitions, without gaps

    // Queries that make no gap items. They answer an empty reference in a gap and before zero.
    ClipTrackItemRef FindClipAt(const Time& inTime) const;
    ClipTrackItemRef FindClipEndingAt(const Time& inTime) const;
    TransitionTrackItemRef FindTransitionAt(const Time& inTime) const;
    bool Holds(const TrackItem& inItem) const;     // this very object
    bool IsInOrder(const TrackItem& inItem) const; // it starts between the neighbours that it has

    // The rows themselves, for the thread that edits and for those who hold a lock.
    const TrackItemTrack& GetClipItemTrack() const { return mClips; }
    const TrackItemTrack& GetTransitionItemTrack() const { return mTransitions; }
    static ClipTrackItem& AsClip(TrackItem* inItem) { return static_cast<ClipTrackItem&>(*inItem); }
    static TransitionTrackItem& AsTransition(TrackItem* inItem) { return static_cast<TransitionTrackItem&>(*inItem); }

    // Transitions and the media that they need: ClipTrackTransitions.cpp.
    IClipTrackItemRef GetTransitionOutgoingItem(const ITransitionTrackItemRef& inTransition) const final;
    IClipTrackItemRef GetTransitionIncomingItem(const ITransitionTrackItemRef& inTransition) const final;
    ClipTrackItemRef FindOutgoingClip(const TransitionTrackItem& inTransition) const; // the same as their class
    ClipTrackItemRef FindIncomingClip(const TransitionTrackItem& inTransition) const;
    bool HasLostClips(const TransitionTrackItem& inTransition) const; // to a damaged file, or a host has set their ends
    Time GetOutgoingMediaLimit(const ITransitionTrackItemRef& inTransition) const final;
    Time GetIncomingMediaLimit(const ITransitionTrackItemRef& inTransition) const final;
    bool TransitionExceedsMedia(const ITransitionTrackItemRef& inTransition) const;
    static Time GetClipMediaStart(const IClipRef& inClip);                  // the media before the in point
    static Time GetAvailableMediaDuration(const IClipTrackItemRef& inItem); // after the out point; or kTime_Max

    // Where a transition like the given one lies between two clips, of which one may be missing: over their cut,
    // within them, clear of their other transitions, and on whole frames unless the rate is zero.
    static void ComputeTransitionPlacement(const TransitionTrackItemRef& inOrigTransition,
                                           const IClipTrackItemRef& inOutgoingItem,
                                           const IClipTrackItemRef& inIncomingItem, bool inLimitToMedia,
                                           const kelmediatypes::FrameRate& inFrameRate, Time& outStart, Time& outEnd,
                                           Time& outAlignment);

    // The edits are drawn in Action/ClipTrackActions.h and Action/TrackRangeActions.h.
    static IActionRef CreateAddItemAction(const IClipTrackRef& inClipTrack, const ITrackItemRef& inItem);
    static IActionRef CreateRemoveItemAction(const IClipTrackRef& inClipTrack, const ITrackItemRef& inItem);
    static IActionRef CreateOverwriteItemAction(const IClipTrackRef& inClipTrack, const ITrackItemRef& inItem);
    IActionRef CreateRazorAction(const Time& inPosition) override;
    IActionRef CreateRippleAction(const Time& inPosition, const Time& inOffset, bool inIsStrict) override;
    IActionRef CreateLiftAction(const Time& inStart, const Time& inEnd) override;

    // Whether its sequence is in use. The action passes the flag on to the clips; the setter does not.
    bool IsInUse() const { return mIsInUse; }
    void SetInUse(bool inIsInUse) { mIsInUse = inIsInUse; }
    IActionRef CreateSetInUseAction(bool inIsInUse);

    // The halves of undo steps.
    virtual void AddItem(const ITrackItemRef& inItem);
    virtual void RemoveItem(const ITrackItemRef& inItem); // nothing when no item of its type starts where it does
    // Shifts both rows from an item of each, or from where it would lie, to their ends; without one, nothing of that
    // row. The caller announces the change of the track.
    void ShiftItems(const TrackItemRef& inFirstClip, const TrackItemRef& inFirstTransition, const Time& inOffset);
    void SetIndex(ORX::UInt64 inIndex) override;
    void RemapCopiedItems(const ORX::InterfaceRef<ITrackItemGroup>& inCopiedItems,
                          const ORX::InterfaceRef<ISequence>& inSequence) override;

    // Widens a range that has changed to all that looks or sounds different through it.
    virtual void ExpandChangedRange(Time& ioStart, Time& ioEnd) const;
    virtual void NotifyItemChanged(const ITrackItemRef& inItem);
    virtual void NotifyItemInfoChanged(const ITrackItemRef& inItem);
    void NotifyItemsChanged(const ItemList& inItems);
    void NotifyItemsInfoChanged(const ItemList& inItems);

    void PreProcess(PreProcessContext& ioContext) override;
    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;
    void GetChildren(bool inOwnedOnly, NodeList& ioChildren) const override;
    void OnChildMessage(const ORX::Message& inMessage) override;
    void SerializePart(Archive& outer) override;

protected:
    void CopyFrom(const ClipTrack& inSource);
    ORX::CriticalSection& GetTrackLock() const { return mLock; }

    // Both are called without the lock of the track.
    virtual void OnItemsChanged() {} // an item came or went
    // A shifted item that nobody listens to sends no message. Do here, for all at once, what hearing it would do.
    virtual void OnItemsShifted(Items /*inClips*/, Items /*inTransitions*/) {}

private:
    const TrackItemTrack& GetRow(TrackItemType inItemType) const;
    TrackItemTrack& GetRowOf(const ITrackItemRef& inItem);
    void AdoptItems();

    mutable ORX::CriticalSection mLock;
    TrackItemTrack mClips, mTransitions;
    bool mIsInUse = false;
};
using ClipTrackRef = ORX::InterfaceRef<ClipTrack>;

// Onto a frame boundary, away from zero.
void AlignTimeToFrame(kelmediatypes::TickTime& ioTime, const kelmediatypes::FrameRate& inFrameRate);

} // namespace BE
