#pragma once
#include "Sequence/ClipTrackItem.h"

// The edits of one clip on a track. None of them looks at its neighbours, its transitions or the end of its media.
namespace BE {

// Gives a clip without speed ramps a curve that changes nothing, for the user to bend. It lies in the time of the
// source, whatever the speed. Its bounds outlive an undo.
void SeedSpeedCurve(ITransaction& transaction, ClipTrackItem& inItem);

// The in point moves along:  | abcdef |  ->    | cdef |
struct TrackItemTrimStartAction {
    TrackItemTrimStartAction(const ClipTrackItemRef& inTrackItem, const kelmediatypes::TickTime& inStart);
    void Commit(ITransaction& transaction) const;

    ClipTrackItemRef mTrackItem;
    kelmediatypes::TickTime mStart;
};

// The out point moves along:  | abcdef |  ->  | abcd |
struct TrackItemTrimEndAction {
    TrackItemTrimEndAction(const ClipTrackItemRef& inTrackItem, const kelmediatypes::TickTime& inEnd);
    void Commit(ITransaction& transaction) const;

    ClipTrackItemRef mTrackItem;
    kelmediatypes::TickTime mEnd;
};

// Follows every change of an item's points. They may span less than the item, as each is rounded by itself and the in
// point stops at zero. So they can meet while it still has a length, and such a clip is loaded as its whole source.
struct TrackItemKeepRangeAction {
    ClipTrackItemRef mTrackItem;

    void Commit(ITransaction& transaction) const;
};

// Making it copies the markers of the present clip into the new one, for good.
struct TrackItemSetChildClipAction {
    TrackItemSetChildClipAction(const ClipTrackItemRef& inClipTrackItem, const IChildClipRef& inChildClip);
    void Commit(ITransaction& transaction) const;

    ClipTrackItemRef mClipTrackItem;
    IChildClipRef mChildClip;
};

// The item keeps its length, so the out point moves. This one stops at the speed that uses up the media.
struct TrackItemSetPlaybackSpeedAction {
    TrackItemSetPlaybackSpeedAction(const ClipTrackItemRef& inClipTrackItem, double inSpeed);
    void Commit(ITransaction& transaction) const;

    ClipTrackItemRef mClipTrackItem;
    double mSpeed;
};

void SetTrackItemMuted(ClipTrackItem& ioItem, bool inIsMuted);
using TrackItemSetMutedAction = SetAction<&ClipTrackItem::IsMuted, &SetTrackItemMuted>;

// The reference of the clip alone; an empty transition clears it.
using TrackItemSetHeadTransitionAction =
    SetAction<&ClipTrackItem::GetHeadTransition, &ClipTrackItem::SetHeadTransition>;
using TrackItemSetTailTransitionAction =
    SetAction<&ClipTrackItem::GetTailTransition, &ClipTrackItem::SetTailTransition>;

} // namespace BE
