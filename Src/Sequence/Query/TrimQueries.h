#pragma once
#include "BE/Sequence/TrimOptions.h"
#include "Sequence/Sequence.h"

namespace BE {

// How far the clips of a selection can be trimmed, rolled, slipped or slid. An answer never points against the request.
// The selection holds nothing that is locked, and for a trim or a roll one clip on each track.
class TrimQuery {
public:
    using Time = kelmediatypes::TickTime;

    // Whether a tail may grow beyond the end of its media, because the same edit moves that end.
    static constexpr bool kIgnoreTailMedia = true, kHeedTailMedia = false;

    TrimQuery(const SequenceRef& inSequence, const TrackItemGroupRef& inSelection, const Time& inRequest,
              const kelcore::utility::Guid& inMediaType);

    Time QueryTrimOffset(SequenceTrimType inSide, const TrimOptions& inOptions, bool inIgnoreTailMedia) const;
    Time ComputeLegalRollOffset(SequenceTrimType inSide, bool inCheckTransitions) const;
    Time QuerySlipOffset() const;
    Time QuerySlideOffset() const;

private:
    template <class RoomOf> Time FindLeastRoom(RoomOf inRoomOf) const;
    template <class Align> Time Limit(Time inRoom, Align inAlign) const;
    Time AlignTrimOffset(SequenceTrimType inSide, Time inOffset, bool inRipple) const;
    Time GetFrame() const;

    SequenceRef mSequence;
    TrackItemGroupRef mSelection;
    Time mRequest;
    kelcore::utility::Guid mMediaType; // whose frames count
};

} // namespace BE
