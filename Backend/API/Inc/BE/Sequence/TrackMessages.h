#pragma once
#include "BE/Core/ChangeMessages.h"
#include "BE/Sequence/ITrack.h"
#include "BE/Sequence/ITrackGroup.h"
#include "BE/Sequence/ITrackItem.h"

namespace BE {

struct TrackItemChangedMessage : RangeChangeMessage<TrackItemChangedMessage, ITrackItemRef> {
    using Base::Base;
};
struct TrackItemInfoChangedMessage : ChangeMessage<TrackItemInfoChangedMessage, ITrackItemRef> {
    using Base::Base;
};
struct TrackItemLinkStatusChangedMessage : ChangeMessage<TrackItemLinkStatusChangedMessage, ITrackItemRef> {
    using Base::Base;
};
struct TrackItemGroupStatusChangedMessage : ChangeMessage<TrackItemGroupStatusChangedMessage, ITrackItemRef> {
    using Base::Base;
};

// Listeners hear of all such items of an edit at once, in the plural messages.
struct TrackItemLockChangedMessage : ChangeMessage<TrackItemLockChangedMessage, ITrackItemRef> {
    using Base::Base;
};
struct TrackItemMuteChangedMessage : ChangeMessage<TrackItemMuteChangedMessage, ITrackItemRef> {
    using Base::Base;
};
struct TrackItemsLockChangedMessage : PluralChangeMessage<TrackItemsLockChangedMessage, TrackItemLockChangedMessage> {
    using Base::Base;
};
struct TrackItemsMuteChangedMessage : PluralChangeMessage<TrackItemsMuteChangedMessage, TrackItemMuteChangedMessage> {
    using Base::Base;
};

struct TrackChangedMessage : RangeChangeMessage<TrackChangedMessage, ITrackRef> {
    using Base::Base;
};
struct TrackInfoChangedMessage : RangeChangeMessage<TrackInfoChangedMessage, ITrackRef> {
    using Base::Base;
};
struct TrackLockChangedMessage : ChangeMessage<TrackLockChangedMessage, ITrackRef> {
    using Base::Base;
};
struct TrackSyncLockChangedMessage : ChangeMessage<TrackSyncLockChangedMessage, ITrackRef> {
    using Base::Base;
};
struct TrackMuteChangedMessage : ChangeMessage<TrackMuteChangedMessage, ITrackRef> {
    using Base::Base;
};

struct TrackGroupChangedMessage : RangeChangeMessage<TrackGroupChangedMessage, ITrackGroupRef> {
    using Base::Base;
};
struct TrackGroupInfoChangedMessage : RangeChangeMessage<TrackGroupInfoChangedMessage, ITrackGroupRef> {
    using Base::Base;
};
struct TrackGroupStructureChangedMessage : ChangeMessage<TrackGroupStructureChangedMessage, ITrackGroupRef> {
    using Base::Base;
};

} // namespace BE
