#pragma once
#include "Sequence/Sequence.h"

namespace BE {

// |   A   |   B   |  ->  | A |  X  | B |   or   | A |  X  | A'|   B   |
// Brings items that lie on no track onto the frames of the sequence and onto its tracks, with the links and groups of
// their selection.
struct SequenceAddItemsAction {
    SequenceRef mSequence;
    TrackItemSelectionRef mSelection;
    kelmediatypes::TickTime mTimeOffset;
    ORX::SInt64 mVideoTrackOffset, mAudioTrackOffset;
    kelcore::utility::Guid mMediaType; // sound alone keeps to samples if this is audio, else to frames
    TrackTargets mTargets = {};
    TrackIndexMap mAudioTrackIndexMap = {}; // in place of the audio track offset
    bool mInsert, mInsertAtFirstItem, mLockUnselectedTracks;
    bool mKeepShortClips = false; // else one of less than half a frame is left out

    void Commit(ITransaction& transaction) const;
};

} // namespace BE
