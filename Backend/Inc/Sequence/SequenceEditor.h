/*
 * Turns requests to edit a sequence into actions, and answers questions about such edits
 * beforehand. A Create method returns an IActionRef and leaves the running of it to the caller; a
 * Query method returns a SequenceResult or a Time, some with feedback items through a pointer.
 * Nothing is remembered between the two, so a caller who asks first must pass the same selection,
 * offsets and media type again to the Create method. The work is done as part of a Sequence, which
 * GetSequence reaches from here.
 */
#pragma once
#include "BE/Sequence/ISequenceEditor.h"

namespace BE {

// Sequence derives from the class below, so its header needs this one first, and including it here
// would close a circle. The bare name is enough for a friend and for a return type.
class Sequence;

// The part of a Sequence that checks the arguments of edits and makes their actions. It has no state. The actions
// stand in Src/Sequence/Action, the queries in Src/Sequence/Query.
class SequenceEditor : public ISequenceEditor {
    // The same form as in the bases Track, TrackGroup and TrackItem. TrackItemGroup, which can
    // also stand by itself, uses ORX_OBJECT.
    ORX_PART(SequenceEditor, ISequenceEditor)
public:
    // The public methods are all final overrides, so a signature can only change together with the
    // one in ISequenceEditor; otherwise it no longer compiles.
    IActionRef CreateAddTrackGroupAction(const ITrackGroupRef& inTrackGroup) final;
    IActionRef CreateAppendClipTrackAction(const IClipTrackRef& inTrack) final;
    IActionRef CreateInsertClipTrackAction(const IClipTrackRef& inTrack, ORX::UInt64 inIndex) final;
    // An index counts within one track group, so the media type is needed to tell which. Indexes
    // are positions: with four tracks, removing 1 turns 2 and 3 into 1 and 2, and an index kept
    // from before then names another track.
    IActionRef CreateRemoveClipTrackAction(const Guid& inMediaType, ORX::UInt64 inIndex) final;

    // The first Guid and the index name the track, while the last Guid is for alignment. Both have
    // the same type, so the compiler does not notice when they are swapped.
    IActionRef CreateRazorTrackAction(const Guid& inMediaType, ORX::UInt64 inTrackIndex, const Time& inPosition,
                                      bool inRazorLinkedItems, const Guid& inAlignMediaType) final;
    IActionRef CreateRazorTrackGroupAction(const Guid& inMediaType, const Time& inPosition,
                                           const Guid& inAlignMediaType) final;
    // The razors differ in how they name their tracks: by type and index, by type alone, by a list
    // of targets, or not at all.
    IActionRef CreateRazorActionForTargets(const Time& inPosition, const TrackTargets& inTargets,
                                           const Guid& inAlignMediaType) final;
    IActionRef CreateRazorAction(const Time& inPosition, const Guid& inAlignMediaType) final;

    // The second time is an end, not a duration: a range of 5 from 10 is passed as 10 and 15. No
    // clip is handed over here; those go through the methods that add items.
    IActionRef CreateInsertActionForTargets(const Time& inStart, const Time& inEnd, const TrackTargets& inTargets,
                                            const Guid& inAlignMediaType) final;
    IActionRef CreateInsertAction(const Time& inStart, const Time& inEnd, const Guid& inAlignMediaType) final;

    // Two plain indexes in a row, video before audio. With no media type beside them, only the
    // order tells them apart.
    IActionRef CreateLiftAVTracksAction(ORX::UInt64 inVideoTrackIndex, ORX::UInt64 inAudioTrackIndex,
                                        const Time& inStart, const Time& inEnd) final;
    IActionRef CreateLiftTrackAction(const Guid& inMediaType, ORX::UInt64 inTrackIndex, const Time& inStart,
                                     const Time& inEnd) final;
    IActionRef CreateLiftActionForTargets(const Time& inStart, const Time& inEnd, const TrackTargets& inTargets) final;
    IActionRef CreateLiftAction(const Time& inStart, const Time& inEnd) final;

    // Takes the same four arguments as the lift and the extract of a single track, so the question
    // can be put with the very values of the edit.
    SequenceResult QueryTrackRange(const Guid& inMediaType, ORX::UInt64 inTrackIndex, const Time& inStart,
                                   const Time& inEnd) final;
    IActionRef CreateExtractAVTracksAction(ORX::UInt64 inVideoTrackIndex, ORX::UInt64 inAudioTrackIndex,
                                           const Time& inStart, const Time& inEnd) final;
    IActionRef CreateExtractTrackAction(const Guid& inMediaType, ORX::UInt64 inTrackIndex, const Time& inStart,
                                        const Time& inEnd) final;
    IActionRef CreateExtractActionForTargets(const Time& inStart, const Time& inEnd,
                                             const TrackTargets& inTargets) final;
    IActionRef CreateExtractAction(const Time& inStart, const Time& inEnd) final;

