#pragma once
#include "BE/Sequence/IClipTrack.h"
#include "BE/Sequence/ITrack.h"
#include "BE/Sequence/TrackItemInfo.h"

namespace BE {

struct ITrackItemSelection;
using ITrackItemSelectionRef = ORX::InterfaceRef<ITrackItemSelection>;

// The tracks that ripple from a time of their own. kTime_Max keeps a track from rippling.
using RippleStarts = TrackItemInfoSet;

// The tracks of a sequence for one type of media.
struct ITrackGroup : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ITrackGroup, "ca40c1b8-db43-4842-94df-e6b80fafaf87")
    using Time = kelmediatypes::TickTime;
    using ClipTrackList = std::vector<IClipTrackRef>;

    virtual kelcore::utility::Guid GetMediaType() const = 0;
    virtual kelmediatypes::FrameRate GetFrameRate() const = 0;
    virtual Time GetEnd() const = 0;
    virtual std::size_t GetClipTrackCount() const = 0;
    virtual const ClipTrackList& GetClipTracks() const = 0;
    virtual ClipTrackList CopyClipTracks() const = 0;
    virtual IClipTrackRef GetClipTrack(ORX::UInt64 inIndex) const = 0;

    virtual ORX::InterfaceRef<ITrackGroup> Clone() = 0;

    // A track that comes in gets a new ID. One that leaves loses its ID and its items, and one of sound also its output
    // and its pan. No edit changes the order of the tracks, but one that has left may come in again elsewhere.
    virtual IActionRef CreateAppendClipTrackAction(const IClipTrackRef& inClipTrack) = 0;
    virtual IActionRef CreateInsertClipTrackAction(const IClipTrackRef& inClipTrack, ORX::UInt64 inIndex) = 0;
    virtual IActionRef CreateRemoveClipTrackAction(ORX::UInt64 inIndex) = 0;
    // Appends the tracks that the items of the selection lie on and the group does not have yet.
    virtual IActionRef CreateAutoAddTracksAction(const ITrackItemSelectionRef& inSelection) = 0;

    // Shifts the clips that start after the position, on every track that is sync-locked and not locked. From a start
    // of its own a track also shifts the clip that starts there.
    virtual IActionRef CreateRippleAction(const RippleStarts& inStarts, const Time& inPosition,
                                          const Time& inOffset) = 0;
    // Clears the range on the tracks whose flag is set and that are not locked.
    virtual IActionRef CreateLiftAction(const Time& inStart, const Time& inEnd, const std::vector<bool>& inTracks) = 0;

    // Where the items of this media type go when a selection is moved by some tracks. An index from the count on
    // stands for a track that has to be added. The links are those of the sequence.
    virtual void MapSelectionTracks(const ITrackItemSelectionRef& inSelection, const ORX::ORXUnknownRef& inLinks,
                                    ORX::SInt64 inTrackOffset, TrackIndexMap& outIndexMap) = 0;

    // At once, without undo.
    virtual void AppendClipTrack(const IClipTrackRef& inTrack) = 0;
    virtual void InsertClipTrack(const IClipTrackRef& inTrack, ORX::UInt64 inIndex) = 0;
    virtual void RemoveLastClipTrack() = 0;
    virtual void RemoveClipTrack(ORX::UInt64 inIndex) = 0;

    // Tell the listeners of the group what one of its tracks has told.
    virtual void NotifyChanged(const ITrackRef& inTrack, const Time& inStart, const Time& inEnd) = 0;
    virtual void NotifyInfoChanged(const ITrackRef& inTrack, const Time& inStart, const Time& inEnd) = 0;
};
using ITrackGroupRef = ORX::InterfaceRef<ITrackGroup>;

} // namespace BE
