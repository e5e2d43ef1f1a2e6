// The creators for razor, insert, lift and extract.
#include "Core/CompoundAction.h"
#include "Sequence/Action/CutActions.h"
#include "Sequence/Action/RippleActions.h"
#include "Sequence/FrameGrid.h"
#include "Sequence/Query/RippleRoom.h"
#include "Sequence/TrackWalk.h"

namespace BE {

namespace {

using kelcore::utility::Guid;
using kelmediatypes::TickTime;

// Razor, lift and extract on a single track or group accept just these two types; a wildcard such
// as kMediaType_Any is refused.
void CheckMediaType(const Guid& inMediaType)
{
    KEL_REQUIRE(inMediaType == kMediaType_Video || inMediaType == kMediaType_Audio);
}

// The media type is checked first, since it selects the track group whose count is read next. With
// 3 tracks the indices 0 to 2 pass. With no tracks every index fails, as the index is unsigned.
void CheckTrack(const SequenceRef& inSequence, const Guid& inMediaType, ORX::UInt64 inTrackIndex)
{
    CheckMediaType(inMediaType);
    KEL_REQUIRE_AS(inTrackIndex < inSequence->GetTrackGroup(inMediaType)->GetClipTrackCount(),
                   "inTrackIndex < GetTrackGroup(inMediaType)->GetClipTrackCount()");
}

// A start of zero is allowed, an empty range isn't: 0 to 1 passes, 5 to 5 fails. Since the end
// lies after a start that isn't negative, it needs no test of its own against zero.
void CheckRange(const TickTime& inStart, const TickTime& inEnd)
{
    KEL_REQUIRE(inStart >= kelmediatypes::kTime_Zero);
    KEL_REQUIRE(inEnd > inStart);
}

// The sign is tested before rounding, because a position just below zero could otherwise round to
// zero and slip through.
TickTime RoundPosition(const SequenceRef& inSequence, const TickTime& inPosition, const Guid& inGrid)
{
    KEL_REQUIRE(inPosition >= kelmediatypes::kTime_Zero);
    return RoundTimeToMediaFrame(inSequence, inPosition, inGrid);
}

// Video is always cut on video frames, whatever alignment the caller asks for. For audio the
// caller's choice decides, so a cut there can use a different grid.
Guid GetGridFor(const Guid& inMediaType, const Guid& inAlignMediaType)
{
    return inMediaType == kMediaType_Video ? kMediaType_Video : inAlignMediaType;
}

} // namespace

// The track is checked before the position is rounded, so a bad media type never gets as far as
// choosing a grid.
IActionRef SequenceEditor::CreateRazorTrackAction(const Guid& inMediaType, ORX::UInt64 inTrackIndex,
                                                  const Time& inPosition, bool inRazorLinkedItems,
                                                  const Guid& inAlignMediaType)
{
    CheckTrack(GetSequence(), inMediaType, inTrackIndex);
    const Time position = RoundPosition(GetSequence(), inPosition, GetGridFor(inMediaType, inAlignMediaType));
    return CreateAction(
        SequenceRazorTrackAction{GetSequence(), inMediaType, inTrackIndex, inRazorLinkedItems, position});
}

// Cuts the whole group, so there is no index to check and the media type alone is enough.
IActionRef SequenceEditor::CreateRazorTrackGroupAction(const Guid& inMediaType, const Time& inPosition,
                                                       const Guid& inAlignMediaType)
{
    CheckMediaType(inMediaType);
    const Time position = RoundPosition(GetSequence(), inPosition, GetGridFor(inMediaType, inAlignMediaType));
    return CreateAction(SequenceRazorTrackGroupAction{GetSequence(), inMediaType, position});
}

// The targets aren't tied to one media type, so GetGridFor can't choose here; GetEditGrid picks a
// grid for the sequence instead.
IActionRef SequenceEditor::CreateRazorActionForTargets(const Time& inPosition, const TrackTargets& inTargets,
                                                       const Guid& inAlignMediaType)
{
    const Time position = RoundPosition(GetSequence(), inPosition, GetEditGrid(*GetSequence(), inAlignMediaType));
    return CreateAction(SequenceRazorAction{GetSequence(), position, inTargets});
}

// The unlocked tracks are worked out now, when the action is made, and not when it is performed.
// The insert, lift and extract creators without targets do the same.
IActionRef SequenceEditor::CreateRazorAction(const Time& inPosition, const Guid& inAlignMediaType)
{
    return CreateRazorActionForTargets(inPosition, TargetUnlockedTracks(*GetSequence()), inAlignMediaType);
}

// The range is checked twice over: as given, where it must not be empty, and again after rounding,
// where it may have become so.
IActionRef SequenceEditor::CreateInsertActionForTargets(const Time& inStart, const Time& inEnd,
                                                        const TrackTargets& inTargets, const Guid& inAlignMediaType)
{
    CheckRange(inStart, inEnd);
    const SequenceRef sequence = GetSequence();
    const Guid grid = GetEditGrid(*sequence, inAlignMediaType);
    // Both ends use the same grid, so that the inserted length is a whole number of its frames.
    const Time start = RoundPosition(sequence, inStart, grid), end = RoundPosition(sequence, inEnd, grid);
    // A short range can shrink to nothing. With frames of 10 ticks, 11 and 13 round to the same
    // frame. The caller then gets an action that does nothing, not null, and needs no special
    // case.
    if (start == end) return ComposeActions({});
    // The transitions between the clips that it parts may be selected.
    return ComposeActions({CreateAction(SequenceInsertAction{sequence, start, end, inTargets}),
                           sequence->CreateRemoveUnattachedItemsAction(true, false)});
}

IActionRef SequenceEditor::CreateInsertAction(const Time& inStart, const Time& inEnd, const Guid& inAlignMediaType)
{
    return CreateInsertActionForTargets(inStart, inEnd, TargetUnlockedTracks(*GetSequence()), inAlignMediaType);
}

// Only the range is tested here; both track indices go into the action as given.
IActionRef SequenceEditor::CreateLiftAVTracksAction(ORX::UInt64 inVideoTrackIndex, ORX::UInt64 inAudioTrackIndex,
                                                    const Time& inStart, const Time& inEnd)
{
    CheckRange(inStart, inEnd);
    return CreateAction(
        SequenceLiftAVTracksAction{GetSequence(), inVideoTrackIndex, inAudioTrackIndex, inStart, inEnd});
}

// Lift and extract pass their times on unrounded, unlike razor and insert. A caller that wants
// frame edges has to round beforehand.
IActionRef SequenceEditor::CreateLiftTrackAction(const Guid& inMediaType, ORX::UInt64 inTrackIndex, const Time& inStart,
                                                 const Time& inEnd)
{
    CheckTrack(GetSequence(), inMediaType, inTrackIndex);
    CheckRange(inStart, inEnd);
    return CreateAction(SequenceLiftTrackAction{GetSequence(), inMediaType, inTrackIndex, inStart, inEnd});
}

IActionRef SequenceEditor::CreateLiftActionForTargets(const Time& inStart, const Time& inEnd,
                                                      const TrackTargets& inTargets)
{
    CheckRange(inStart, inEnd);
    return CreateAction(SequenceLiftAction{GetSequence(), inStart, inEnd, inTargets});
}

IActionRef SequenceEditor::CreateLiftAction(const Time& inStart, const Time& inEnd)
{
    return CreateLiftActionForTargets(inStart, inEnd, TargetUnlockedTracks(*GetSequence()));
}

// Tells whether the range could be closed up by a ripple, without changing anything. Bad arguments
// fail the checks; a locked track or a lack of room is an ordinary result that the caller has to
// read.
SequenceResult SequenceEditor::QueryTrackRange(const Guid& inMediaType, ORX::UInt64 inTrackIndex, const Time& inStart,
                                               const Time& inEnd)
{
    const SequenceRef sequence = GetSequence();
    CheckTrack(sequence, inMediaType, inTrackIndex);
    CheckRange(inStart, inEnd);
    // The lock is reported before the room is computed, so a locked track gives
    // kSequenceResult_LockedObject even if there is no room either.
    if (GetTrack(*sequence, inMediaType, inTrackIndex)->IsLocked()) return kSequenceResult_LockedObject;
    // The offset is how far later items would move, and a move to the left is negative. An offset
    // of -40 means there is room; zero means that nothing can move. The call takes no track, so
    // the answer covers the sequence and not just the track asked about.
    const bool hasRoom = ComputeRippleDeleteOffset(*sequence, inStart, inEnd) < kelmediatypes::kTime_Zero;
    return hasRoom ? kSequenceResult_Ok : kSequenceResult_NoRipple;
}

IActionRef SequenceEditor::CreateExtractAVTracksAction(ORX::UInt64 inVideoTrackIndex, ORX::UInt64 inAudioTrackIndex,
                                                       const Time& inStart, const Time& inEnd)
{
    CheckRange(inStart, inEnd);
    // The inner braces fill a nested part of the action with the same values, in the same order,
    // as the lift action takes. A change to the order of those fields affects both. The other
    // extract creators are built likewise.
    return CreateAction(
        SequenceExtractAVTracksAction{{GetSequence(), inVideoTrackIndex, inAudioTrackIndex, inStart, inEnd}});
}

IActionRef SequenceEditor::CreateExtractTrackAction(const Guid& inMediaType, ORX::UInt64 inTrackIndex,
                                                    const Time& inStart, const Time& inEnd)
{
    CheckTrack(GetSequence(), inMediaType, inTrackIndex);
    CheckRange(inStart, inEnd);
    return CreateAction(SequenceExtractTrackAction{{GetSequence(), inMediaType, inTrackIndex, inStart, inEnd}});
}

IActionRef SequenceEditor::CreateExtractActionForTargets(const Time& inStart, const Time& inEnd,
                                                         const TrackTargets& inTargets)
{
    CheckRange(inStart, inEnd);
    return CreateAction(SequenceExtractAction{{GetSequence(), inStart, inEnd, inTargets}});
}

// Takes the unlocked tracks as targets, so a locked track isn't among those the range is cut from.
IActionRef SequenceEditor::CreateExtractAction(const Time& inStart, const Time& inEnd)
{
    return CreateExtractActionForTargets(inStart, inEnd, TargetUnlockedTracks(*GetSequence()));
}

} // namespace BE
