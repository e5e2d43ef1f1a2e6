#pragma once
#include "Sequence/Sequence.h"

namespace BE {

// | A | B | C |  ->  | A |   | C | B |   or, with a ripple,   | A | C | B |
// A removal and an addition of the same items, after which they are linked and grouped as before.
struct SequenceMoveItemsAction {
    SequenceRef mSequence;
    TrackItemSelectionRef mSelection; // may be the sequence's own
    kelmediatypes::TickTime mOffset;
    ORX::SInt64 mVideoTrackOffset, mAudioTrackOffset;
    kelcore::utility::Guid mMediaType;
    bool mInsert, mInsertAtNextMaterial, mRippleDelete;
    bool mLockUnselectedTracks; // unless the items change their tracks

    void Commit(ITransaction& transaction) const;

private:
    void Relocate(ITransaction& transaction, const TrackItemSelectionRef& inItems) const;
};

} // namespace BE
