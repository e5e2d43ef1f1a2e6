#include "Sequence/Track.h"

#include "Core/Archive.h"
#include "Sequence/Action/NotificationActions.h"
#include "Sequence/Action/TrackRangeActions.h"
#include "Sequence/Action/TrackStateActions.h"

namespace BE {

namespace {

using SetTrackIDAction = SetAction<&Track::GetID, &Track::SetID>;

} // namespace

void Track::CopyFrom(const Track& inSource)
{
    CopyPersistentProperties(inSource);
    mMediaType = inSource.mMediaType;
    mIndex = inSource.mIndex;
    mID = inSource.mID;
    mIsLocked = inSource.mIsLocked;
    mIsSyncLocked = inSource.mIsSyncLocked;
    mIsMuted = inSource.mIsMuted;
}

IActionRef Track::CreateSetIDAction(ORX::UInt32 inID) { return CreateAction(SetTrackIDAction{this, inID}); }

IActionRef Track::CreateSetLockedAction(bool inIsLocked)
{
    return CreateAction(TrackSetLockedAction{this, inIsLocked});
}

IActionRef Track::CreateSetSyncLockedAction(bool inIsSyncLocked)
{
    return CreateAction(TrackSetSyncLockedAction{this, inIsSyncLocked});
}

IActionRef Track::CreateSetMutedAction(bool inIsMuted) { return CreateAction(TrackSetMutedAction{this, inIsMuted}); }

IActionRef Track::CreateInsertAction(const Time& inStart, const Time& inEnd)
{
    return CreateAction(TrackInsertAction{this, inStart, inEnd});
}

IActionRef Track::CreateTrackInfoChangedAction(const Time& inStart, const Time& inEnd)
{
    return CreateAction(TrackInfoChangedAction{this, inStart, inEnd});
}

void Track::SetMuted(bool inIsMuted, bool inNotify)
{
    mIsMuted = inIsMuted;
    if (inNotify) SendChangedMessages(kelmediatypes::kTime_Zero, GetEnd());
}

void Track::SendChangedMessages(const Time& inStart, const Time& inEnd)
{
    SendMessage(TrackChangedMessage(this, inStart, inEnd));
    SendInfoChangedMessage(inStart, inEnd);
}

void Track::SendInfoChangedMessage(const Time& inStart, const Time& inEnd)
{
    SendMessage(TrackInfoChangedMessage(this, inStart, inEnd));
}

void Track::SerializePart(Archive& outer)
{
    Archive ar = outer.Part("Track", 3, 2);
    Node::SerializePart(ar);
    if (ar.IsWriting()) ar.Value("MediaType", mMediaType);
    ar.Value("Index", mIndex);
    ar.Value("ID", mID);
    ar.Value("IsLocked", mIsLocked);
    if (ar.Version() >= 3) ar.Value("IsSyncLocked", mIsSyncLocked);
    ar.Value("IsMuted", mIsMuted);
}

} // namespace BE
