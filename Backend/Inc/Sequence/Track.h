#pragma once
#include "BE/Sequence/ITrack.h"
#include "Core/Node.h"
#include "Sequence/ITrackPrivate.h"

namespace BE {

struct ISequence;
struct ITrackItemGroup;

// Whether a ripple takes along the clip that starts exactly at its position.
inline constexpr bool kRipple_FromPosition = false, kRipple_AfterPosition = true;

// The base of clip tracks and mix tracks: a place in a group, and three switches.
class Track : public ITrack, public ITrackPrivate, public Node {
    ORX_PART(Track, ITrack, Track, ITrackPrivate, Node)
    ORX_INTERFACE_ID(Track, "cce9cfaa-f138-4a8f-8597-a9c61461809a")

    Track(const kelcore::utility::Guid& inMediaType, const char* inNodeName) : Node(inNodeName), mMediaType(inMediaType)
    {}
    virtual ITrackRef Clone() = 0;
    // The last step in the copy of a sequence: lets the track refer to the copies in place of the originals.
    virtual void RemapCopiedItems(const ORX::InterfaceRef<ITrackItemGroup>& /*inCopiedItems*/,
                                  const ORX::InterfaceRef<ISequence>& /*inSequence*/)
    {}

    kelcore::utility::Guid GetMediaType() const final { return mMediaType; }
    ORX::UInt64 GetIndex() const final { return mIndex; }
    virtual void SetIndex(ORX::UInt64 inIndex) { mIndex = inIndex; }
    ORX::UInt32 GetID() const override { return mID; }
    virtual void SetID(ORX::UInt32 inID) { mID = inID; }
    virtual IActionRef CreateSetIDAction(ORX::UInt32 inID);

    bool IsLocked() const override { return mIsLocked; }
    void SetLocked(bool inIsLocked) { mIsLocked = inIsLocked; }
    IActionRef CreateSetLockedAction(bool inIsLocked) override;
    bool IsSyncLocked() const override { return mIsSyncLocked; }
    void SetSyncLocked(bool inIsSyncLocked) { mIsSyncLocked = inIsSyncLocked; }
    IActionRef CreateSetSyncLockedAction(bool inIsSyncLocked) override;
    bool IsMuted() const override { return mIsMuted; }
    void SetMuted(bool inIsMuted, bool inNotify);
    IActionRef CreateSetMutedAction(bool inIsMuted) override;

    // The edits are drawn in Action/TrackRangeActions.h.
    virtual IActionRef CreateInsertAction(const Time& inStart, const Time& inEnd);
    virtual IActionRef CreateRazorAction(const Time& inPosition) = 0;
    virtual IActionRef CreateRippleAction(const Time& inPosition, const Time& inOffset, bool inIsStrict) = 0;
    virtual IActionRef CreateLiftAction(const Time& inStart, const Time& inEnd) = 0;

    IActionRef CreateTrackInfoChangedAction(const Time& inStart, const Time& inEnd) override;
    void SendChangedMessages(const Time& inStart, const Time& inEnd); // a change, then a change of information
    void SendInfoChangedMessage(const Time& inStart, const Time& inEnd);

    void PreProcess(PreProcessContext&) override {}
    void SerializePart(Archive& outer) override;

protected:
    void CopyFrom(const Track& inSource);

private:
    kelcore::utility::Guid mMediaType;
    ORX::UInt64 mIndex = kTrackIndex_None;
    ORX::UInt32 mID = 0;
    bool mIsLocked = false, mIsSyncLocked = true, mIsMuted = false;
};
using TrackRef = ORX::InterfaceRef<Track>;

} // namespace BE
