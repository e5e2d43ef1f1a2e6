#pragma once
#include "BE/Sequence/TrackTargets.h"
#include "Sequence/Link/Relinking.h"

// Razor, lift and extract, each for three ways to choose the tracks. Where clips that are linked or grouped are split,
// their second pieces are linked to each other and join the group.
namespace BE {

// Where the razor for targets cuts: at the nearest frame, while the sequence has video.
kelmediatypes::TickTime GetCutPosition(const SequenceRef& inSequence, const kelmediatypes::TickTime& inPosition);

// |   A   |  ->  | A | A'|
struct SequenceRazorAction {
    SequenceRef mSequence;
    kelmediatypes::TickTime mPosition;
    TrackTargets mTrackTargets;

    void Commit(ITransaction& transaction) const;
};

struct SequenceRazorTrackAction {
    SequenceRef mSequence;
    kelcore::utility::Guid mMediaType;
    ORX::UInt64 mTrackIndex;
    bool mRazorLinkedItems;
    kelmediatypes::TickTime mPosition;

    void Commit(ITransaction& transaction) const;
};

// Its second pieces are in no link and no group.
struct SequenceRazorTrackGroupAction {
    SequenceRef mSequence;
    kelcore::utility::Guid mMediaType;
    kelmediatypes::TickTime mPosition;

    void Commit(ITransaction& transaction) const;
};

// |  A  | B |  C  |  ->  | A |       | C |
struct SequenceLiftAction {
    SequenceRef mSequence;
    kelmediatypes::TickTime mStart, mEnd;
    TrackTargets mTrackTargets;

    void Commit(ITransaction& transaction) const;
};

struct SequenceLiftAVTracksAction {
    SequenceRef mSequence;
    ORX::UInt64 mVideoTrackIndex, mAudioTrackIndex;
    kelmediatypes::TickTime mStart, mEnd;

    Cuts GetCuts() const;
    void Commit(ITransaction& transaction) const;
};

// Takes the range as it is, on video too.
struct SequenceLiftTrackAction {
    SequenceRef mSequence;
    kelcore::utility::Guid mMediaType;
    ORX::UInt64 mTrackIndex;
    kelmediatypes::TickTime mStart, mEnd;

    void Commit(ITransaction& transaction) const;
};

// |  A  | B |  C  |  ->  | A | C |
struct SequenceExtractAction : SequenceLiftAction {
    void Commit(ITransaction& transaction) const;
};

// The only one whose tracks stay behind when they have no sync lock.
struct SequenceExtractAVTracksAction : SequenceLiftAVTracksAction {
    void Commit(ITransaction& transaction) const;
};

struct SequenceExtractTrackAction : SequenceLiftTrackAction {
    void Commit(ITransaction& transaction) const;
};

} // namespace BE
