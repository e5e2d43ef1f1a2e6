// The queries and creators for trim, roll, slip and slide.
#include "BE/Core/ICompoundAction.h"
#include "Clip/Clip.h"
#include "Sequence/Action/ClipItemActions.h"
#include "Sequence/Action/RippleTrimAction.h"
#include "Sequence/Action/TrimActions.h"
#include "Sequence/Query/TrimFeedback.h"
#include "Sequence/Query/TrimQueries.h"

namespace BE {

using kelmediatypes::kTime_Zero;
using kelmediatypes::TickTime;

namespace {

// NormalizeTrimSelection treats every side but head as tail. Without this test a wrong value would
// quietly trim the tail.
void CheckSideToTrim(SequenceTrimType inSideToTrim)
{
    KEL_REQUIRE(inSideToTrim == kSequenceTrimType_Head || inSideToTrim == kSequenceTrimType_Tail);
}

// Gives the edit points for a trim, at most one clip per track and none that is locked. Query and
// creator both go through here, so they work on the same clips. The result can be empty.
TrackItemGroupRef ClipsToTrim(ISequenceEditor& inEditor, const ITrackItemSelectionRef& inSelection,
                              SequenceTrimType inSideToTrim)
{
    KEL_REQUIRE(inSelection != NULL);
    CheckSideToTrim(inSideToTrim);
    return TrackItemGroupRef(inEditor.NormalizeTrimSelection(inSelection, inSideToTrim));
}

// The counterpart for rolls, which goes through NormalizeSelection. That forwards to
// NormalizeTrimSelection, so the rule of one clip per track holds here as well.
TrackItemGroupRef ClipsToRoll(ISequenceEditor& inEditor, const ITrackItemSelectionRef& inSelection,
                              SequenceTrimType inSideToRoll)
{
    KEL_REQUIRE(inSelection != NULL);
    KEL_REQUIRE(inSideToRoll == kSequenceTrimType_Head || inSideToRoll == kSequenceTrimType_Tail);
    return TrackItemGroupRef(inEditor.NormalizeSelection(inSelection, inSideToRoll));
}

// Slip and slide act on whole items, so every unlocked item is kept instead of one edit point per
// track.
TrackItemGroupRef EditableItems(ISequenceEditor& inEditor, const ITrackItemSelectionRef& inSelection)
{
    KEL_REQUIRE(inSelection != NULL);
    return TrackItemGroupRef(inEditor.CopyEditableSelection(inSelection));
}

} // namespace

// Returns the part of inOffset that is legal, for the caller to hand to CreateTrimAction. It
// changes nothing in the sequence.
TickTime SequenceEditor::QueryTrim(const ITrackItemSelectionRef& inSelection, SequenceTrimType inSideToTrim,
                                   const Time& inOffset, const TrimOptions& inOptions, const Guid& inMediaType,
                                   ITrackItemGroupRef* outFeedback)
{
    const TrackItemGroupRef clips = ClipsToTrim(*this, inSelection, inSideToTrim);
    // Happens when all the edit points are locked. Zero says that nothing can be trimmed, and
    // outFeedback is left as it was.
    if (clips->GetItemCount() == 0) return kTime_Zero;
    const Time offset = TrimQuery(GetSequence(), clips, inOffset, inMediaType)
                            .QueryTrimOffset(inSideToTrim, inOptions, TrimQuery::kHeedTailMedia);
    // The feedback is drawn with the legal offset, not the requested one, so it matches what a
    // trim by the returned offset does. It is skipped if the caller passed null.
    if (outFeedback) *outFeedback = ShowTrim(*clips, inSideToTrim, offset);
    return offset;
}

// Doesn't limit the offset; QueryTrim is there for that. A ripple trim gets all the options, a
// plain one only the stretch flag, so a new option has to be passed on separately to reach plain
// trims.
IActionRef SequenceEditor::CreateTrimAction(const ITrackItemSelectionRef& inSelection, SequenceTrimType inSideToTrim,
                                            const Time& inOffset, const TrimOptions& inOptions, const Guid&)
{
    const TrackItemGroupRef clips = ClipsToTrim(*this, inSelection, inSideToTrim);
    if (inOptions.ripple)
        return CreateAction(SequenceRippleTrimItemsAction{GetSequence(), clips, inSideToTrim, inOptions, inOffset});
    return CreateAction(SequenceTrimItemsAction{GetSequence(), clips, inSideToTrim, inOffset, inOptions.stretch});
}

TickTime SequenceEditor::QueryRoll(const ITrackItemSelectionRef& inSelection, SequenceTrimType inSideToRoll,
                                   const Time& inOffset, bool inCheckTransitions, const Guid& inMediaType,
                                   ITrackItemGroupRef* outFeedback)
{
    const TrackItemGroupRef clips = ClipsToRoll(*this, inSelection, inSideToRoll);
    const Time offset =
        TrimQuery(GetSequence(), clips, inOffset, inMediaType).ComputeLegalRollOffset(inSideToRoll, inCheckTransitions);
    // Looking at one.front() alone is enough, because ClipsToRoll leaves a single clip on each
    // track.
    const auto plan = [&](ClipTrack& track, const ClipItems& one) {
        return PlanRoll({track, *one.front(), inSideToRoll});
    };
    if (outFeedback) *outFeedback = ShowMoves(*GetSequence(), *clips, plan, offset);
    return offset;
}

// Takes the offset as given and has no transition check of its own; QueryRoll covers both.
IActionRef SequenceEditor::CreateRollAction(const ITrackItemSelectionRef& inSelection, SequenceTrimType inSideToRoll,
                                            const Time& inOffset, const Guid&)
{
    const TrackItemGroupRef clips = ClipsToRoll(*this, inSelection, inSideToRoll);
    return CreateAction(SequenceRollItemsAction{GetSequence(), clips, inSideToRoll, inOffset});
}

// Limits the offset first, then plans the feedback with PlanSlip, so that the display never shows
// more than the slip can do.
TickTime SequenceEditor::QuerySlip(const ITrackItemSelectionRef& inSelection, const Time& inOffset,
                                   const Guid& inMediaType, ITrackItemGroupRef* outFeedback)
{
    const TrackItemGroupRef items = EditableItems(*this, inSelection);
    const Time offset = TrimQuery(GetSequence(), items, inOffset, inMediaType).QuerySlipOffset();
    if (outFeedback) *outFeedback = ShowMoves(*GetSequence(), *items, PlanSlip, offset);
    return offset;
}

IActionRef SequenceEditor::CreateSlipAction(const ITrackItemSelectionRef& inSelection, const Time& inOffset,
                                            const Guid&)
{
    return CreateAction(SequenceSlipItemsAction{GetSequence(), EditableItems(*this, inSelection), inOffset});
}

// Slips the clip's media, then trims the item's tail as far as is legal. Everything is gathered
// into one compound action, and nothing is performed while it is built.
IActionRef SequenceEditor::CreateSlipAndTrimItemAction(const ITrackItemRef& inTrackItem, const Time& inShift,
                                                       const Time& inTailOffset)
{
    KEL_REQUIRE(inTrackItem != NULL);
    const ICompoundActionRef action = CreateCompoundAction();
    const ClipRef clip(ClipTrackItemRef(inTrackItem)->GetClip());
    // Only when both are zero is there nothing to do; the empty action is returned so that callers
    // can add it unseen. With just one at zero the steps below still run.
    if (inShift == kTime_Zero && inTailOffset == kTime_Zero) return IActionRef(action);

    action->AddAction(clip->CreateMoveInPointAction(inShift));
    // The in point moves by an amount, but the out point is set to a value, read now while the
    // clip is still unchanged. With in at 100, out at 200 and a shift of 10, they become 110 and
    // 210, and the length stays 100.
    action->AddAction(clip->CreateSetOutPointAction(clip->GetOutPoint() + inShift));
    action->AddAction(CreateAction(TrackItemKeepRangeAction{ClipTrackItemRef(inTrackItem)}));

    const ITrackItemSelectionRef selection = ORX::NewInstance<TrackItemSelection>();
    selection->AddItem(inTrackItem);
    // The query runs before the actions above are performed, so it sees the clip with its old in
    // and out points. That is why the media beyond the tail is left out of the limit, while
    // QueryTrim heeds it.
    const TrimQuery query(GetSequence(), ClipsToTrim(*this, selection, kSequenceTrimType_Tail), inTailOffset,
                          kMediaType_Video);
    const Time offset = query.QueryTrimOffset(kSequenceTrimType_Tail, {}, TrimQuery::kIgnoreTailMedia);
    // The legal offset can be smaller than inTailOffset, down to zero, and then no trim is added.
    // The default options serve both query and trim; keep them alike, or the offset won't suit the
    // action.
    if (offset != kTime_Zero)
        action->AddAction(CreateTrimAction(selection, kSequenceTrimType_Tail, offset, {}, kMediaType_Video));
    return IActionRef(action);
}

// Same steps as QuerySlip, with the limit and the plan for a slide.
TickTime SequenceEditor::QuerySlide(const ITrackItemSelectionRef& inSelection, const Time& inOffset,
                                    const Guid& inMediaType, ITrackItemGroupRef* outFeedback)
{
    const TrackItemGroupRef items = EditableItems(*this, inSelection);
    const Time offset = TrimQuery(GetSequence(), items, inOffset, inMediaType).QuerySlideOffset();
    if (outFeedback) *outFeedback = ShowMoves(*GetSequence(), *items, PlanSlide, offset);
    return offset;
}

// The media type matters only to the query, so it is ignored here, as in the creators for trim,
// roll and slip.
IActionRef SequenceEditor::CreateSlideAction(const ITrackItemSelectionRef& inSelection, const Time& inOffset,
                                             const Guid&)
{
    return CreateAction(SequenceSlideItemsAction{GetSequence(), EditableItems(*this, inSelection), inOffset});
}

// The conversion comes before the test, so one check covers both a null argument and a transition
// of another class. The side has to be checked here because no edit points are looked up for a
// transition.
IActionRef SequenceEditor::CreateTrimTransitionAction(const ITransitionTrackItemRef& inTransition,
                                                      SequenceTrimType inSideToTrim, const Time& inOffset)
{
    const TransitionTrackItemRef transition(inTransition);
    KEL_REQUIRE_AS(transition != NULL, "inTransition != NULL");
    CheckSideToTrim(inSideToTrim);
    return CreateAction(SequenceTrimTransitionAction{GetSequence(), transition, inSideToTrim, inOffset});
}

// Moves the transition as a whole, so there is no side to check. The offset goes in as given.
IActionRef SequenceEditor::CreateSlideTransitionAction(const ITransitionTrackItemRef& inTransition,
                                                       const Time& inOffset)
{
    const TransitionTrackItemRef transition(inTransition);
    KEL_REQUIRE_AS(transition != NULL, "inTransition != NULL");
    return CreateAction(SequenceSlideTransitionAction{GetSequence(), transition, inOffset});
}

} // namespace BE
