#pragma once
#include "BE/Core/Action.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

inline constexpr ORX::UInt64 kTrackIndex_None = ~ORX::UInt64(0);

// A track of a sequence.
struct ITrack : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ITrack, "1cc73549-5f9c-4cd7-92e1-e0976799e77a")
    using Time = kelmediatypes::TickTime;

    virtual kelcore::utility::Guid GetMediaType() const = 0;
    virtual ORX::UInt64 GetIndex() const = 0; // its position in its group; kTrackIndex_None before it is in one
    virtual ORX::UInt32 GetID() const = 0;    // given only once in a group; 0 is none
    virtual Time GetEnd() const = 0;

    virtual bool IsLocked() const = 0; // the edits of ISequenceEditor spare its items, except for three that it names
    virtual IActionRef CreateSetLockedAction(bool inIsLocked) = 0;
    virtual bool IsSyncLocked() const = 0; // it moves along when others do; true at first
    virtual IActionRef CreateSetSyncLockedAction(bool inIsSyncLocked) = 0;
    virtual bool IsMuted() const = 0; // a submix or a master is heard all the same: mute its fader
    virtual IActionRef CreateSetMutedAction(bool inIsMuted) = 0;

    // Changes nothing, and has the range shown anew on do, undo and redo.
    virtual IActionRef CreateTrackInfoChangedAction(const Time& inStart, const Time& inEnd) = 0;
};
using ITrackRef = ORX::InterfaceRef<ITrack>;

} // namespace BE
