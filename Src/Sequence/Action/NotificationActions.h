#pragma once
#include "BE/Sequence/ISequence.h"
#include "BE/Sequence/ITrackItemGroup.h"
#include "BE/Sequence/TrackMessages.h"
#include "Sequence/Track.h"

// Announcements. They change nothing, and send the same messages on do, undo and redo.
namespace BE {

struct TrackChangedAction {
    TrackChangedAction(const TrackRef& inTrack, const kelmediatypes::TickTime& inStart,
                       const kelmediatypes::TickTime& inEnd);
    void Do() const { mTrack->SendChangedMessages(mStart, mEnd); }
    void Undo() const { Do(); }

    TrackRef mTrack;
    kelmediatypes::TickTime mStart, mEnd;
};

struct TrackInfoChangedAction : private TrackChangedAction {
    using TrackChangedAction::TrackChangedAction;
    void Do() const { mTrack->SendInfoChangedMessage(mStart, mEnd); }
    void Undo() const { Do(); }
};

// Through the track groups of the sequence.
struct SequenceChangedAction {
    SequenceChangedAction(const ISequenceRef& inSequence, const kelmediatypes::TickTime& inStart,
                          const kelmediatypes::TickTime& inEnd, bool inVideo, bool inAudio);
    void Do() const;
    void Undo() const { Do(); }

    ISequenceRef mSequence;
    kelmediatypes::TickTime mStart, mEnd;
    bool mVideo, mAudio;
};

// For the place of every item that is linked to a clip of the selection.
struct TrackInfoChangedFromLinksAction {
    TrackInfoChangedFromLinksAction(const ISequenceRef& inSequence,
                                    const ORX::InterfaceRef<ITrackItemGroup>& inSelection);
    void Commit(ITransaction& transaction) const;

    ISequenceRef mSequence;
    ORX::InterfaceRef<ITrackItemGroup> mSelection;
};

template <class Message>
struct TrackItemStatusChangedAction {
    TrackItemStatusChangedAction(const ITrackItemRef& inTrackItem) : mTrackItem(inTrackItem)
    {
        KEL_REQUIRE(inTrackItem != NULL);
    }
    void Do() const { SendFrom(mTrackItem, Message(mTrackItem)); }
    void Undo() const { Do(); }

    ITrackItemRef mTrackItem;
};
using TrackItemGroupStatusChangedAction = TrackItemStatusChangedAction<TrackItemGroupStatusChangedMessage>;
using TrackItemLinkStatusChangedAction = TrackItemStatusChangedAction<TrackItemLinkStatusChangedMessage>;

} // namespace BE
