#pragma once
#include "BE/Sequence/ITrackGroup.h"
#include "Sequence/ClipTrack.h"

// The edits of a stretch of time. On one track they refuse a lock; a group passes over its locked tracks.
namespace BE {

// |   A   |  ->  | A | A'|
struct ClipTrackRazorAction {
    ClipTrackRazorAction(const ClipTrackRef& inClipTrack, const kelmediatypes::TickTime& inPosition);
    void Commit(ITransaction& transaction) const;

    ClipTrackRef mClipTrack;
    kelmediatypes::TickTime mPosition;
};

// |   A   | B |   C   |  ->  | A |           | C |
struct ClipTrackLiftAction {
    ClipTrackLiftAction(const ClipTrackRef& inClipTrack, const kelmediatypes::TickTime& inStart,
                        const kelmediatypes::TickTime& inEnd);
    void Commit(ITransaction& transaction) const;

    ClipTrackRef mClipTrack;
    kelmediatypes::TickTime mStart, mEnd;
};

// | A | B | C |  ->  | A |   | B | C |
// One step, however many clips move. A transition between a clip that stays and one that moves is removed.
struct ClipTrackRippleAction {
    ClipTrackRippleAction(const ClipTrackRef& inClipTrack, const kelmediatypes::TickTime& inPosition,
                          const kelmediatypes::TickTime& inOffset, bool inIsStrict);
    void Commit(ITransaction& transaction) const;
    bool IsRippled(const ClipTrackItemRef& inClipTrackItem) const;

    ClipTrackRef mClipTrack;
    kelmediatypes::TickTime mPosition, mOffset;
    bool mIsStrict; // a clip that starts at the position stays
};

// |   A   | B |  ->  | A |     | A'| B |
struct TrackInsertAction {
    TrackInsertAction(const TrackRef& inTrack, const kelmediatypes::TickTime& inStart,
                      const kelmediatypes::TickTime& inEnd);
    void Commit(ITransaction& transaction) const;

    TrackRef mTrack;
    kelmediatypes::TickTime mStart, mEnd;
};

struct TrackGroupLiftAction {
    TrackGroupLiftAction(const ITrackGroupRef& inTrackGroup, const kelmediatypes::TickTime& inStart,
                         const kelmediatypes::TickTime& inEnd, const std::vector<bool>& inTracks);
    void Commit(ITransaction& transaction) const;

    ITrackGroupRef mTrackGroup;
    kelmediatypes::TickTime mStart, mEnd;
    std::vector<bool> mTracks;
};

struct TrackGroupRippleAction {
    TrackGroupRippleAction(const ITrackGroupRef& inTrackGroup, const RippleStarts& inStarts,
                           const kelmediatypes::TickTime& inPosition, const kelmediatypes::TickTime& inOffset);
    void Commit(ITransaction& transaction) const;

    ITrackGroupRef mTrackGroup;
    RippleStarts mStarts;
    kelmediatypes::TickTime mPosition, mOffset;
};

} // namespace BE
