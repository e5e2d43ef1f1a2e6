// The creators that add and move clips and transitions.
#include "Sequence/Action/AddItemsAction.h"
#include "Sequence/Action/MoveItemsAction.h"
#include "Sequence/Action/TransitionActions.h"
#include "Sequence/Query/AddQuery.h"

namespace BE {

namespace {

// Shared entry test for adding and moving. It refuses null, a selection of another class and an
// empty one, in that order, as each test needs the one before it. Callers may dereference the
// result without testing it again.
TrackItemSelectionRef CheckedSelection(const ITrackItemSelectionRef& inSelection)
{
    KEL_REQUIRE(inSelection != NULL);
    const TrackItemSelectionRef srcGroupImpl(inSelection);
    KEL_REQUIRE(srcGroupImpl != NULL);
    KEL_REQUIRE(srcGroupImpl->GetItemCount() > 0);
    return srcGroupImpl;
}

} // namespace

// The selection is checked first because AlignAddOffset dereferences it. The action gets the
// aligned offset, not the one that was asked for. The track offsets are signed, so items can shift
// to lower or higher tracks.
IActionRef SequenceEditor::CreateAddItemsAction(const ITrackItemSelectionRef& inSelection, const Time& inOffset,
                                                ORX::SInt64 inVideoTrackOffset, ORX::SInt64 inAudioTrackOffset,
                                                const TrackTargets& inTargets, bool inInsert, bool inInsertAtFirstItem,
                                                bool inLockUnselectedTracks, const Guid& inMediaType)
{
    const TrackItemSelectionRef selection = CheckedSelection(inSelection);
    const Time offset = AlignAddOffset(GetSequence(), *selection, inOffset, inMediaType);
    return CreateAction(SequenceAddItemsAction{GetSequence(), selection, offset, inVideoTrackOffset, inAudioTrackOffset,
                                               inMediaType, inTargets, TrackIndexMap(), inInsert, inInsertAtFirstItem,
                                               inLockUnselectedTracks});
}

// Passes an empty set of targets and leaves the checks and the alignment to CreateAddItemsAction,
// so a change there applies here too.
IActionRef SequenceEditor::CreateAddItemsActionWithoutTargets(const ITrackItemSelectionRef& inSelection,
                                                              const Time& inOffset, ORX::SInt64 inVideoTrackOffset,
                                                              ORX::SInt64 inAudioTrackOffset, bool inInsert,
                                                              bool inInsertAtFirstItem, bool inLockUnselectedTracks,
                                                              const Guid& inMediaType)
{
    return CreateAddItemsAction(inSelection, inOffset, inVideoTrackOffset, inAudioTrackOffset, {}, inInsert,
                                inInsertAtFirstItem, inLockUnselectedTracks, inMediaType);
}

// Takes the offset as given, where adding aligns it first; a caller that wants the items on the
// frame grid has to pass a suitable offset. Only moving has inRippleDelete, as only a move leaves
// a place behind.
IActionRef SequenceEditor::CreateMoveItemsAction(const ITrackItemSelectionRef& inSelection, const Time& inOffset,
                                                 ORX::SInt64 inVideoTrackOffset, ORX::SInt64 inAudioTrackOffset,
                                                 bool inInsert, bool inInsertAtFirstItem, bool inRippleDelete,
                                                 bool inLockUnselectedTracks, const Guid& inMediaType)
{
    return CreateAction(SequenceMoveItemsAction{GetSequence(), CheckedSelection(inSelection), inOffset,
                                                inVideoTrackOffset, inAudioTrackOffset, inMediaType, inInsert,
                                                inInsertAtFirstItem, inRippleDelete, inLockUnselectedTracks});
}

// Places the transition by track index and time. The overload on Sequence names the clips on
// either side instead.
IActionRef SequenceEditor::CreateAddTransitionAction(const ITransitionTrackItemRef& inTransition,
                                                     ORX::UInt64 inTrackIndex, const Time& inTime, bool inIsOneSided,
                                                     const Guid& inFrameMediaType)
{
    // The text is a literal that names inTransitionTrackItem, not the parameter. It doesn't follow
    // when the condition or the parameter changes.
    KEL_REQUIRE_AS(inTransition != NULL, "inTransitionTrackItem != NULL");
    return CreateAction(AddTransition{GetSequence(), TransitionTrackItemRef(inTransition), inTrackIndex, inTime,
                                      inIsOneSided, inFrameMediaType});
}

// Names the neighbouring clips directly, so it needs no track index or time.
IActionRef Sequence::CreateAddTransitionAction(const ITransitionTrackItemRef& inTransition,
                                               const IClipTrackItemRef& inOutgoingItem,
                                               const IClipTrackItemRef& inIncomingItem)
{
    KEL_REQUIRE(inTransition != NULL);
    // One side may be missing, but not both. An incoming clip alone passes, as does an outgoing
    // clip alone; with neither there would be nothing to attach the transition to.
    KEL_REQUIRE(inOutgoingItem != NULL || inIncomingItem != NULL);
    return CreateAction(SequenceAddTransitionAction{this, TransitionTrackItemRef(inTransition),
                                                    ClipTrackItemRef(inOutgoingItem),
                                                    ClipTrackItemRef(inIncomingItem)});
}

} // namespace BE
