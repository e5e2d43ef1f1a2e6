#pragma once
#include <optional>

#include "BE/Sequence/SequenceTrimType.h"
#include "Sequence/ClipTrack.h"

namespace BE {

// One end of a clip on its track. Every distance points outward and is never negative.
//
//   | other |<- Gap ->|<--- Spare --->:frame|
//              :......|        item         |
//               Handle ^ the head
struct Edge {
    using TickTime = kelmediatypes::TickTime;

    ClipTrack& track;
    ClipTrackItem& item;
    SequenceTrimType side;

    bool IsHead() const { return side == kSequenceTrimType_Head; }
    TickTime Time() const { return IsHead() ? item.GetStart() : item.GetEnd(); }
    TransitionTrackItemRef Transition() const { return IsHead() ? item.GetHead() : item.GetTail(); }
    // Turns an offset on the time line into what the clip grows by, and back.
    TickTime Outward(TickTime inOffset) const { return IsHead() ? -inOffset : inOffset; }

    Edge Opposite() const;                            // the other end of the same clip
    std::optional<Edge> Facing() const;               // the end of the clip that touches this one
    TickTime FarTime() const;                         // the other end of that clip, or of the gap
    TransitionTrackItemRef JoiningTransition() const; // only one that has a clip on either side

    TickTime Gap() const;                   // free time beyond; a head's gap ends at zero
    TickTime Handle() const;                // media beyond
    TickTime TransitionHandle() const;      // the same beyond a two-sided transition that has its media; else kTime_Max
    TickTime Spare(TickTime inFrame) const; // length less one frame

    // Moves the end, and the in or out point with it, by an offset on the time line.
    void Trim(ITransaction& transaction, TickTime inOffset) const;
    // Moves the end, and sets the speed at which the same media fills the clip.
    void Stretch(ITransaction& transaction, TickTime inOffset) const;
};

} // namespace BE
