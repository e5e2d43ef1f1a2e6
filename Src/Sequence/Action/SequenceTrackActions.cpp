#include "Sequence/Action/SequenceTrackActions.h"

#include "BE/Core/MediaTypes.h"
#include "Sequence/Action/Brackets.h"
#include "Sequence/Action/GroupActions.h"
#include "Sequence/ClipTrack.h"
#include "Sequence/ITrackGroupPrivate.h"

namespace BE {

namespace {

void CheckNewTrack(const SequenceRef& inSequence, const ClipTrackRef& inClipTrack)
{
    KEL_REQUIRE(inSequence != NULL);
    KEL_REQUIRE(inClipTrack != NULL);
    KEL_REQUIRE(inClipTrack->GetMediaType() == kMediaType_Video || inClipTrack->GetMediaType() == kMediaType_Audio);
}

ITrackGroupRef GetGroupFor(const SequenceRef& inSequence, const IClipTrackRef& inClipTrack)
{
    return inSequence->GetTrackGroup(ITrackRef(inClipTrack)->GetMediaType());
}

// The items of the tracks above get other indexes.
void Renumber(ITransaction& transaction, const SequenceRef& inSequence, const IActionRef& inAction)
{
    Sorted(transaction, inSequence, [&] { transaction.AddAction(inAction); });
}

} // namespace

SequenceAddTrackGroupAction::SequenceAddTrackGroupAction(const SequenceRef& inSequence,
                                                         const ITrackGroupRef& inTrackGroup)
    : mSequence(inSequence), mTrackGroup(inTrackGroup)
{
    KEL_REQUIRE(inSequence != NULL);
    KEL_REQUIRE(inTrackGroup != NULL);
}

void SequenceAddTrackGroupAction::Commit(ITransaction& transaction) const
{
    transaction.AddUndoable([*this] { mSequence->AddTrackGroup(mTrackGroup); },
                            [*this] { mSequence->RemoveTrackGroup(mTrackGroup->GetMediaType()); });
    transaction.AddAction(ITrackGroupPrivateRef(mTrackGroup)->CreateSetInUseAction(mSequence->IsInUse()));
}

SequenceAppendClipTrackAction::SequenceAppendClipTrackAction(const SequenceRef& inSequence,
                                                             const IClipTrackRef& inClipTrack)
    : mSequence(inSequence), mClipTrack(inClipTrack)
{
    CheckNewTrack(inSequence, ClipTrackRef(inClipTrack));
}

void SequenceAppendClipTrackAction::Commit(ITransaction& transaction) const
{
    transaction.AddAction(mSequence->CreateRemoveUnattachedItemsAction(false, true));
    transaction.AddAction(GetGroupFor(mSequence, mClipTrack)->CreateAppendClipTrackAction(mClipTrack));
}

SequenceInsertClipTrackAction::SequenceInsertClipTrackAction(const SequenceRef& inSequence,
                                                             const IClipTrackRef& inClipTrack, ORX::UInt64 inTrackIndex)
    : mSequence(inSequence), mClipTrack(inClipTrack), mTrackIndex(inTrackIndex)
{
    CheckNewTrack(inSequence, ClipTrackRef(inClipTrack));
}

void SequenceInsertClipTrackAction::Commit(ITransaction& transaction) const
{
    transaction.AddAction(mSequence->CreateRemoveUnattachedItemsAction(false, true));
    Renumber(transaction, mSequence,
             GetGroupFor(mSequence, mClipTrack)->CreateInsertClipTrackAction(mClipTrack, mTrackIndex));
}

void SequenceRemoveClipTrackAction::Commit(ITransaction& transaction) const
{
    Renumber(transaction, mSequence, mSequence->GetTrackGroup(mMediaType)->CreateRemoveClipTrackAction(mTrackIndex));
    transaction.AddAction(GroupRemoveUnattachedAction{mSequence});
    transaction.AddAction(mSequence->CreateRemoveUnattachedItemsAction(true, false));
}

} // namespace BE
