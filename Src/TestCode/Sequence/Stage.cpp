/*
 * Runs edits and questions against a sequence and checks what they leave behind. Begin comes
 * first: it records the sequence as step 0, and each edit that Perform carries out appends a step
 * with a fresh snapshot. Edit and Query hold an outcome until one of their checks compares it and
 * reports a failure at the line of the test. Undo, Redo and Replay move mPosition through the
 * steps and compare the live sequence with the snapshot recorded there. A snapshot covers
 * pictures, track switches, links, groups and the identity of the items.
 */
#include "TestCode/Sequence/Stage.h"

#include <algorithm>

#include "BE/Core/IUndoStack.h"
#include "BE/Sequence/IFeedbackTrackItem.h"
#include "BE/Sequence/TrackItemSelectionFactory.h"
#include "Sequence/ClipTrack.h"
#include "Sequence/Sequence.h"
#include "TestCode/Sequence/SequenceTestUtils.h"
#include "TestCode/TestExecutor.h"

namespace BE {

struct Query::Outcome {
    std::string name, error, answer;
    Picture feedback;
};

namespace {

using kelmediatypes::TickTime;
using Lines = std::vector<std::string>;

// The text of what it throws, ready to follow a title.
std::string Attempt(const std::function<void()>& inCall)
{
    // An empty text means that nothing was thrown, as the prefix makes the text of a caught
    // exception non-empty. Only types derived from std::exception are caught.
    try {
        inCall();
        return {};
    } catch (const std::exception& error) {
        return std::string("\n  exception: ") + error.what();
    }
}

std::string CompareLines(std::string_view inWhat, const Lines& inExpected, const Lines& inActual)
{
    if (inExpected == inActual) return {};
    const auto print = [&](const char* inTitle, const Lines& inLines) {
        std::string text = "\n  " + std::string(inWhat) + inTitle;
        for (const std::string& line : inLines) text += " {" + line + '}';
        return inLines.empty() ? text + " none" : text;
    };
    return print(" expected ", inExpected) + print(" actual   ", inActual);
}

// Feedback is made of copies, and hosts fetch them by the kind that they copy.
std::string CheckCopies(const ITrackItemGroupRef& inFeedback)
{
    if (!inFeedback) return {};
    std::vector<ITrackItemRef> items;
    inFeedback->GetItems(items);
    // Has to come first, because the loop below treats each item as a feedback item.
    if (!std::ranges::all_of(items, [](const auto& item) { return item->GetType() == kTrackItemType_Feedback; }))
        return "\n  the feedback holds an item that is no copy";
    for (const TrackItemType kind : {kTrackItemType_Clip, kTrackItemType_Transition}) {
        std::vector<ITrackItemRef> expected = items, actual;
        // What is left keeps the order of GetItems, so the group has to hand out the same items in
        // that same order.
        std::erase_if(expected, [&](auto& item) { return IFeedbackTrackItemRef(item)->GetFeedbackType() != kind; });
        inFeedback->GetItemsOfType(kind, actual);
        if (actual != expected) return "\n  the feedback hands out other items when asked by kind";
    }
    return {};
}

bool IsOnNamedTrack(const ITrackItemRef& inItem, std::string_view inTracks)
{
    const TrackName track{inItem->GetMediaType(), inItem->GetTrackIndex()};
    // A bare "v" fits v0, v1 and so on. An empty text fits any track, and otherwise the track has
    // to be listed.
    if (inTracks == "v" || inTracks == "a") return track.ToText().starts_with(inTracks);
    return inTracks.empty() || std::ranges::count(ReadTrackNames(inTracks), track) != 0;
}

} // namespace

TrackTargets ReadTargets(std::string_view inTracks)
{
    TrackTargets targets;
    for (const TrackName& track : ReadTrackNames(inTracks)) {
        // The flags reach just up to the named track, so "a2" gives false, false, true. Names of
        // one media type are not merged but give one entry each.
        targets.push_back({track.mediaType, std::vector<bool>(track.index + 1)});
        targets.back().tracks.back() = true;
    }
    return targets;
}

std::string ToText(SequenceResult inResult)
{
    switch (inResult) {
    case kSequenceResult_Ok: return "Ok";
    case kSequenceResult_NoRoom: return "NoRoom";
    case kSequenceResult_TracksMissing: return "TracksMissing";
    case kSequenceResult_InvalidTime: return "InvalidTime";
    case kSequenceResult_RecursiveNesting: return "RecursiveNesting";
    case kSequenceResult_MediaTypeMismatch: return "MediaTypeMismatch";
    case kSequenceResult_ClipMissing: return "ClipMissing";
    case kSequenceResult_EdgeMissing: return "EdgeMissing";
    case kSequenceResult_LockedObject: return "LockedObject";
    case kSequenceResult_InvalidSelection: return "InvalidSelection";
    case kSequenceResult_NoRipple: return "NoRipple";
    case kSequenceResult_TooLong: return "TooLong";
    }
    return "?";
}

Stage::Stage(Scene& inScene) : mScene(inScene), mExecutor(CreateTestExecutor()) {}

Scene& Stage::Begin(const ISequenceRef& inSequence)
{
    mSequence = inSequence;
    mSelection = nullptr;
    mPainter.SetRates(inSequence->GetVideoFrameRate(), inSequence->GetAudioFrameRate());
    // Empties the undo history, so that it starts level with mPosition at 0.
    mExecutor->ClearUndoStack();
    mSteps = {{"the fixture", {}, Capture()}};
    mPosition = 0;
    return mScene;
}

ITrackItemSelectionRef Stage::Build(const Clips& inClips) const
{
    using namespace SequenceTestUtils;
    const auto create = !inClips.hasAudio  ? CreateTestVideoMasterClip
                        : inClips.hasVideo ? CreateTestAVMasterClip
                                           : CreateTestAudioMasterClip;
    const TickTime inPoint(inClips.inPoint), outPoint = inPoint + TickTime(inClips.duration);
    std::vector<IMasterClipRef> masterClips;
    for (int i = 0; i < inClips.count; ++i) {
        // The media has room for the handles: an in point of 1, a duration of 3 and a tail handle
        // of 2 make 6, of which 1 to 4 is used.
        masterClips.push_back(create(outPoint + TickTime(inClips.tailHandle)));
        if (inClips.inPoint != 0 || inClips.tailHandle != 0)
            SetPoints(masterClips.back(), kMediaType_Any, inPoint, outPoint);
    }
    const auto rate = inClips.hasVideo ? kelmediatypes::kFrameRate_Video30 : kelmediatypes::kFrameRate_Audio48000;
    return TrackItemSelectionFactory::CreateSelection(masterClips, rate, nullptr, true, true, nullptr, false);
}

ITrackItemSelectionRef Stage::Make(const Clips& inClips)
{
    const ITrackItemSelectionRef selection = Build(inClips);
    mPainter.NameNew(ITrackItemGroupRef(selection));
    return selection;
}

ITrackItemSelectionRef Stage::MakeFixture(const Clips& inClips)
{
    const ITrackItemSelectionRef selection = Build(inClips);
    mPainter.NameFixture(ITrackItemGroupRef(selection));
    return selection;
}

std::vector<ITrackItemRef> Stage::FindItems(std::string_view inNames, Where inWhere) const
{
    std::vector<ClipTrackItemRef> clips;
    for (const auto& [mediaType, group] : SequenceRef(mSequence)->GetTrackGroups())
        std::ranges::copy(GetClipItems(group), std::back_inserter(clips));

    std::vector<ITrackItemRef> items;
    for (std::string_view clause : SplitText(inNames, ";")) {
        clause.remove_prefix(std::min(clause.find_first_not_of(' '), clause.size()));
        const std::size_t colon = clause.find(':');
        const std::string_view tracks = clause.substr(0, colon == clause.npos ? 0 : colon);
        // Without a colon, npos + 1 wraps to 0 and the whole clause is read as names.
        for (std::string_view name : SplitText(clause.substr(colon + 1), " ")) {
            const std::string title = "the name " + std::string(name);
            const bool isHead = name.ends_with(".head"), isTail = name.ends_with(".tail");
            if (isHead || isTail) name = name.substr(0, name.rfind('.'));
            const std::size_t at = name.find('@'), countBefore = items.size();
            for (const ClipTrackItemRef& clip : clips) {
                if (mPainter.GetLetter(clip) != name.substr(0, at) || !IsOnNamedTrack(clip, tracks)) continue;
                if (at != name.npos && clip->GetClip()->GetInPoint() != mPainter.ReadTime(name.substr(at + 1)))
                    continue;
                const ITrackItemRef item = isHead ? clip->GetHead() : isTail ? clip->GetTail() : ITrackItemRef(clip);
                // A clip without a transition at that end is passed over. The name fails only if
                // no clip gives an item.
                if (item) items.push_back(item);
            }
            if (items.size() == countBefore) Report(title, " fits no item", inWhere);
        }
    }
    return items;
}

ITrackItemSelectionRef Stage::Pick(std::string_view inNames, Where inWhere) const
{
    const ITrackItemSelectionRef selection = ORX::NewInstance<TrackItemSelection>();
    selection->AddItems(FindItems(inNames, inWhere));
    return selection;
}

ITrackRef Stage::GetTrack(const TrackName& inName) const
{
    return ITrackRef(mSequence->GetTrackGroup(inName.mediaType)->GetClipTrack(inName.index));
}

Stage::State Stage::Capture() const
{
    const SequenceRef sequence(mSequence);
    State state{mPainter.Print(mSequence), {}, {}, {}, {}};
    for (const auto& [mediaType, group] : sequence->GetTrackGroups())
        for (const IClipTrackRef& each : group->GetClipTracks()) {
            const ClipTrackRef track(each);
            track->CollectItems(state.items);
            // Only departures from the usual are spelt out: a plain track is just "v0", another
            // may read "v0 locked muted". As each track has an entry, an added or lost track shows
            // too.
            state.switches.push_back(
                TrackName{mediaType, track->GetIndex()}.ToText() + (track->IsLocked() ? " locked" : "") +
                (track->IsSyncLocked() ? "" : " not sync-locked") + (track->IsMuted() ? " muted" : ""));
        }

    std::vector<LinkRef> links = sequence->GetLinks();
    for (const PersistentGroupRef& group : sequence->GetGroups()) {
        state.groups.push_back(ToText(mPainter.Print(group)));
        state.switches.push_back("a group with " + std::to_string(group->GetLinkCount()) + " links");
        std::ranges::copy(group->GetLinks(), std::back_inserter(links));
    }
    // Links out of groups were appended behind the sequence's own, so the joined list has no order
    // worth checking, and sorting makes it comparable.
    if (!state.groups.empty()) // else the sequence's own order has to be the right one
        std::ranges::stable_sort(
            links, [](const LinkRef& a, const LinkRef& b) { return LinkContainer::CompareByFirstItem(a, b); });
    for (const LinkRef& link : links) state.links.push_back(ToText(mPainter.Print(link)));
    return state;
}

std::string Stage::Describe(const State& inExpected, const State& inActual)
{
    const std::string text = Compare(inExpected.picture, inActual.picture) +
                             CompareLines("tracks", inExpected.switches, inActual.switches) +
                             CompareLines("links", inExpected.links, inActual.links) +
                             CompareLines("groups", inExpected.groups, inActual.groups);
    // Compares the pointers, so an undo that brings back equal-looking but new items is caught.
    // This is reported only if all the text agrees.
    const bool hasSameItems =
        std::ranges::equal(inExpected.items, inActual.items, {}, &ITrackItemRef::Get, &ITrackItemRef::Get);
    return text.empty() && !hasSameItems ? "\n  the items are other objects" : text;
}

void Stage::Report(std::string_view inTitle, std::string_view inDifference, Where inWhere)
{
    // No difference means a pass, so callers hand over a comparison without testing it first.
    // Otherwise this throws, and the code after the call is not run.
    if (inDifference.empty()) return;
    ORX::ThrowTestFailure(std::string(inTitle).append(inDifference).c_str(), inWhere.file_name(), int(inWhere.line()),
                          inWhere.function_name());
}

void Stage::Expect(const ITrackItemGroupRef& inGroup, std::string_view inPicture, Where inWhere) const
{
    Report("the items", Compare(mPainter.Normalise(inPicture), mPainter.Print(inGroup)), inWhere);
}

void Stage::Expect(std::string_view inTitle, const Lines& inActual, std::initializer_list<std::string_view> inPictures,
                   Where inWhere) const
{
    Lines expected;
    for (const std::string_view picture : inPictures) expected.push_back(ToText(mPainter.Normalise(picture)));
    Report("after " + mSteps[mPosition].title, CompareLines(inTitle, expected, inActual), inWhere);
}

Edit Stage::Perform(std::string_view inName, const std::function<IActionRef()>& inCreate)
{
    const std::string title = "edit " + std::to_string(mPosition + 1) + " (" + std::string(inName) + ')';
    // Read before the action runs. A full stack does not grow: at a depth of 5 with 5 steps held,
    // 5 are expected again, not 6.
    const ORX::UInt32 undoCount =
        std::min<ORX::UInt32>(mExecutor->GetUndoCount() + 1, mExecutor->GetUndoStack()->GetMaxUndoDepth());
    // inCreate runs inside Attempt, so an exception while the action is made counts like one while
    // it runs.
    const std::string error = Attempt([&] { mExecutor->ExecuteAction(inCreate()); });
    // No step is recorded here, which is how IsRefused tells a refusal from a success.
    if (!error.empty()) return {*this, title, error};

    // Drops the steps that were undone, as a new edit replaces them: at position 1 of steps 0 to
    // 3, steps 0 and 1 stay and the new one becomes 2.
    mSteps.resize(++mPosition);
    mSteps.push_back({title, {}, Capture()});
    return {*this, title, mExecutor->GetUndoCount() == undoCount ? "" : "\n  it is not one undo step"};
}

Scene& Edit::Succeeds(Where inWhere)
{
    Stage::Report("after " + mTitle, mError, inWhere);
    // Kept so that Replay can report a failure of this step at the line of its check.
    mStage.mSteps[mStage.mPosition].where = inWhere;
    return mStage.GetScene();
}

Scene& Edit::Gives(std::string_view inPicture, Where inWhere)
{
    Scene& scene = Succeeds(inWhere);
    const Picture& before = mStage.mSteps[mStage.mPosition - 1].state.picture;
    Picture expected = mStage.mPainter.Normalise(inPicture);
    // insert leaves existing keys alone: a named track keeps the picture given, and an unnamed one
    // is expected to be as before.
    expected.insert(before.begin(), before.end());
    const Picture& actual = mStage.GetState().picture;
    std::string difference = Compare(expected, actual, &before);
    for (const auto& [track, words] : actual)
        if (!expected.contains(track)) difference += "\n  " + track.ToText() + " is new, and not named";
    Stage::Report("after " + mTitle, difference, inWhere);
    return scene;
}

Scene& Edit::IsRefused(Where inWhere)
{
    // The title includes the edit's number, so an earlier edit of the same name is not mistaken
    // for this one.
    if (mStage.mSteps[mStage.mPosition].title == mTitle) Stage::Report(mTitle, " was not refused", inWhere);
    Stage::Report("after the refusal of " + mTitle,
                  Stage::Describe(mStage.mSteps[mStage.mPosition].state, mStage.Capture()), inWhere);
    return mStage.GetScene();
}

Query Stage::Ask(std::string_view inName, const std::function<Answer()>& inAsk)
{
    const auto outcome = std::make_shared<Query::Outcome>();
    outcome->name = inName;
    // Kept apart because the result of Attempt overwrites the error once the call returns.
    std::string flaw;
    outcome->error = Attempt([&] {
        const Answer answer = inAsk();
        flaw = CheckCopies(answer.feedback);
        outcome->answer = answer.text;
        outcome->feedback = mPainter.Print(answer.feedback, answer.points);
    });
    // A question has to leave the sequence as it was, so the live state is compared with the
    // current step.
    outcome->error += flaw + Describe(mSteps[mPosition].state, Capture());
    return {*this, outcome};
}

Scene& Query::Gives(std::string_view inAnswer, std::string_view inFeedback, Where inWhere)
{
    const Painter& painter = mStage.GetPainter();
    // Comes first, since after an exception the answer may be empty, and its mismatch would hide
    // the cause.
    Stage::Report("after " + mOutcome->name, mOutcome->error, inWhere);
    Stage::Report(mOutcome->name, CompareLines("answer", {painter.NormaliseWord(inAnswer)}, {mOutcome->answer}),
                  inWhere);
    // Empty means that the feedback is not checked, not that none is expected.
    if (!inFeedback.empty())
        Stage::Report("feedback of " + mOutcome->name, Compare(painter.Normalise(inFeedback), mOutcome->feedback),
                      inWhere);
    return mStage.GetScene();
}

void Stage::Travel(const std::string& inTitle, void (IExecutor::*inMove)(ORX::UInt32), std::size_t inTarget,
                   Where inWhere)
{
    Report(inTitle, Attempt([&] { std::invoke(inMove, *mExecutor, 1); }), inWhere);
    mPosition = inTarget;
    Report(inTitle, Describe(mSteps[mPosition].state, Capture()), inWhere);
}

void Stage::Undo(Where inWhere)
{
    Travel("after undo of " + mSteps.at(mPosition).title, &IExecutor::Undo, mPosition - 1, inWhere);
}
void Stage::Redo(Where inWhere)
{
    // Named after the step being entered; at() throws std::out_of_range when there is none.
    Travel("after redo of " + mSteps.at(mPosition + 1).title, &IExecutor::Redo, mPosition + 1, inWhere);
}

// Goes back as far as the executor allows, then forward to the last step, with a comparison at
// each stop: three edits make six. A limited undo depth can end the way back before the fixture.
void Stage::Replay()
{
    while (mPosition > 0 && mExecutor->CanUndo()) Undo(mSteps[mPosition].where);
    while (mPosition + 1 < mSteps.size()) Redo(mSteps[mPosition + 1].where);
}

} // namespace BE
