#pragma once
#include <memory>

#include "BE/Sequence/TrackTargets.h"
#include "Sequence/Sequence.h"

// The edits that shift everything from a time on, on all tracks that are sync-locked and not locked.
namespace BE {

// While the sequence has video it ripples by whole frames: later by more than the offset, earlier by less.
kelmediatypes::TickTime AlignRippleOffset(const SequenceRef& inSequence, const kelmediatypes::TickTime& inOffset);

// The shift alone, in every track group. The caller aligns, limits and sorts.
void Ripple(ITransaction& transaction, const Sequence& inSequence, const RippleStarts& inStarts,
            const kelmediatypes::TickTime& inPosition, const kelmediatypes::TickTime& inOffset);

// | A | B | C |  ->  | A |   | B | C |
struct SequenceRippleAction {
    SequenceRef mSequence;
    kelmediatypes::TickTime mPosition, mOffset;

    void Commit(ITransaction& transaction) const;
};

// |   A   | B |  ->  | A |     | A'| B |        The targets are cut, and move even without a sync lock.
struct SequenceInsertAction {
    SequenceRef mSequence;
    kelmediatypes::TickTime mStart, mEnd;
    TrackTargets mTrackTargets;

    void Commit(ITransaction& transaction) const;
};

// Follows a time through a ripple delete. Undo leaves it alone.
struct RippleDeletePositionTracker {
    kelmediatypes::TickTime initialPosition, adjustedPosition;
};

// | A |   | C |   | E |  ->  | A | C | E |      Closes the places of clips that have just left their tracks.
struct SequenceRippleDeleteAction {
    SequenceRef mSequence;
    TrackItemGroupRef mGroup;
    std::shared_ptr<RippleDeletePositionTracker> mTracker; // or none

    void Commit(ITransaction& transaction) const;
};

} // namespace BE
