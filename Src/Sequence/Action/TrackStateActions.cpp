#include "Sequence/Action/TrackStateActions.h"

#include "BE/Core/MediaTypes.h"
#include "BE/Sequence/IAudioTrack.h"
#include "BE/Sequence/TrackMessages.h"

namespace BE {

namespace {

struct LockState {
    bool isLocked, isRecordEnabled;
};

LockState GetLockState(Track& inTrack)
{
    const IAudioTrackRef audio{TrackRef(&inTrack)};
    return {inTrack.IsLocked(), audio && audio->IsRecordEnabled()};
}

void SetLockState(Track& ioTrack, const LockState& inState)
{
    ioTrack.SetLocked(inState.isLocked);
    const IAudioTrackRef audio{TrackRef(&ioTrack)};
    if (audio && audio->IsRecordEnabled() != inState.isRecordEnabled) audio->SetRecordEnabled(inState.isRecordEnabled);
    ioTrack.SendMessage(TrackLockChangedMessage(&ioTrack));
}

} // namespace

TrackSetLockedAction::TrackSetLockedAction(const TrackRef& inTrack, bool inIsLocked)
    : mTrack(inTrack), mIsLocked(inIsLocked)
{
    KEL_REQUIRE(inTrack != NULL);
}

void TrackSetLockedAction::Commit(ITransaction& transaction) const
{
    const LockState state{mIsLocked, !mIsLocked && GetLockState(*mTrack).isRecordEnabled};
    transaction.AddAction(SetAction<&GetLockState, &SetLockState>{mTrack, state});
}

void SetTrackSyncLocked(Track& ioTrack, bool inIsSyncLocked)
{
    ioTrack.SetSyncLocked(inIsSyncLocked);
    ioTrack.SendMessage(TrackSyncLockChangedMessage(&ioTrack));
}

void SetTrackMuted(Track& ioTrack, bool inIsMuted)
{
    ioTrack.SetMuted(inIsMuted, true);
    ioTrack.SendMessage(TrackMuteChangedMessage(&ioTrack));
}

SequenceLockUnselectedTracksAction::SequenceLockUnselectedTracksAction(const ISequenceRef& inSequence,
                                                                       const ITrackItemGroupRef& inSelection)
    : mSequence(inSequence), mSelection(inSelection)
{
    KEL_REQUIRE(inSequence != NULL);
    KEL_REQUIRE(inSelection != NULL);
}

void SequenceLockUnselectedTracksAction::Commit(ITransaction& transaction) const
{
    for (const auto& mediaType : {kMediaType_Video, kMediaType_Audio}) {
        const ITrackGroupRef group = mSequence->GetTrackGroup(mediaType);
        if (!group) continue;
        std::vector<ITrackItemRef> clips;
        mSelection->GetItemsOfType(kTrackItemType_Clip, mediaType, clips);
        std::set<ORX::UInt64> selected;
        for (const ITrackItemRef& clip : clips) selected.insert(clip->GetTrackIndex());

        for (std::size_t i = 0; i < group->GetClipTrackCount(); ++i) {
            const ITrackRef track(group->GetClipTrack(i));
            if (!selected.contains(i) && !track->IsLocked()) transaction.AddAction(track->CreateSetLockedAction(true));
        }
    }
}

SequenceSyncLockSelectedTracksAction::SequenceSyncLockSelectedTracksAction(const ISequenceRef& inSequence,
                                                                           const Indices& inVideoTracks,
                                                                           const Indices& inAudioTracks,
                                                                           bool inIsSyncLocked)
    : mSequence(inSequence), mVideoTracks(inVideoTracks), mAudioTracks(inAudioTracks), mIsSyncLocked(inIsSyncLocked)
{
    KEL_REQUIRE(inSequence != NULL);
}

void SequenceSyncLockSelectedTracksAction::Commit(ITransaction& transaction) const
{
    const auto setAll = [&](const kelcore::utility::Guid& inMediaType, const Indices& inTracks) {
        for (const ORX::UInt64 index : inTracks) {
            const ITrackRef track(mSequence->GetTrackGroup(inMediaType)->GetClipTrack(index));
            transaction.AddAction(track->CreateSetSyncLockedAction(mIsSyncLocked));
        }
    };
    setAll(kMediaType_Video, mVideoTracks);
    setAll(kMediaType_Audio, mAudioTracks);
}

} // namespace BE
