// The edits of a scene that trim, roll, slip and slide, and their queries.
#include "TestCode/Sequence/Stage.h"

namespace BE {

namespace {

using kelmediatypes::TickTime;

// Asks the editor about the selection.
template <class AskEditor>
Query AskOffset(Stage& inStage, std::string_view inName, FeedbackPoints inPoints, AskEditor inAsk)
{
    // Each query differs just in the editor call it passes in; the selection, the feedback and the
    // printing are handled here.
    return inStage.Ask(inName, [&] {
        // The answer is built first because the editor writes its feedback straight into it while
        // the query runs.
        Stage::Answer answer{.text = {}, .points = inPoints};
        // What the query returns becomes the text, such as "0.5" for the offset, while the
        // feedback travels beside it in the same answer.
        answer.text = inStage.GetPainter().Print(inAsk(*inStage.GetEditor(), inStage.GetSelection(), &answer.feedback));
        return answer;
    });
}

} // namespace

Edit Scene::Trim(SequenceTrimType inSide, double inOffset, TrimOptions inOptions)
{
    // The offset is signed seconds along the timeline: with kTail and -0.5, a clip from 0 to 1
    // ends at 0.5.
    return mStage->Perform("Trim", [&] {
        return mStage->GetEditor()->CreateTrimAction(mStage->GetSelection(), inSide, TickTime(inOffset), inOptions);
    });
}

Edit Scene::Roll(SequenceTrimType inSide, double inOffset)
{
    // A roll moves the cut that two clips share, so one grows by what the other loses and the
    // total length stays.
    return mStage->Perform("Roll", [&] {
        return mStage->GetEditor()->CreateRollAction(mStage->GetSelection(), inSide, TickTime(inOffset));
    });
}

Edit Scene::Slip(double inOffset)
{
    // The outer ends of the slipped clips stay where they are; what changes is the media shown
    // between them.
    return mStage->Perform(
        "Slip", [&] { return mStage->GetEditor()->CreateSlipAction(mStage->GetSelection(), TickTime(inOffset)); });
}

Edit Scene::Slide(double inOffset)
{
    // The neighbours absorb the slide, one growing and the other shrinking, so nothing beyond them
    // moves.
    return mStage->Perform(
        "Slide", [&] { return mStage->GetEditor()->CreateSlideAction(mStage->GetSelection(), TickTime(inOffset)); });
}

Edit Scene::TrimTransition(std::string_view inTransition, SequenceTrimType inSide, double inOffset)
{
    // The transition is found by name, not taken from the selection, and the item has to answer
    // the transition interface for this conversion to yield anything.
    const ITransitionTrackItemRef transition(mStage->FindItem(inTransition));
    return mStage->Perform("TrimTransition", [&] {
        return mStage->GetEditor()->CreateTrimTransitionAction(transition, inSide, TickTime(inOffset));
    });
}

Edit Scene::SlideTransition(std::string_view inTransition, double inOffset)
{
    // As in TrimTransition, the lookup comes before the edit and leaves the selection out of it.
    const ITransitionTrackItemRef transition(mStage->FindItem(inTransition));
    return mStage->Perform("SlideTransition", [&] {
        return mStage->GetEditor()->CreateSlideTransitionAction(transition, TickTime(inOffset));
    });
}

Query Scene::QueryTrim(SequenceTrimType inSide, double inOffset, TrimOptions inOptions)
{
    // Passing kMediaType_Video does not limit the feedback to video: with v0 locked, the lock
    // suite still expects points on a0.
    return AskOffset(*mStage, "QueryTrim", FeedbackPoints::kOld, [&](auto& editor, auto selection, auto feedback) {
        return editor.QueryTrim(selection, inSide, TickTime(inOffset), inOptions, kMediaType_Video, feedback);
    });
}

Query Scene::QueryRoll(SequenceTrimType inSide, double inOffset)
{
    return AskOffset(*mStage, "QueryRoll", FeedbackPoints::kOld, [&](auto& editor, auto selection, auto feedback) {
        return editor.QueryRoll(selection, inSide, TickTime(inOffset), false, kMediaType_Video, feedback);
    });
}

Query Scene::QuerySlip(double inOffset)
{
    // Of the four queries this one alone asks for kShown, and its expected feedback carries media
    // offsets such as "#@0.5" where the others give just times.
    return AskOffset(*mStage, "QuerySlip", FeedbackPoints::kShown, [&](auto& editor, auto selection, auto feedback) {
        return editor.QuerySlip(selection, TickTime(inOffset), kMediaType_Video, feedback);
    });
}

Query Scene::QuerySlide(double inOffset)
{
    return AskOffset(*mStage, "QuerySlide", FeedbackPoints::kOld, [&](auto& editor, auto selection, auto feedback) {
        return editor.QuerySlide(selection, TickTime(inOffset), kMediaType_Video, feedback);
    });
}

} // namespace BE
