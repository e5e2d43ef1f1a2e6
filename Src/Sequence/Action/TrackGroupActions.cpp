#include "Sequence/Action/TrackGroupActions.h"

#include "BE/Core/MediaTypes.h"
#include "BE/Sequence/ITrackItemGroup.h"
#include "BE/Sequence/TrackFactory.h"
#include "Sequence/Action/ClipTrackActions.h"

namespace BE {

TrackGroupInsertClipTrackAction::TrackGroupInsertClipTrackAction(const TrackGroupRef& inTrackGroup,
                                                                 const ClipTrackRef& inClipTrack,
                                                                 ORX::UInt64 inTrackIndex)
    : mTrackGroup(inTrackGroup), mClipTrack(inClipTrack), mTrackIndex(inTrackIndex)
{
    KEL_REQUIRE(inTrackGroup != NULL);
    KEL_REQUIRE(inClipTrack != NULL);
    KEL_REQUIRE(inClipTrack->GetMediaType() == kMediaType_Video || inClipTrack->GetMediaType() == kMediaType_Audio);
}

void TrackGroupInsertClipTrackAction::Commit(ITransaction& transaction) const
{
    transaction.AddAction(mClipTrack->CreateSetIDAction(mTrackGroup->GetNextTrackID()));
    transaction.AddUndoable([*this] { mTrackGroup->InsertClipTrack(mClipTrack, mTrackIndex); },
                            [*this] { mTrackGroup->RemoveClipTrack(mTrackIndex); });
    transaction.AddAction(mClipTrack->CreateSetInUseAction(mTrackGroup->IsInUse()));
}

void TrackGroupAppendClipTrackAction::Commit(ITransaction& transaction) const
{
    transaction.AddAction(TrackGroupInsertClipTrackAction{mTrackGroup, mClipTrack, mTrackGroup->GetClipTrackCount()});
}

TrackGroupRemoveClipTrackAction::TrackGroupRemoveClipTrackAction(const TrackGroupRef& inTrackGroup,
                                                                 ORX::UInt64 inTrackIndex)
    : mTrackGroup(inTrackGroup), mTrackIndex(inTrackIndex)
{
    KEL_REQUIRE(inTrackGroup != NULL);
}

void TrackGroupRemoveClipTrackAction::Commit(ITransaction& transaction) const
{
    const ClipTrackRef track(mTrackGroup->GetClipTrack(mTrackIndex));
    transaction.AddAction(track->CreateSetInUseAction(false)); // while it still has clips to pass that on to
    transaction.AddAction(ClipTrackRemoveAllItemsAction{track});
    transaction.AddUndoable([*this] { mTrackGroup->RemoveClipTrack(mTrackIndex); },
                            [track, *this] { mTrackGroup->InsertClipTrack(track, mTrackIndex); });
    transaction.AddAction(track->CreateSetIDAction(0));
}

VideoTrackGroupAutoAddTracksAction::VideoTrackGroupAutoAddTracksAction(const ITrackGroupRef& inTrackGroup,
                                                                       const ITrackItemSelectionRef& inSelection)
    : mTrackGroup(inTrackGroup), mSelection(inSelection)
{
    KEL_REQUIRE(inTrackGroup != NULL);
    KEL_REQUIRE(inSelection != NULL);
}

void VideoTrackGroupAutoAddTracksAction::Commit(ITransaction& transaction) const
{
    const ORX::UInt64 last = ITrackItemGroupRef(mSelection)->GetMaxTrackIndex(kMediaType_Video);
    while (mTrackGroup->GetClipTrackCount() <= last) {
        const IClipTrackRef track = TrackFactory::CreateVideoClipTrack(mTrackGroup->GetFrameRate());
        transaction.AddAction(mTrackGroup->CreateAppendClipTrackAction(track));
    }
}

} // namespace BE
