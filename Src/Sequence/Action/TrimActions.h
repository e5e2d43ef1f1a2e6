#pragma once
#include "Sequence/Action/Brackets.h"

// The edits that move ends of clips and transitions, and leave the rest of the time line where it is. They take their
// offset as it is.
namespace BE {

// Fails unless the item has a length and lies on the track clear of its neighbours.
void CheckPlace(const ClipTrack& inTrack, const TrackItem& inItem);

// Like Sorted. Also, a transition for which the body left no room leaves the own selection.
void Trimming(ITransaction& transaction, const SequenceRef& inSequence, const EditBody& inBody);

// | A |  B  | C |  ->  | A | B |  | C |        A transition that joined B and C goes.
struct SequenceTrimItemsAction {
    SequenceRef mSequence;
    TrackItemGroupRef mSelection; // one clip on each track
    SequenceTrimType mSideToTrim;
    kelmediatypes::TickTime mOffset;
    bool mStretch;

    void Commit(ITransaction& transaction) const;
};

// | A | B |  ->  |  A  |B|
struct SequenceRollItemsAction {
    SequenceRef mSequence;
    TrackItemGroupRef mSelection; // one clip on each track
    SequenceTrimType mSideToTrim;
    kelmediatypes::TickTime mOffset;

    void Commit(ITransaction& transaction) const;
};

// | A | B | C |  ->  |  A  | B |C|
struct SequenceSlideItemsAction {
    SequenceRef mSequence;
    TrackItemGroupRef mSelection;
    kelmediatypes::TickTime mOffset;

    void Commit(ITransaction& transaction) const;
};

// | cde | mno |  ->  | bcde | mn |
struct SequenceSlipItemsAction {
    SequenceRef mSequence;
    TrackItemGroupRef mSelection;
    kelmediatypes::TickTime mOffset;

    void Commit(ITransaction& transaction) const;
};

// A [--|--] B  ->  A [--|----] B
struct SequenceTrimTransitionAction {
    SequenceRef mSequence;
    TransitionTrackItemRef mTransition;
    SequenceTrimType mSideToTrim;
    kelmediatypes::TickTime mOffset;

    void Commit(ITransaction& transaction) const;
};

// A [--|--] B  ->  A [-|---] B
struct SequenceSlideTransitionAction {
    SequenceRef mSequence;
    TransitionTrackItemRef mTransition;
    kelmediatypes::TickTime mOffset;

    void Commit(ITransaction& transaction) const;
};

} // namespace BE
