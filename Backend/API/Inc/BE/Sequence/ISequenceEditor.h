#pragma once
#include "BE/Sequence/ITrackGroup.h"
#include "BE/Sequence/ITrackItemSelection.h"
#include "BE/Sequence/SequenceResult.h"
#include "BE/Sequence/SequenceTrimType.h"
#include "BE/Sequence/TrackTargets.h"
#include "BE/Sequence/TrimOptions.h"

namespace MF {
class KeyframeRangeBase;
}

namespace BE {

struct IComponentParam;
struct IDVDLayoutTree;
struct IKeyframeSelection;
struct IMasterClip;

// The edits of a sequence, which answers this interface. A query tells whether an edit can be made, or how far; a
// creator returns it as one action. Neither changes anything. Ask first: where the query refuses, the action can do
// nothing, and report a success.
//
// Edits leave locked tracks as they are. On these, three still change the items that they are given, and no others:
// CreateMoveItemsAction, CreateDeleteChildClipsAction and CreateSlipAndTrimItemAction. Without targets an edit works on
// all tracks that are not locked, unless it adds items.
//
// A ripple moves the clips that begin later, and sound that begins before its picture goes along with that. It does so
// on the tracks of the edit and on those with a sync lock.
//
// A gap closes only as far as the next clip has room on every track that is not locked, even on those without a sync
// lock. With four seconds of room on one track and two on another, the film moves up by two.
struct ISequenceEditor : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ISequenceEditor, "277f0eea-1177-44a2-8a8d-bdd3b4862b5d")
    using Time = kelmediatypes::TickTime;
    using Guid = kelcore::utility::Guid;

    // Tracks. A sequence has one group for each media type. No edit changes their order: see ITrackGroup. A parameter
    // that names a track, such as that of a matte, keeps its number: see kControlType_Track.
    virtual IActionRef CreateAddTrackGroupAction(const ITrackGroupRef& inTrackGroup) = 0;
    virtual IActionRef CreateAppendClipTrackAction(const IClipTrackRef& inTrack) = 0;
    virtual IActionRef CreateInsertClipTrackAction(const IClipTrackRef& inTrack, ORX::UInt64 inIndex) = 0;
    virtual IActionRef CreateRemoveClipTrackAction(const Guid& inMediaType, ORX::UInt64 inIndex) = 0;

    // Razor:  |   A   |  ->  | A | A'|
    // The cut falls on the nearest frame: of video if video is cut or, with targets, if the sequence has any; else of
    // the alignment type. New pieces are in the group of the old ones, and linked with those that are cut in the same
    // call: if a clip is cut alone, its new piece has no link. In a whole track group they are in no group either.
    virtual IActionRef CreateRazorTrackAction(const Guid& inMediaType, ORX::UInt64 inTrackIndex, const Time& inPosition,
                                              bool inRazorLinkedItems, const Guid& inAlignMediaType) = 0;
    virtual IActionRef CreateRazorTrackGroupAction(const Guid& inMediaType, const Time& inPosition,
                                                   const Guid& inAlignMediaType) = 0;
    virtual IActionRef CreateRazorActionForTargets(const Time& inPosition, const TrackTargets& inTargets,
                                                   const Guid& inAlignMediaType) = 0;
    virtual IActionRef CreateRazorAction(const Time& inPosition, const Guid& inAlignMediaType) = 0;

    // Insert:  |   A   | B |  ->  | A |     | A'| B |
    // The targets are cut as by the razor. They and all sync-locked tracks make room.
    virtual IActionRef CreateInsertActionForTargets(const Time& inStart, const Time& inEnd,
                                                    const TrackTargets& inTargets, const Guid& inAlignMediaType) = 0;
    virtual IActionRef CreateInsertAction(const Time& inStart, const Time& inEnd, const Guid& inAlignMediaType) = 0;

    // Lift:  |  A  | B |  C  |  ->  | A |       | C |
    // Video loses every frame that the range touches, except in the form for one track.
    virtual IActionRef CreateLiftAVTracksAction(ORX::UInt64 inVideoTrackIndex, ORX::UInt64 inAudioTrackIndex,
                                                const Time& inStart, const Time& inEnd) = 0;
    virtual IActionRef CreateLiftTrackAction(const Guid& inMediaType, ORX::UInt64 inTrackIndex, const Time& inStart,
                                             const Time& inEnd) = 0;
    virtual IActionRef CreateLiftActionForTargets(const Time& inStart, const Time& inEnd,
                                                  const TrackTargets& inTargets) = 0;
    virtual IActionRef CreateLiftAction(const Time& inStart, const Time& inEnd) = 0;

    // Extract:  |  A  | B |  C  |  ->  | A | C |
    // A lift with a ripple. Times between two frames of video leave a gap: round them first. The form for two tracks
    // moves only those that are sync-locked.
    //
    // The query is for a gap that the user wants to close. While clips lie in the range, it answers
    // kSequenceResult_NoRipple, although an extract would succeed.
    virtual SequenceResult QueryTrackRange(const Guid& inMediaType, ORX::UInt64 inTrackIndex, const Time& inStart,
                                           const Time& inEnd) = 0;
    virtual IActionRef CreateExtractAVTracksAction(ORX::UInt64 inVideoTrackIndex, ORX::UInt64 inAudioTrackIndex,
                                                   const Time& inStart, const Time& inEnd) = 0;
    virtual IActionRef CreateExtractTrackAction(const Guid& inMediaType, ORX::UInt64 inTrackIndex, const Time& inStart,
                                                const Time& inEnd) = 0;
    virtual IActionRef CreateExtractActionForTargets(const Time& inStart, const Time& inEnd,
                                                     const TrackTargets& inTargets) = 0;
    virtual IActionRef CreateExtractAction(const Time& inStart, const Time& inEnd) = 0;

    // Remove:  | A | B | C |  ->  | A |   | C |   or, with a ripple,   | A | C |
    virtual SequenceResult QueryRippleDelete(const ITrackItemSelectionRef& inSelection, bool inCheckRipple) = 0;
    // Appends, for each stretch that the selected clips cover, its start and the negative offset that would close it.
    // The ripple itself can move the film by another distance, which is known only when it has.
    virtual void GetRippleDeleteOffsets(const ITrackItemSelectionRef& inSelection,
                                        std::vector<std::pair<Time, Time>>& ioOffsets) = 0;
    virtual IActionRef CreateRemoveItemsAction(const ITrackItemSelectionRef& inSelection, bool inRipple,
                                               ORX::UInt64 inUnused = 0) = 0;
    // Removes the items that play the master clip, from locked tracks too. Takes kMediaType_Any.
    virtual IActionRef CreateDeleteChildClipsAction(const ORX::InterfaceRef<IMasterClip>& inMasterClip,
                                                    const Guid& inMediaType, bool inRipple) = 0;

    // Add and move:  |   A   |   B   |  ->  | A |  X  | B |   or, as an insert,   | A |  X  | A'|   B   |
    // The offsets count from where the items are. The first item lands on a frame: of video if the selection has any,
    // else of the media type. Items that are bound for a locked or a missing track, and sound for a track of another
    // layout, such as mono for stereo, go to the next one that takes them, or to a new one.
    // The two queries are the same. They use neither inInsertAtFirstItem nor outUnused. Both outputs may be null. The
    // feedback holds the new places of the items, and not what they will cover: ask IClipTrack::GetItemsInRange.
    virtual SequenceResult QueryAddItems(const ITrackItemSelectionRef& inSelection, const Time& inOffset,
                                         ORX::SInt64 inVideoTrackOffset, ORX::SInt64 inAudioTrackOffset, bool inInsert,
                                         bool inInsertAtFirstItem, const Guid& inMediaType, bool inCheckNesting,
                                         ORX::ORXUnknownRef* outUnused, ITrackItemGroupRef* outFeedback) = 0;
    virtual SequenceResult QueryMoveItems(const ITrackItemSelectionRef& inSelection, const Time& inOffset,
                                          ORX::SInt64 inVideoTrackOffset, ORX::SInt64 inAudioTrackOffset, bool inInsert,
                                          bool inInsertAtFirstItem, const Guid& inMediaType, bool inCheckNesting,
                                          ORX::ORXUnknownRef* outUnused, ITrackItemGroupRef* outFeedback) = 0;
    // Puts the items themselves on the tracks, so they must lie on none. An overwrite clears its whole span on the
    // targets, and elsewhere only what its items cover.
    //
    // An insert cuts the targets, the tracks of its items, and each track with a sync lock, even if its target is
    // false. Music there gets a gap. To spare it, put it on the last tracks, and pass a list of targets that is too
    // short to reach them. Then it runs on, and later clips on its tracks move.
    //
    // With inInsertAtFirstItem the new items first fill the gap up to the next clip. With inLockUnselectedTracks,
    // tracks that get no new item do not change.
    virtual IActionRef CreateAddItemsAction(const ITrackItemSelectionRef& inSelection, const Time& inOffset,
                                            ORX::SInt64 inVideoTrackOffset, ORX::SInt64 inAudioTrackOffset,
                                            const TrackTargets& inTargets, bool inInsert, bool inInsertAtFirstItem,
                                            bool inLockUnselectedTracks, const Guid& inMediaType) = 0;
    // The same with every track listed, each with false. So an insert cuts the music on every track with a sync lock.
    virtual IActionRef CreateAddItemsActionWithoutTargets(const ITrackItemSelectionRef& inSelection,
                                                          const Time& inOffset, ORX::SInt64 inVideoTrackOffset,
                                                          ORX::SInt64 inAudioTrackOffset, bool inInsert,
                                                          bool inInsertAtFirstItem, bool inLockUnselectedTracks,
                                                          const Guid& inMediaType) = 0;
    // Links and groups survive. It takes what it is given, from locked tracks too: see CopyExpandedSelection. The
    // offset counts before inRippleDelete closes the gap. If the items go to other tracks, inLockUnselectedTracks has
    // no effect.
    virtual IActionRef CreateMoveItemsAction(const ITrackItemSelectionRef& inSelection, const Time& inOffset,
                                             ORX::SInt64 inVideoTrackOffset, ORX::SInt64 inAudioTrackOffset,
                                             bool inInsert, bool inInsertAtFirstItem, bool inRippleDelete,
                                             bool inLockUnselectedTracks, const Guid& inMediaType) = 0;

    // Links and groups, as ISequence makes them.
    virtual IActionRef CreateLinkAction(const ITrackItemSelectionRef& inSelection) = 0;
    virtual IActionRef CreateUnlinkAction(const ITrackItemGroupRef& inLink) = 0;
    virtual IActionRef CreateGroupAction(const ITrackItemSelectionRef& inSelection) = 0;
    virtual IActionRef CreateUngroupAction(const ITrackItemGroupRef& inGroup) = 0;

    // Trim, roll, slip and slide. A query answers as much of the offset as the media and the neighbours allow, on the
    // frames of the video if any is selected, else on those of the media type. If asked, it shows the items as they
    // would be. The edits take their offset as it is, and fail if a clip would lose its length or cover another.
    // They accept the media type of their query, and don't use it.
    //
    // A query takes microseconds, even in a film of 50,000 clips. With all of them selected, a slip or a move takes 0.3
    // s: ask only when the user lets go.

    // Trim:  | A |  B  | C |  ->  | A | B |  | C |   or, with a ripple,   | A | B | C |
    // Trims one clip of each track: of the selected ones the earliest at its head, or the latest at its tail. With
    // nothing to trim, the query hands out no feedback.
    virtual Time QueryTrim(const ITrackItemSelectionRef& inSelection, SequenceTrimType inSideToTrim,
                           const Time& inOffset, const TrimOptions& inOptions, const Guid& inMediaType,
                           ITrackItemGroupRef* outFeedback) = 0;
    virtual IActionRef CreateTrimAction(const ITrackItemSelectionRef& inSelection, SequenceTrimType inSideToTrim,
                                        const Time& inOffset, const TrimOptions& inOptions,
                                        const Guid& inMediaType = kMediaType_Any) = 0;
    // The same two with their options in a row.
    Time QueryTrim(const ITrackItemSelectionRef& inSelection, SequenceTrimType inSideToTrim, const Time& inOffset,
                   bool inRipple, bool, bool, bool inLimitByTransitions, bool, bool inIgnoreMedia,
                   const Guid& inMediaType, ITrackItemGroupRef* outFeedback)
    {
        const TrimOptions options{
            .ripple = inRipple, .limitByTransitions = inLimitByTransitions, .ignoreMedia = inIgnoreMedia};
        return QueryTrim(inSelection, inSideToTrim, inOffset, options, inMediaType, outFeedback);
    }
    IActionRef CreateTrimAction(const ITrackItemSelectionRef& inSelection, SequenceTrimType inSideToTrim,
                                const Time& inOffset, bool inRipple, bool inFillGapsFirst, bool inCarryNextItem,
                                bool inNoRipple, bool inStretch, const Guid& inMediaType)
    {
        const TrimOptions options{inRipple, inFillGapsFirst, inCarryNextItem, inNoRipple, inStretch};
        return CreateTrimAction(inSelection, inSideToTrim, inOffset, options, inMediaType);
    }

    // Roll:  | A | B |  ->  |  A  |B|        At the same clips as a trim. With inCheckTransitions the cut stops where a
    // transition over it would run out of footage.
    virtual Time QueryRoll(const ITrackItemSelectionRef& inSelection, SequenceTrimType inSideToRoll,
                           const Time& inOffset, bool inCheckTransitions, const Guid& inMediaType,
                           ITrackItemGroupRef* outFeedback) = 0;
    virtual IActionRef CreateRollAction(const ITrackItemSelectionRef& inSelection, SequenceTrimType inSideToRoll,
                                        const Time& inOffset, const Guid& inMediaType = kMediaType_Any) = 0;

    // Slip:  | cde | mno |  ->  | bcde | mn |        Selected clips that touch slip as one. Their outer edges stay, and
    // the cuts between them move along with the pictures: to the right for a positive offset. To keep these cuts, slip
    // each clip by an action of its own.
    virtual Time QuerySlip(const ITrackItemSelectionRef& inSelection, const Time& inOffset, const Guid& inMediaType,
                           ITrackItemGroupRef* outFeedback) = 0;
    virtual IActionRef CreateSlipAction(const ITrackItemSelectionRef& inSelection, const Time& inOffset,
                                        const Guid& inMediaType = kMediaType_Any) = 0;
    // Moves the in and the out point by the shift, and trims the tail as far as it has room, whatever the media.
    virtual IActionRef CreateSlipAndTrimItemAction(const ITrackItemRef& inTrackItem, const Time& inShift,
                                                   const Time& inTailOffset) = 0;

    // Slide:  | A | B | C |  ->  |  A  | B |C|
    virtual Time QuerySlide(const ITrackItemSelectionRef& inSelection, const Time& inOffset, const Guid& inMediaType,
                            ITrackItemGroupRef* outFeedback) = 0;
    virtual IActionRef CreateSlideAction(const ITrackItemSelectionRef& inSelection, const Time& inOffset,
                                         const Guid& inMediaType = kMediaType_Any) = 0;

    // Selections. Each copy is without the items on locked tracks.
    virtual ITrackItemSelectionRef CopyEditableSelection(const ITrackItemSelectionRef& inSelection) = 0;
    // For a move: with the links and groups among the items, and exactly the transitions all of whose clips it holds.
    virtual ITrackItemSelectionRef CopyExpandedSelection(const ITrackItemSelectionRef& inSelection) = 0;
    // The clips that a trim of that side works on. The two are the same.
    virtual ITrackItemSelectionRef NormalizeTrimSelection(const ITrackItemSelectionRef& inSelection,
                                                          SequenceTrimType inSide) = 0;
    virtual ITrackItemSelectionRef NormalizeSelection(const ITrackItemSelectionRef& inSelection,
                                                      SequenceTrimType inSide) = 0;
    // A video track for one clip that is to take the place of the selected ones, which may be one above the last; or
    // -1 when they have no video. The flag tells whether their sound has one unlocked track to itself.
    virtual ORX::SInt64 FindFreeVideoTrack(const ITrackItemSelectionRef& inSelection, bool& outIsAudioTrackFree) = 0;

    // Transitions. Those of video keep to its frames, those of sound to the frames of the given type.
    // The time is that of a cut, or up to a hundredth of a second later. If there is a transition already, the new one
    // gets its start, end and alignment: for another length remove the old one first. Where the query refuses, the
    // action changes nothing, and is a step of undo all the same.
    //
    // A transition goes along when its cut is rolled. One between two clips is gone when they no longer touch, and one
    // at the edge of a single clip stays. A razor cut inside it ends it there.
    virtual SequenceResult QueryAddTransition(const ITransitionTrackItemRef& inTransition, const Guid& inMediaType,
                                              ORX::UInt64 inTrackIndex, const Time& inTime, bool inIsOneSided,
                                              const Guid& inFrameMediaType, ITrackItemGroupRef* outFeedback) = 0;
    virtual IActionRef CreateAddTransitionAction(const ITransitionTrackItemRef& inTransition, ORX::UInt64 inTrackIndex,
                                                 const Time& inTime, bool inIsOneSided,
                                                 const Guid& inFrameMediaType) = 0;
    // How much of an offset is possible. An end moves only over a clip, and never past the cut.
    virtual Time QueryTrimTransition(const ITransitionTrackItemRef& inTransition, SequenceTrimType inSideToTrim,
                                     const Time& inOffset, bool inLimitToMedia, const Guid& inFrameMediaType,
                                     ITrackItemGroupRef* outFeedback) = 0;
    virtual Time QuerySlideTransition(const ITransitionTrackItemRef& inTransition, const Time& inOffset,
                                      bool inLimitToMedia, const Guid& inFrameMediaType,
                                      ITrackItemGroupRef* outFeedback) = 0;
    // One end of a transition moves, or both do. Its cut stays.
    virtual IActionRef CreateTrimTransitionAction(const ITransitionTrackItemRef& inTransition,
                                                  SequenceTrimType inSideToTrim, const Time& inOffset) = 0;
    virtual IActionRef CreateSlideTransitionAction(const ITransitionTrackItemRef& inTransition,
                                                   const Time& inOffset) = 0;

    // Keyframes.
    virtual IActionRef CreateMoveSegmentAction(const ITrackItemRef& inTrackItem,
                                               const ORX::InterfaceRef<IComponentParam>& inParam, const Time& inTime,
                                               double inValueChange) = 0;
    // Moves the selected keyframes of a speed curve. Then, unless the item is to stay as it is, slips and trims it.
    virtual IActionRef
    CreateMoveTimeRemapKeyframesAction(const ITrackItemRef& inTrackItem,
                                       const ORX::InterfaceRef<IKeyframeSelection>& inKeyframeSelection,
                                       const Time& inOffset, const Time& inShift, const Time& inTailOffset,
                                       const MF::KeyframeRangeBase& inUnused, bool inKeepItem) = 0;

    // The disc.
    virtual IActionRef CreateAddDVDLayoutTreeAction(const ORX::InterfaceRef<IDVDLayoutTree>& inDVDLayoutTree) = 0;
};
using ISequenceEditorRef = ORX::InterfaceRef<ISequenceEditor>;

} // namespace BE