    SequenceResult QueryRippleDelete(const ITrackItemSelectionRef& inSelection, bool inCheckRipple) final;
    // There is no result code, and the vector goes in as well as out, so pass an empty one for a
    // fresh answer. Both halves of a pair are a Time, and only their order tells them apart.
    void GetRippleDeleteOffsets(const ITrackItemSelectionRef& inSelection,
                                std::vector<std::pair<Time, Time>>& ioOffsets) final;
    IActionRef CreateRemoveItemsAction(const ITrackItemSelectionRef& inSelection, bool inRipple,
                                       ORX::UInt64 inUnused) final;

    // Track offsets are signed because items can go down as well as up: from video track 3, an
    // offset of -2 leads to track 1, while -4 would lead below zero, where no index exists. Video
    // and audio have their own offsets.
    SequenceResult QueryAddItems(const ITrackItemSelectionRef& inSelection, const Time& inOffset,
                                 ORX::SInt64 inVideoTrackOffset, ORX::SInt64 inAudioTrackOffset, bool inInsert,
                                 bool inInsertAtFirstItem, const Guid& inMediaType, bool inCheckNesting,
                                 ORX::ORXUnknownRef* outUnused, ITrackItemGroupRef* outFeedback) final;
    SequenceResult QueryMoveItems(const ITrackItemSelectionRef& inSelection, const Time& inOffset,
                                  ORX::SInt64 inVideoTrackOffset, ORX::SInt64 inAudioTrackOffset, bool inInsert,
                                  bool inInsertAtFirstItem, const Guid& inMediaType, bool inCheckNesting,
                                  ORX::ORXUnknownRef* outUnused, ITrackItemGroupRef* outFeedback) final;
    // The targets and the locking of unselected tracks are not among the arguments of
    // QueryAddItems, so its answer cannot take them into account.
    IActionRef CreateAddItemsAction(const ITrackItemSelectionRef& inSelection, const Time& inOffset,
                                    ORX::SInt64 inVideoTrackOffset, ORX::SInt64 inAudioTrackOffset,
                                    const TrackTargets& inTargets, bool inInsert, bool inInsertAtFirstItem,
                                    bool inLockUnselectedTracks, const Guid& inMediaType) final;
    IActionRef CreateAddItemsActionWithoutTargets(const ITrackItemSelectionRef& inSelection, const Time& inOffset,
                                                  ORX::SInt64 inVideoTrackOffset, ORX::SInt64 inAudioTrackOffset,
                                                  bool inInsert, bool inInsertAtFirstItem, bool inLockUnselectedTracks,
                                                  const Guid& inMediaType) final;
    // The third switch here is the ripple delete, where the methods that add items have the
    // locking of tracks. Mind this when a call is turned from one into the other.
    IActionRef CreateMoveItemsAction(const ITrackItemSelectionRef& inSelection, const Time& inOffset,
                                     ORX::SInt64 inVideoTrackOffset, ORX::SInt64 inAudioTrackOffset, bool inInsert,
                                     bool inInsertAtFirstItem, bool inRippleDelete, bool inLockUnselectedTracks,
                                     const Guid& inMediaType) final;

    IActionRef CreateLinkAction(const ITrackItemSelectionRef& inSelection) final;
    // Links and groups share the type ITrackItemGroupRef, so a group passed here still compiles.
    // FindLink and FindGroup of a selection lead from an item to the right one.
    IActionRef CreateUnlinkAction(const ITrackItemGroupRef& inLink) final;
    IActionRef CreateGroupAction(const ITrackItemSelectionRef& inSelection) final;
    IActionRef CreateUngroupAction(const ITrackItemGroupRef& inGroup) final;

