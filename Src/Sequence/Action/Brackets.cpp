#include "Sequence/Action/Brackets.h"

#include "Core/Steps.h"
#include "Core/Transaction.h"
#include "Sequence/Action/GroupActions.h"
#include "Sequence/Action/TrackStateActions.h"

namespace BE {

namespace {

// Changes that last as long as it does. Their messages wait with those of the edit: no listener runs in between.
class PassingChanges {
public:
    PassingChanges() = default;
    PassingChanges(const PassingChanges&) = delete;
    PassingChanges& operator=(const PassingChanges&) = delete;
    ~PassingChanges() { RollBackSteps(mTransaction->GetUndoables().begin(), mTransaction->GetUndoables().end()); }

    ITransaction& GetTransaction() const { return *mTransaction; }

private:
    const TransactionRef mTransaction = ORX::NewInstance<Transaction>();
};

} // namespace

void Sorted(ITransaction& transaction, const SequenceRef& inSequence, const EditBody& inBody)
{
    transaction.AddAction(GroupSortGroupsAction{inSequence, false, true});
    inBody();
    transaction.AddAction(GroupSortGroupsAction{inSequence, true, false});
}

void WithSyncLock(ITransaction& transaction, const SequenceRef& inSequence, const ClipTracks& inTracks,
                  const EditBody& inBody)
{
    SequenceSyncLockSelectedTracksAction::Indices video, audio;
    for (const ClipTrackRef& track : inTracks)
        if (!track->IsLocked() && !track->IsSyncLocked())
            (track->GetMediaType() == kMediaType_Video ? video : audio).push_back(track->GetIndex());

    transaction.AddAction(SequenceSyncLockSelectedTracksAction{inSequence, video, audio, true});
    inBody();
    transaction.AddAction(SequenceSyncLockSelectedTracksAction{inSequence, video, audio, false});
}

void WithUnselectedTracksLocked(const SequenceRef& inSequence, const ITrackItemGroupRef& inSelection,
                                const EditBody& inBody)
{
    const PassingChanges locks;
    locks.GetTransaction().AddAction(SequenceLockUnselectedTracksAction{inSequence, inSelection});
    inBody();
}

} // namespace BE
