#pragma once
#include "Sequence/Sequence.h"

// Tracks come and go, and the links, the groups and the selection of the sequence keep up with them.
namespace BE {

// The group is in use if the sequence is.
struct SequenceAddTrackGroupAction {
    SequenceAddTrackGroupAction(const SequenceRef& inSequence, const ITrackGroupRef& inTrackGroup);
    void Commit(ITransaction& transaction) const;

    SequenceRef mSequence;
    ITrackGroupRef mTrackGroup;
};

struct SequenceAppendClipTrackAction {
    SequenceAppendClipTrackAction(const SequenceRef& inSequence, const IClipTrackRef& inClipTrack);
    void Commit(ITransaction& transaction) const;

    SequenceRef mSequence;
    IClipTrackRef mClipTrack;
};

struct SequenceInsertClipTrackAction {
    SequenceInsertClipTrackAction(const SequenceRef& inSequence, const IClipTrackRef& inClipTrack,
                                  ORX::UInt64 inTrackIndex);
    void Commit(ITransaction& transaction) const;

    SequenceRef mSequence;
    IClipTrackRef mClipTrack;
    ORX::UInt64 mTrackIndex;
};

// Its items leave their links, their groups and the selection.
struct SequenceRemoveClipTrackAction {
    SequenceRef mSequence;
    kelcore::utility::Guid mMediaType;
    ORX::UInt64 mTrackIndex;
    void Commit(ITransaction& transaction) const;
};

} // namespace BE