    Time QueryTrim(const ITrackItemSelectionRef& inSelection, SequenceTrimType inSideToTrim, const Time& inOffset,
                   const TrimOptions& inOptions, const Guid& inMediaType, ITrackItemGroupRef* outFeedback) final;
    IActionRef CreateTrimAction(const ITrackItemSelectionRef& inSelection, SequenceTrimType inSideToTrim,
                                const Time& inOffset, const TrimOptions& inOptions, const Guid& inMediaType) final;
    // The check of transitions can be chosen only in the query; CreateRollAction has no such
    // switch.
    Time QueryRoll(const ITrackItemSelectionRef& inSelection, SequenceTrimType inSideToRoll, const Time& inOffset,
                   bool inCheckTransitions, const Guid& inMediaType, ITrackItemGroupRef* outFeedback) final;
    IActionRef CreateRollAction(const ITrackItemSelectionRef& inSelection, SequenceTrimType inSideToRoll,
                                const Time& inOffset, const Guid& inMediaType) final;
    Time QuerySlip(const ITrackItemSelectionRef& inSelection, const Time& inOffset, const Guid& inMediaType,
                   ITrackItemGroupRef* outFeedback) final;
    IActionRef CreateSlipAction(const ITrackItemSelectionRef& inSelection, const Time& inOffset,
                                const Guid& inMediaType) final;
    // Works on one item, not on a selection, and takes two times of the same type, the shift
    // before the tail offset.
    IActionRef CreateSlipAndTrimItemAction(const ITrackItemRef& inTrackItem, const Time& inShift,
                                           const Time& inTailOffset) final;
    Time QuerySlide(const ITrackItemSelectionRef& inSelection, const Time& inOffset, const Guid& inMediaType,
                    ITrackItemGroupRef* outFeedback) final;
    IActionRef CreateSlideAction(const ITrackItemSelectionRef& inSelection, const Time& inOffset,
                                 const Guid& inMediaType) final;

    ITrackItemSelectionRef CopyEditableSelection(const ITrackItemSelectionRef& inSelection) final;
    ITrackItemSelectionRef CopyExpandedSelection(const ITrackItemSelectionRef& inSelection) final;
    ITrackItemSelectionRef NormalizeTrimSelection(const ITrackItemSelectionRef& inSelection,
                                                  SequenceTrimType inSide) final;
    ITrackItemSelectionRef NormalizeSelection(const ITrackItemSelectionRef& inSelection, SequenceTrimType inSide) final;
    // The result is signed, unlike a track index, so test it before converting: -1 would become
    // the largest ORX::UInt64. For audio there is only a yes or no, through the reference.
    ORX::SInt64 FindFreeVideoTrack(const ITrackItemSelectionRef& inSelection, bool& outIsAudioTrackFree) final;

    SequenceResult QueryAddTransition(const ITransitionTrackItemRef& inTransition, const Guid& inMediaType,
                                      ORX::UInt64 inTrackIndex, const Time& inTime, bool inIsOneSided,
                                      const Guid& inFrameMediaType, ITrackItemGroupRef* outFeedback) final;
    IActionRef CreateAddTransitionAction(const ITransitionTrackItemRef& inTransition, ORX::UInt64 inTrackIndex,
                                         const Time& inTime, bool inIsOneSided, const Guid& inFrameMediaType) final;
    Time QueryTrimTransition(const ITransitionTrackItemRef& inTransition, SequenceTrimType inSideToTrim,
                             const Time& inOffset, bool inLimitToMedia, const Guid& inFrameMediaType,
                             ITrackItemGroupRef* outFeedback) final;
    Time QuerySlideTransition(const ITransitionTrackItemRef& inTransition, const Time& inOffset, bool inLimitToMedia,
                              const Guid& inFrameMediaType, ITrackItemGroupRef* outFeedback) final;
    // Neither this nor the slide below can be told to limit the offset to the media; only their
    // queries can.
    IActionRef CreateTrimTransitionAction(const ITransitionTrackItemRef& inTransition, SequenceTrimType inSideToTrim,
                                          const Time& inOffset) final;
    IActionRef CreateSlideTransitionAction(const ITransitionTrackItemRef& inTransition, const Time& inOffset) final;

    IActionRef CreateMoveSegmentAction(const ITrackItemRef& inTrackItem,
                                       const ORX::InterfaceRef<IComponentParam>& inParam, const Time& inTime,
                                       double inValueChange) final;
    IActionRef CreateMoveTimeRemapKeyframesAction(const ITrackItemRef& inTrackItem,
                                                  const ORX::InterfaceRef<IKeyframeSelection>& inKeyframeSelection,
                                                  const Time& inOffset, const Time& inShift, const Time& inTailOffset,
                                                  const MF::KeyframeRangeBase& inUnused, bool inKeepItem) final;

    IActionRef CreateAddDVDLayoutTreeAction(const ORX::InterfaceRef<IDVDLayoutTree>& inDVDLayoutTree) final;

private:
    // The constructor is private, so another derived class would not compile, and no editor can be
    // created without a Sequence around it.
    friend class Sequence; // the only one that derives from it
    SequenceEditor() = default;

    // Sequence is incomplete here, so a body that converts to it must stand where its full
    // definition is known.
    ORX::InterfaceRef<Sequence> GetSequence();
};

} // namespace BE
