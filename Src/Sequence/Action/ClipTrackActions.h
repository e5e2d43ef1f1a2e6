#pragma once
#include "Sequence/ClipTrack.h"

// The edits that put items on a track and take them off. Links and groups are the business of the sequence.
namespace BE {

// Into free room of a track that is not locked. A clip comes without ties to transitions, and is in use when the track
// is.
struct ClipTrackAddItemAction {
    ClipTrackAddItemAction(const ClipTrackRef& inClipTrack, const ITrackItemRef& inItem);
    void Commit(ITransaction& transaction) const;

    ClipTrackRef mClipTrack;
    ITrackItemRef mItem;
};

// A clip takes its transitions with it. A transition is untied from its clips, but keeps its flags. Nothing happens
// unless the track holds this very item; its lock does not count.
struct ClipTrackRemoveItemAction {
    ClipTrackRemoveItemAction(const ClipTrackRef& inClipTrack, const ITrackItemRef& inItem);
    void Commit(ITransaction& transaction) const;

    ClipTrackRef mClipTrack;
    ITrackItemRef mItem;
};

// The items stay as they are: tied to each other, and in use.
struct ClipTrackRemoveAllItemsAction {
    ClipTrackRemoveAllItemsAction(const ClipTrackRef& inClipTrack);
    void Commit(ITransaction& transaction) const;

    ClipTrackRef mClipTrack;
};

// |   A   |   B   |  ->  | A |  C  | B |
struct ClipTrackOverwriteItemAction {
    ClipTrackOverwriteItemAction(const ClipTrackRef& inClipTrack, const ITrackItemRef& inItem);
    void Commit(ITransaction& transaction) const;

    ClipTrackRef mClipTrack;
    ITrackItemRef mItem;
};

} // namespace BE
