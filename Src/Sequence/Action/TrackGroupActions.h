#pragma once
#include "BE/Sequence/ITrackItemSelection.h"
#include "Sequence/ClipTrack.h"
#include "Sequence/TrackGroup.h"

// The edits of the list of clip tracks of one group. Links and groups of items are the business of the sequence.
namespace BE {

// The track gets the next ID of the group, and is in use when the group is.
struct TrackGroupInsertClipTrackAction {
    TrackGroupInsertClipTrackAction(const TrackGroupRef& inTrackGroup, const ClipTrackRef& inClipTrack,
                                    ORX::UInt64 inTrackIndex);
    void Commit(ITransaction& transaction) const;

    TrackGroupRef mTrackGroup;
    ClipTrackRef mClipTrack;
    ORX::UInt64 mTrackIndex;
};

// Behind the tracks that the group has by then.
struct TrackGroupAppendClipTrackAction : private TrackGroupInsertClipTrackAction {
    TrackGroupAppendClipTrackAction(const TrackGroupRef& inTrackGroup, const ClipTrackRef& inClipTrack)
        : TrackGroupInsertClipTrackAction(inTrackGroup, inClipTrack, 0)
    {}
    void Commit(ITransaction& transaction) const;
};

// The track leaves empty, without an ID, and like its clips not in use.
struct TrackGroupRemoveClipTrackAction {
    TrackGroupRemoveClipTrackAction(const TrackGroupRef& inTrackGroup, ORX::UInt64 inTrackIndex);
    void Commit(ITransaction& transaction) const;

    TrackGroupRef mTrackGroup;
    ORX::UInt64 mTrackIndex;
};

// Appends tracks up to the highest one that the selection has video on.
struct VideoTrackGroupAutoAddTracksAction {
    VideoTrackGroupAutoAddTracksAction(const ITrackGroupRef& inTrackGroup, const ITrackItemSelectionRef& inSelection);
    void Commit(ITransaction& transaction) const;

    ITrackGroupRef mTrackGroup;
    ITrackItemSelectionRef mSelection;
};

} // namespace BE
