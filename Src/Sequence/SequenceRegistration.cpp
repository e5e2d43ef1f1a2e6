#include "Sequence/SequenceRegistration.h"

#include "BE/Sequence/AudioTrackMessages.h"
#include "BE/Sequence/SequenceMessages.h"
#include "BE/Sequence/TrackMessages.h"
#include "Core/MessagePoolers.h"

namespace BE {

namespace {

// The ranges of both media types grow.
template <class T>
class SequencePooler final : public SimpleMessagePooler<T> {
    void Merge(T& ioKept, const T& inSent) const override
    {
        ExtendRange(ioKept.audio, inSent.audio);
        ExtendRange(ioKept.video, inSent.video);
    }
};

} // namespace

void RegisterSequencePoolers()
{
    AddPooler<RangeMessagePooler<TrackItemChangedMessage>>();
    AddPooler<SimpleMessagePooler<TrackItemInfoChangedMessage>>();
    AddPooler<SimpleMessagePooler<TrackItemLinkStatusChangedMessage>>();
    AddPooler<SimpleMessagePooler<TrackItemGroupStatusChangedMessage>>();
    AddPooler<VectorMessagePooler<TrackItemLockChangedMessage, TrackItemsLockChangedMessage>>();
    AddPooler<VectorMessagePooler<TrackItemMuteChangedMessage, TrackItemsMuteChangedMessage>>();

    AddPooler<RangeMessagePooler<TrackChangedMessage>>();
    AddPooler<RangeMessagePooler<TrackInfoChangedMessage>>();
    AddPooler<SimpleMessagePooler<TrackLockChangedMessage>>();
    AddPooler<SimpleMessagePooler<TrackSyncLockChangedMessage>>();
    AddPooler<SimpleMessagePooler<TrackMuteChangedMessage>>();

    AddPooler<RangeMessagePooler<TrackGroupChangedMessage>>();
    AddPooler<RangeMessagePooler<TrackGroupInfoChangedMessage>>();
    AddPooler<SimpleMessagePooler<TrackGroupStructureChangedMessage>>();
    AddPooler<SimpleMessagePooler<AudioTrackAssignedMessage>>();
    AddPooler<SimpleMessagePooler<AudioTrackGroupStructureChangedMessage>>();

    AddPooler<SequencePooler<SequenceChangedMessage>>();
    AddPooler<SequencePooler<SequenceInfoChangedMessage>>();
    AddPooler<SimpleMessagePooler<SequenceStructureChangedMessage>>();
    AddPooler<SimpleMessagePooler<SequenceNameChangedMessage>>();
}

} // namespace BE
