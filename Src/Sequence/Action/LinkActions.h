#pragma once
#include "Sequence/Regrouping.h"
#include "Sequence/Sequence.h"

// The edits that decide which clips of a sequence move together. They read the given items when they are committed,
// and count one that is named twice once. Drawn with (links) and [groups].
namespace BE {

// V A B  ->  (V A B)        A linked item gains a second link.
struct SequenceLinkItemsAction {
    SequenceRef mSequence;
    ITrackItemGroupRef mGroup;
    void Commit(ITransaction& transaction) const;
};

// (V A)  ->  V A            The sequence's link of the first item, which as a rule is the given one.
struct SequenceUnlinkItemsAction {
    SequenceRef mSequence;
    TrackItemGroupRef mLink;
    void Commit(ITransaction& transaction) const;
};

// (V A B)  ->  (V A) B      The items that pass leave their link. It goes with its last but one item.
void TakeOutOfLink(ITransaction& transaction, const SequenceRef& inSequence, const LinkRef& inLink,
                   const TrackItemFilter& inFilter);

// (V A) [X Y], given V and X  ->  [(V A) X Y]        The group is a new one, and the links are its own.
struct SequenceGroupItemsAction {
    SequenceRef mSequence;
    ITrackItemGroupRef mGroup;
    void Commit(ITransaction& transaction) const;
};

// [(V A) X Y], given V  ->  (V A) [X Y]              A group goes with its last but one item.
struct SequenceUngroupItemsAction {
    SequenceRef mSequence;
    ITrackItemGroupRef mGroup;
    void Commit(ITransaction& transaction) const;
};

// After a cut: a link or a group for each list, of the clips that cover its places now. The cut may have left a place
// without a clip, and a list without two.
struct SequenceLinkItemInfosAction {
    SequenceRef mSequence;
    TrackItemInfoList mLists;
    void Commit(ITransaction& transaction) const;
};
struct SequenceGroupItemInfosAction {
    SequenceRef mSequence;
    TrackItemInfoList mLists;
    void Commit(ITransaction& transaction) const;
};

} // namespace BE
