#pragma once
#include "Sequence/Action/RippleActions.h"

namespace BE {

struct IMasterClip;

// Takes the items of one type off their tracks, locked or not, and leaves their links and groups as they are.
struct SequenceDetachItemsAction {
    SequenceRef mSequence;
    TrackItemGroupRef mGroup;
    TrackItemType mItemType;

    void Commit(ITransaction& transaction) const;
};

// | A | B | C |  ->  | A |   | C |   or   | A | C |
// The items leave their links and groups, but no selection: a move puts them back.
struct SequenceRemoveItemsAction {
    SequenceRef mSequence;
    TrackItemSelectionRef mSelection;
    bool mRippleDelete;
    std::shared_ptr<RippleDeletePositionTracker> mTracker; // or none

    void Commit(ITransaction& transaction) const;
};

// Removes the items that play one of the master clips. Picture and sound go in one removal, or a ripple would close
// their gap twice.
struct DeleteChildClipsAction {
    SequenceRef mSequence;
    std::vector<ORX::InterfaceRef<IMasterClip>> mMasterClips; // sorted
    kelcore::utility::Guid mMediaType;
    bool mRipple;

    void Commit(ITransaction& transaction) const;
};

} // namespace BE
