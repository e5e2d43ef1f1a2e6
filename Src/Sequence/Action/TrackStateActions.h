#pragma once
#include "BE/Sequence/ISequence.h"
#include "BE/Sequence/ITrackItemGroup.h"
#include "Sequence/Track.h"

// The edits of the switches of tracks.
namespace BE {

// Locking an audio track also stops its recording.
struct TrackSetLockedAction {
    TrackSetLockedAction(const TrackRef& inTrack, bool inIsLocked);
    void Commit(ITransaction& transaction) const;

    TrackRef mTrack;
    bool mIsLocked;
};

void SetTrackSyncLocked(Track& ioTrack, bool inIsSyncLocked);
using TrackSetSyncLockedAction = SetAction<&Track::IsSyncLocked, &SetTrackSyncLocked>;

void SetTrackMuted(Track& ioTrack, bool inIsMuted);
using TrackSetMutedAction = SetAction<&Track::IsMuted, &SetTrackMuted>;

// Locks every clip track on which the selection has no clip.
struct SequenceLockUnselectedTracksAction {
    SequenceLockUnselectedTracksAction(const ISequenceRef& inSequence,
                                       const ORX::InterfaceRef<ITrackItemGroup>& inSelection);
    void Commit(ITransaction& transaction) const;

    ISequenceRef mSequence;
    ORX::InterfaceRef<ITrackItemGroup> mSelection;
};

struct SequenceSyncLockSelectedTracksAction {
    using Indices = std::vector<ORX::UInt64>;
    SequenceSyncLockSelectedTracksAction(const ISequenceRef& inSequence, const Indices& inVideoTracks,
                                         const Indices& inAudioTracks, bool inIsSyncLocked);
    void Commit(ITransaction& transaction) const;

    ISequenceRef mSequence;
    Indices mVideoTracks, mAudioTracks;
    bool mIsSyncLocked;
};

} // namespace BE
