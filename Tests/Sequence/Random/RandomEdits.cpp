/*
 * Turns a kind of edit and some dice into a plan: a function that creates the action and, for many
 * kinds, a judge that compares the states before and after it. PlanEdit finds the kind in a table
 * and runs the Planner method listed there, which draws its arguments, may ask the editor's query
 * for an answer, and fills the plan. Planning executes no action; the caller creates and executes
 * it, then hands two snapshots to the judge. A plan left without a create function means that
 * nothing suitable was found. The order of the draws is part of the outcome, so moving one changes
 * what a seed stands for. The footage and the weighted choice of a kind are here too.
 */
#include "Sequence/Random/RandomEdits.h"

#include "BE/Clip/ITimeRemapping.h"
#include "BE/Component/IKeyframeSelection.h"
#include "BE/Sequence/TrackFactory.h"
#include "Component/TestKeyframes.h"
#include "Sequence/Random/Chooser.h"
#include "Sequence/Random/Judges.h"
#include "Sequence/TrackGroup.h"
#include "TestCode/Sequence/SequenceTestUtils.h"

namespace BE::Test {

namespace {

using kelmediatypes::kTime_Zero;

// Empty targets aim at no track. The targets of a media type need an entry for every track index
// that is asked for, since at() throws beyond the end.
bool IsTarget(const TrackTargets& inTargets, const TrackName& inTrack)
{
    return std::ranges::any_of(inTargets, [&](const TrackTarget& target) {
        return target.mediaType == inTrack.mediaType && target.tracks.at(inTrack.index);
    });
}

// The tracks that are cut make room at the start. The others that move along keep their clips whole.
void Open(FrameArrays& ioFrames, const Snapshot& inBefore, const TickTime& inStart, const TickTime& inEnd,
          const std::function<bool(const Snapshot::Track&)>& inIsCut)
{
    for (const Snapshot::Track& track : inBefore.tracks) {
        // Locked tracks are neither opened nor made loose, so the check expects them exactly as
        // before.
        if (track.isLocked) continue;
        // A sync-locked track that is not cut moves only whole clips, so the width of its gaps
        // cannot be told from the range alone. Tracks that are neither cut nor sync-locked stay
        // under the strict comparison.
        if (inIsCut(track))
            ioFrames.Open(track.name, inStart, inEnd);
        else if (track.isSyncLocked)
            ioFrames.IgnoreGaps(track.name);
    }
}

// One function for each kind of edit: it asks the query, and leaves the creator and the judge in the plan.
class Planner : Chooser {
public:
    // The chooser writes into the text of the plan, so every choice that is said ends up in the
    // log of the run.
    Planner(CuttingRoom& ioRoom, Dice& ioDice, PlannedEdit& ioPlan)
        : Chooser(ioRoom, ioDice, ioPlan.text), mPlan(ioPlan), mEditor(mSequence)
    {}

    void Overwrite() { Add(false); }
    void InsertClips() { Add(true); }

    // Plans a move only if the query approves it. The judge leans on the feedback of that query
    // and on the sum of lengths.
    void Move()
    {
        const ITrackItemSelectionRef chosen = Select();
        const ITrackItemSelectionRef expanded = mEditor->CopyExpandedSelection(chosen);
        if (ITrackItemGroupRef(expanded)->GetItemCount() == 0) return;
        // If expanding added nothing to the sequence's own selection, that very object is passed
        // on, so the move also gets tried with the selection that the sequence itself holds.
        // Otherwise the expanded copy is used.
        const bool isOwn = chosen == mSequence->GetTrackItemSelection() &&
                           TrackItemGroupRef(chosen)->GetTrackItems() == TrackItemGroupRef(expanded)->GetTrackItems();
        const ITrackItemSelectionRef items = isOwn ? chosen : expanded;
        const TickTime offset = Offset();
        const int video = TrackOffset("video"), audio = TrackOffset("audio");
        const bool insert = Flag("insert", 3), atFirstItem = Flag("atFirstItem", 4), ripple = Flag("ripple", 4),
                   lockOthers = Flag("lockOthers", 4);
        const Guid grid = Grid();
        ITrackItemGroupRef feedback;
        // A result other than zero is a refusal, and the plan stays empty.
        if (mEditor->QueryMoveItems(items, offset, video, audio, insert, atFirstItem, grid, true, nullptr, &feedback))
            return;
        Do(&ISequenceEditor::CreateMoveItemsAction, items, offset, video, audio, insert, atFirstItem, ripple,
           lockOthers, grid);
        // Measured now, because the judge runs after the move, when the same items may have other
        // lengths.
        const TickTime oldLength = SumOfLengths(items);
        mPlan.judge = [=](const Snapshot& before, const Snapshot& after) {
            // The query is not told about ripple, so its feedback cannot foretell where the items
            // land with it.
            if (!ripple) CheckLanding(feedback);
            // Compares what lies beside the moved items. With 100 in all before, and items that
            // shrink from 30 to 28 on landing, at least 98 must be left: 98 - 28 is 100 - 30.
            Demand(!insert || SumOfLengths(after) - SumOfLengths(items) >= SumOfLengths(before) - oldLength,
                   "an insert loses nothing");
        };
    }

    // Unlike new clips, copies bring transitions and groups, lie on several tracks and may be shorter than a frame.
    void Paste()
    {
        // The clone leaves the selected items where they are, and only the copies are added.
        const ITrackItemSelectionRef copies = mEditor->CopyExpandedSelection(Select())->DeepClone();
        if (ITrackItemGroupRef(copies)->GetItemCount() == 0) return;
        const TickTime offset = Offset();
        const int video = TrackOffset("video"), audio = TrackOffset("audio");
        const TrackTargets targets = mDice.OneIn(4) ? Targets() : TrackTargets();
        const bool insert = Flag("insert", 2), atFirstItem = Flag("atFirstItem", 4), lockOthers = Flag("lockOthers", 4);
        const Guid grid = Grid();
        // False as soon as one clip is shorter than half a frame. At 25 frames a second that is
        // less than 20 ms, so a clip of 15 ms makes the answer NoRoom acceptable below.
        const bool keepsAll = !TrackItemGroupRef(copies)->AnyItemMatches([&](const ITrackItemRef& item) {
            return item->GetType() == kTrackItemType_Clip && item->GetDuration() < TickTime(1, mRate) / 2;
        });
        ITrackItemGroupRef feedback;
        const SequenceResult result =
            mEditor->QueryAddItems(copies, offset, video, audio, insert, atFirstItem, grid, true, nullptr, &feedback);
        Demand(result == kSequenceResult_Ok || (result == kSequenceResult_NoRoom && !keepsAll), "copies can be added");
        Do(&ISequenceEditor::CreateAddItemsAction, copies, offset, video, audio, targets, insert, atFirstItem,
           lockOthers, grid);
        mPlan.judge = [=](const Snapshot& before, const Snapshot& after) {
            // There may be no feedback when the query found no room. The plan still does not allow
            // a refusal, so the edit must not throw even then.
            if (feedback) CheckLanding(feedback);
            Demand(!insert || SumOfLengths(after) - SumOfLengths(copies) >= SumOfLengths(before),
                   "an insert loses nothing");
        };
    }

    // These are refused late, when tracks have been locked and room has been made.
    void AddWhatCannotLand()
    {
        // The selection is passed without the cloning that Paste does, so the items are not new to
        // the sequence.
        const ITrackItemSelectionRef items = Flag("a lone transition", 2) ? MakeLoneTransition() : Select();
        if (ITrackItemGroupRef(items)->GetItemCount() == 0) return;
        const TickTime time = Position();
        const bool insert = Flag("insert", 2), lockOthers = Flag("lockOthers", 2);
        Do(&ISequenceEditor::CreateAddItemsActionWithoutTargets, items, time, 0, 0, insert, false, lockOthers,
           kMediaType_Video);
        // Either outcome is accepted. After a refusal the caller checks that the sequence is
        // unchanged.
        mPlan.mayBeRefused = true;
    }

    // Tries all the forms of the razor. Whatever the form, cuts may appear but the picture must
    // not change, on frames or off them.
    void Razor()
    {
        const TickTime time = Position();
        const Guid grid = Grid();
        // The single track takes both 4 and 5, and so two rolls in five.
        switch (mDice.From(1, 5)) {
        case 1: Do(&ISequenceEditor::CreateRazorAction, time, grid); break;
        case 2: Do(&ISequenceEditor::CreateRazorActionForTargets, time, Targets(), grid); break;
        case 3: Do(&ISequenceEditor::CreateRazorTrackGroupAction, MediaType(), time, grid); break;
        default: {
            const TrackName track = NameOf(*Track());
            Do(&ISequenceEditor::CreateRazorTrackAction, track.mediaType, track.index, time, Flag("linked", 2), grid);
        }
        }
        mPlan.judge = [](const Snapshot& before, const Snapshot& after) {
            CheckOrigins(before, after);
            for (const Snapshot::Track& track : before.tracks) {
                // The track is used without asking whether it was found, because a razor removes
                // no tracks.
                const auto [start, end] = FindChangedTimes(track, *after.FindTrack(track));
                Demand(start == end, "a razor keeps what is seen");
            }
        };
    }

    void InsertGap()
    {
        const auto [start, end] = Range();
        const Guid grid = Grid();
        const bool hasTargets = mDice.OneIn(2);
        // Without targets the judge takes every track as cut. Open still passes over the locked
        // ones.
        const TrackTargets targets = hasTargets ? Targets() : AllTracks();
        if (hasTargets)
            Do(&ISequenceEditor::CreateInsertActionForTargets, start, end, targets, grid);
        else
            Do(&ISequenceEditor::CreateInsertAction, start, end, grid);
        // Off the frames the content of a single frame cannot be foretold, so only the sum of
        // lengths is judged then.
        const bool isOnFrames = IsOnFrames({start, end}, grid);
        // The judge runs when the planner is gone. The rate is therefore copied by name: a plain
        // mRate in the body would reach through a dead this pointer. The other judges copy the
        // rate and the feedback for the same reason.
        mPlan.judge = [=, rate = mRate, start = start, end = end](const Snapshot& before, const Snapshot& after) {
            // Clips may be split by the gap, but the pieces together are as long as before.
            Demand(SumOfLengths(after) == SumOfLengths(before), "an insert loses nothing");
            if (!isOnFrames) return;
            FrameArrays frames(before, rate);
            Open(frames, before, start, end, [&](const auto& track) { return IsTarget(targets, track.name); });
            frames.Check(after);
        };
    }

    // What is left must play its source at the same times as before, whatever the range. On frames
    // the judge also expects exactly the cleared range to be empty, on targeted tracks that are
    // not locked.
    void Lift()
    {
        const auto [start, end] = Range();
        const TrackTargets targets =
            ClearRange(start, end, &ISequenceEditor::CreateLiftAction, &ISequenceEditor::CreateLiftActionForTargets,
                       &ISequenceEditor::CreateLiftTrackAction, &ISequenceEditor::CreateLiftAVTracksAction);
        const bool isOnFrames = IsOnFrames({start, end});
        mPlan.judge = [=, rate = mRate, start = start, end = end](const Snapshot& before, const Snapshot& after) {
            CheckOrigins(before, after);
            if (!isOnFrames) return;
            FrameArrays frames(before, rate);
            for (const Snapshot::Track& track : before.tracks)
                if (!track.isLocked && IsTarget(targets, track.name)) frames.Clear(track.name, start, end);
            frames.Check(after);
        };
    }

    void Extract()
    {
        const auto [start, end] = Range();
        // The answer is not used. The query is asked because PlanEdit reports it if it throws.
        mEditor->QueryTrackRange(kMediaType_Video, 0, start, end);
        // The tracks aimed at are not needed, as there is no judge here. Only the checks that the
        // caller makes after every edit apply.
        ClearRange(start, end, &ISequenceEditor::CreateExtractAction, &ISequenceEditor::CreateExtractActionForTargets,
                   &ISequenceEditor::CreateExtractTrackAction, &ISequenceEditor::CreateExtractAVTracksAction);
    }

    void Remove()
    {
        const ITrackItemSelectionRef items = Select();
        if (ITrackItemGroupRef(items)->GetItemCount() == 0) return;
        std::vector<std::pair<TickTime, TickTime>> offsets;
        // Both queries are asked only for whether they throw; their answers do not enter the plan.
        mEditor->QueryRippleDelete(items, true);
        mEditor->GetRippleDeleteOffsets(items, offsets);
        Do(mEditor->CreateRemoveItemsAction(items, Flag("ripple", 2)));
    }

    void RemoveUses()
    {
        const int source = mDice.From(0, int(mRoom.sources.size()) - 1);
        // Sources are told by letter: index 0 is A and index 2 is C.
        Say(std::string("of ") + char('A' + source));
        const Guid mediaType = mDice.OneIn(2) ? kMediaType_Any : MediaType();
        Do(&ISequenceEditor::CreateDeleteChildClipsAction, mRoom.sources[source], mediaType, Flag("ripple", 2));
        // This lifts the caller's rule that items on locked tracks keep their times.
        mPlan.reachesLockedTracks = true;
    }

    void Trim() { TrimWith({.stretch = Flag("stretch", 5)}); }
    void RippleTrim()
    {
        // The flags in the braces are drawn in the order in which they are written, which the
        // language guarantees for such a list.
        TrimWith({.ripple = true,
                  .fillGapsFirst = Flag("fillGapsFirst", 3),
                  .carryNextItem = Flag("carryNextItem", 3),
                  .noRipple = Flag("noRipple", 8),
                  .stretch = Flag("stretch", 6),
                  .limitByTransitions = Flag("limitByTransitions", 2)});
    }

    // The offset is put to the query before the action is made, so the feedback belongs to the
    // same items and side.
    void Roll()
    {
        const ITrackItemSelectionRef items = Select();
        const SequenceTrimType side = Side();
        const bool checkTransitions = Flag("checkTransitions", 2);
        const Guid grid = Grid();
        const TickTime offset = Ask([&](const TickTime& request) {
            return mEditor->QueryRoll(items, side, request, checkTransitions, grid, &mFeedback);
        });
        Do(mEditor->CreateRollAction(items, side, offset));
        ExpectFeedback(kKeepsOrigins);
    }

    void Slip() { MoveRuns(&ISequenceEditor::QuerySlip, &ISequenceEditor::CreateSlipAction); }
    void Slide() { MoveRuns(&ISequenceEditor::QuerySlide, &ISequenceEditor::CreateSlideAction); }

    // There is no query to ask, and no refusal is allowed for: the edit has to cope with any two
    // offsets.
    void SlipAndTrim()
    {
        const ClipTrackItemRef clip = Clip();
        if (!clip) return;
        const TickTime shift = Offset(), tailOffset = Offset();
        Do(&ISequenceEditor::CreateSlipAndTrimItemAction, clip, shift, tailOffset);
    }

    // Dragging all keyframes but the first changes the speed of the first stretch, and the length of the source.
    void BendSpeedCurve()
    {
        const ClipTrackItemRef clip = Clip();
        if (!clip) return;
        const IComponentParamRef curve(clip->GetClip()->GetTimeRemapping()->GetSpeedParam());
        std::vector<TickTime> times;
        curve->GetKeyframeTimes(kelmediatypes::kTime_Min, kelmediatypes::kTime_Max, times);
        const TickTime offset = Offset(), shift = Offset(), tailOffset = Offset();
        // There must be a second keyframe, and after the shift it must still lie behind the first.
        // With keyframes at 0 and 10, an offset of -9 is fine, while -10 would put both at 0 and
        // the step is given up.
        if (times.size() < 2 || times[1] + offset <= times[0]) return;
        const IKeyframeSelectionRef keyframes = KeyframeSelectionFactory::CreateSelection(curve);
        // The first keyframe stays unselected and holds its place.
        for (const TickTime& time : std::span(times).subspan(1)) keyframes->Select(time);
        Do(mEditor->CreateMoveTimeRemapKeyframesAction(clip, keyframes, offset, shift, tailOffset,
                                                       MF::KeyframeRange<double, MF::Keyframe<double>>(),
                                                       Flag("keepItem", 2)));
    }

    // Two times in three the transition goes to a cut between two clips, which random places would
    // seldom hit. Otherwise any clip will do, at its start or its end.
    void AddTransition()
    {
        const bool isAtCut = !mDice.OneIn(3);
        // The clip has no transition at its tail yet, and another clip lies right at its end.
        const auto hasPlainCut = [&](const ITrackItemRef& item) {
            return !ClipTrackItemRef(item)->GetTail() &&
                   mSequence->GetTrackOf(TrackItemInfo(item))->FindClipAt(item->GetEnd());
        };
        const ITrackItemRef clip =
            Item(kTrackItemType_Clip, Frames(0, kBusyFrames), isAtCut ? TrackItemFilter(hasPlainCut) : AllTrackItems);
        if (!clip) return;
        // At a cut it is always the end, since the filter looked only at that side. The head is
        // not even drawn then.
        const TickTime time = !isAtCut && Flag("head", 2) ? clip->GetStart() : clip->GetEnd();
        // Now and then a transition that is already in use is taken. If there is none, or it is of
        // the other media type, a new one is made.
        ITransitionTrackItemRef transition(Flag("taking", 8) ? Item(kTrackItemType_Transition) : nullptr);
        if (!transition || ITrackItemRef(transition)->GetMediaType() != clip->GetMediaType())
            transition = MakeTransition(clip->GetMediaType());
        const bool isOneSided = Flag("oneSided", 6);
        const Guid grid = Grid();
        // The result is passed over, but the feedback is kept for the judge, which checks clips as
        // well as transitions, as both may change.
        mEditor->QueryAddTransition(transition, clip->GetMediaType(), clip->GetTrackIndex(), time, isOneSided, grid,
                                    &mFeedback);
        Do(&ISequenceEditor::CreateAddTransitionAction, transition, clip->GetTrackIndex(), time, isOneSided, grid);
        mPlan.judge = [feedback = mFeedback](auto&, auto&) {
            CheckTimes(feedback);
            CheckTimes(feedback, kTrackItemType_Transition);
        };
    }

    void MoveTransition()
    {
        const TransitionTrackItemRef transition(Item(kTrackItemType_Transition));
        if (!transition) return;
        const bool slides = Flag("slide", 2), limitToMedia = Flag("limitToMedia", 2);
        // Drawn for a slide too, which does not use it, so the draws that follow are the same for
        // both forms.
        const SequenceTrimType side = Side();
        const Guid grid = Grid();
        const TickTime offset = Ask([&](const TickTime& request) {
            return slides ? mEditor->QuerySlideTransition(transition, request, limitToMedia, grid, &mFeedback)
                          : mEditor->QueryTrimTransition(transition, side, request, limitToMedia, grid, &mFeedback);
        });
        if (slides)
            Do(&ISequenceEditor::CreateSlideTransitionAction, transition, offset);
        else
            Do(&ISequenceEditor::CreateTrimTransitionAction, transition, side, offset);
        // If the request was taken instead of the answer, the feedback shows another offset than
        // the one in the edit, and there is nothing to hold the result against.
        if (!mPlan.mayBeRefused)
            mPlan.judge = [feedback = mFeedback](auto&, auto&) { CheckTimes(feedback, kTrackItemType_Transition); };
    }

    void Link()
    {
        // Clips that already have a link are offered only in rooms that link twice. The caller
        // passes the same flag to its check of links and groups.
        const ITrackItemSelectionRef clips = SelectSeveral(
            [&](const ITrackItemRef& clip) { return mRoom.linksTwice || !mSequence->GetLink(clip, true); });
        if (clips) Do(&ISequenceEditor::CreateLinkAction, clips);
    }

    void Unlink()
    {
        const ClipTrackItemRef clip = Clip();
        // Without a clip, or with a clip that has no link, the plan stays empty.
        if (const auto link = clip ? mSequence->GetLink(clip, false) : nullptr)
            Do(&ISequenceEditor::CreateUnlinkAction, link);
    }

    void Group()
    {
        if (const auto clips = SelectSeveral(AllTrackItems)) Do(&ISequenceEditor::CreateGroupAction, clips);
    }

    void Ungroup()
    {
        const ITrackItemGroupRef items(Select());
        if (items->GetItemCount() > 0) Do(&ISequenceEditor::CreateUngroupAction, items);
    }

    void ChangeClip()
    {
        const ClipTrackItemRef item = Clip();
        if (!item) return;
        if (Flag("mute", 4))
            Do(item->CreateSetMutedAction(!item->IsMuted()));
        else if (Flag("reverse", 4))
            Do(item->GetClip()->CreateSetPlayBackwardsAction(!item->GetClip()->GetPlayBackwards()));
        else
            Do(item->CreateSetPlaybackSpeedAction(Speed()));
    }

    void SwitchTrack()
    {
        const ClipTrackRef track = Track();
        if (Flag("mute", 6))
            Do(track->CreateSetMutedAction(!track->IsMuted()));
        else if (Flag("sync lock", 2))
            Do(track->CreateSetSyncLockedAction(!track->IsSyncLocked()));
        else
            Do(track->CreateSetLockedAction(!track->IsLocked()));
        // Set for the mute as well. The caller then compares no lock states at all for this edit.
        mPlan.setsLocks = true;
    }

    // Tracks are removed only while there are at least three of the type, so this edit never
    // brings the count below two. Above three the lower number passed to the flag pulls it back
    // towards the usual count.
    void AddOrRemoveTrack()
    {
        constexpr std::size_t kUsualCount = 3;
        const TrackName name = NameOf(*Track());
        const ITrackGroupRef group = mSequence->GetTrackGroup(name.mediaType);
        if (group->GetClipTrackCount() >= kUsualCount &&
            Flag("remove", group->GetClipTrackCount() > kUsualCount ? 1 : 2))
            return Do(&ISequenceEditor::CreateRemoveClipTrackAction, name.mediaType, name.index);
        // Drawn for video tracks too, where it has no effect.
        const auto layout = Flag("mono", 4) ? MF::kAudioChannelType_Mono : MF::kAudioChannelType_Stereo;
        const IClipTrackRef track = name.mediaType == kMediaType_Video
                                        ? TrackFactory::CreateVideoClipTrack(group->GetFrameRate())
                                        : TrackFactory::CreateAudioClipTrack(layout, group->GetFrameRate(),
                                                                             TrackGroupRef(group)->GetSourceFactory());
        if (Flag("append", 3)) return Do(&ISequenceEditor::CreateAppendClipTrackAction, track);
        Do(&ISequenceEditor::CreateInsertClipTrackAction, track, name.index);
    }

    void AddOrRemoveSubMix()
    {
        const IAudioTrackGroupRef group(mSequence->GetTrackGroup(kMediaType_Audio));
        // A submix is always removed from the front, so index 0 exists whenever there is one.
        if (group->GetNumSubMixTracks() > 0 && Flag("remove", 2)) return Do(group->CreateRemoveSubMixTrackAction(0));
        Do(group->CreateAppendSubMixTrackAction(
            TrackFactory::CreateAudioMixTrack(MF::kAudioChannelType_Stereo, mSequence->GetAudioFrameRate(), nullptr)));
    }

    // Works on the sequence inside the last source. Clips that use it are affected without being
    // edited themselves, which puts the cut lists of the outer sequence to the test.
    void ChangeNestedSequence()
    {
        const ClipTrackRef track = GetAllTracks(*mRoom.nested).front();
        if (Flag("mute", 4)) return Do(track->CreateSetMutedAction(!track->IsMuted()));
        const ISequenceEditorRef editor(mRoom.nested);
        // The end builds on the start: 5 and a length of 3 give the range from 5 to 8.
        const TickTime start = Say("at", Frames(0, 20)), end = Say("to", start + Frames(1, 4));
        if (Flag("lift", 3))
            Do(editor->CreateLiftAction(start, end));
        else if (Flag("extract", 2))
            Do(editor->CreateExtractAction(start, end));
        else
            Do(editor->CreateInsertAction(start, end, kMediaType_Video));
    }

private:
    // Names the argument of ExpectFeedback. A slip shifts the source beneath its clip, so MoveRuns
    // passes the opposite.
    static constexpr bool kKeepsOrigins = true;

    // The arguments are taken and captured as copies, because the action is created after the
    // planner is gone. The editor is copied by name for the same reason. The creator is called by
    // the caller, which can treat its exception as a refusal.
    template <class... Parameters>
    void Do(IActionRef (ISequenceEditor::*inCreate)(Parameters...), std::decay_t<Parameters>... inArguments)
    {
        mPlan.create = [=, editor = mEditor] { return std::invoke(inCreate, *editor, inArguments...); };
    }
    // Here the action exists before the plan is returned. If its creator throws, PlanEdit reports
    // a broken rule, even where a refusal would be allowed.
    void Do(const IActionRef& inAction)
    {
        mPlan.create = [=] { return inAction; };
    }

    // As a rule the answer of the query. Now and then the request itself, which the edit may refuse.
    TickTime Ask(const std::function<TickTime(const TickTime&)>& inQuery)
    {
        const TickTime request = Offset(), answer = inQuery(request);
        // An answer may fall short of the request but not turn around. For a request of 5, both 3
        // and 0 are fine and -1 is not.
        Demand(request >= kTime_Zero ? answer >= kTime_Zero : answer <= kTime_Zero,
               "an answer does not point against the request");
        if (!Flag("unasked", 8)) return Say("granted", answer);
        // The feedback was made for the answer, so this flag also tells ExpectFeedback to set no
        // judge.
        mPlan.mayBeRefused = true;
        return request;
    }

    // To be called after Ask, which may set the flag that is read here.
    void ExpectFeedback(bool inKeepsOrigins)
    {
        if (mPlan.mayBeRefused) return;
        mPlan.judge = [=, feedback = mFeedback](const Snapshot& before, const Snapshot& after) {
            CheckTimes(feedback);
            if (inKeepsOrigins) CheckOrigins(before, after);
        };
    }

    // Both forms share the draws, the query and the judge. The judge builds the expected frames
    // from the state before and compares them with the state after.
    void Add(bool inInsert)
    {
        bool isOnFrames = false;
        const ITrackItemSelectionRef clips = MakeClips(isOnFrames);
        const TickTime time = Position();
        const int video = TrackOffset("video"), audio = TrackOffset("audio");
        const TrackTargets targets = mDice.OneIn(4) ? Targets() : TrackTargets();
        const bool atFirstItem = inInsert && Flag("atFirstItem", 3), lockOthers = Flag("lockOthers", 5);
        const Guid grid = Grid();
        ITrackItemGroupRef feedback;
        // New clips must be accepted at every position, track offset and grid that the dice give.
        Demand(mEditor->QueryAddItems(clips, time, video, audio, inInsert, atFirstItem, grid, true, nullptr,
                                      &feedback) == kSequenceResult_Ok,
               "new clips can be added");
        Do(&ISequenceEditor::CreateAddItemsAction, clips, time, video, audio, targets, inInsert, atFirstItem,
           lockOthers, grid);

        // The source comes from the item itself, while its place and track come from the feedback.
        // The list is made now, before the edit changes the items.
        std::vector<std::pair<TrackName, Snapshot::Clip>> landed;
        ForEachFeedback(feedback, kTrackItemType_Clip, [&](const ITrackItem& shown, const TrackItemRef& item) {
            Snapshot::Clip clip = Describe(*ClipTrackItemRef(item));
            clip.start = shown.GetStart();
            clip.end = shown.GetEnd();
            landed.emplace_back(TrackName{shown.GetMediaType(), shown.GetTrackIndex()}, clip);
        });
        // Both the clips and the position have to fit the frames before a comparison frame by
        // frame makes sense.
        isOnFrames &= IsOnFrames({time}, grid);

        mPlan.judge = [=, rate = mRate](const Snapshot& before, const Snapshot& after) {
            CheckLanding(feedback);
            // Equality holds here, unlike in Paste. The new clips are measured after the edit, as
            // they landed, so if 20 were added to 100 the sum must be 120.
            Demand(!inInsert || SumOfLengths(after) - SumOfLengths(clips) == SumOfLengths(before),
                   "an insert loses nothing");
            if (!isOnFrames || atFirstItem) return;

            const auto getsClips = [&](const Snapshot::Track& track) {
                return feedback->ContainsTrack(track.name.index, track.name.mediaType);
            };
            // Locked tracks stay out. With lockOthers only the tracks that receive clips take
            // part, even if others are targets or sync-locked.
            const auto takesPart = [&](const Snapshot::Track& track) {
                return !track.isLocked && (!lockOthers || getsClips(track));
            };
            FrameArrays frames(before, rate);
            for (const Snapshot::Track& track : before.tracks) {
                const bool isTarget = IsTarget(targets, track.name);
                if (!takesPart(track)) continue;
                // A targeted track is cleared over the whole length even if no clip lands on it.
                if (!inInsert && isTarget) frames.Clear(track.name, time, feedback->GetEnd());
                // An insert also makes room on sync-locked tracks. With clips from 10 to 25, each
                // of these tracks opens at 10 and has room up to 25.
                if (inInsert && (isTarget || track.isSyncLocked || getsClips(track)))
                    frames.Open(track.name, time, feedback->GetEnd());
            }
            // Painted last, or clearing and opening would work on the new clips as well.
            for (const auto& [track, clip] : landed) frames.Paint(track, clip);
            frames.Check(after);
        };
    }

    // In one of the four forms that lift and extract have. Answers the tracks that it is aimed at.
    TrackTargets ClearRange(const TickTime& inStart, const TickTime& inEnd, auto inAll, auto inTargets, auto inOne,
                            auto inPair)
    {
        // The roll of 4 has no case and goes on below the switch, to the pair. The answer lets the
        // judge know which tracks to expect cleared.
        switch (mDice.From(1, 4)) {
        case 1: Do(inAll, inStart, inEnd); return AllTracks();
        case 2: {
            const TrackTargets targets = Targets();
            Do(inTargets, inStart, inEnd, targets);
            return targets;
        }
        case 3: {
            const TrackName one = NameOf(*Track());
            Do(inOne, one.mediaType, one.index, inStart, inEnd);
            return TargetsIf([&](const TrackName& track) { return track == one; });
        }
        }
        const TrackName video = NameOf(*FindTrack(kMediaType_Video, mDice));
        const TrackName audio = NameOf(*FindTrack(kMediaType_Audio, mDice));
        Say("the pair " + video.ToText() + ' ' + audio.ToText());
        Do(inPair, video.index, audio.index, inStart, inEnd);
        return TargetsIf([&](const TrackName& track) { return track == video || track == audio; });
    }

    // Takes the options by value, since it adds ignoreMedia to them.
    void TrimWith(TrimOptions inOptions)
    {
        const ITrackItemSelectionRef items = Select();
        const SequenceTrimType side = Side();
        const Guid grid = Grid();
        // Stretched clips are not bound by the length of their media, except when the head is
        // trimmed with ripple. Stretch with ripple gives true at the tail and false at the head.
        inOptions.ignoreMedia = inOptions.stretch && !(inOptions.ripple && side == kSequenceTrimType_Head);
        const TickTime offset = Ask([&](const TickTime& request) {
            return mEditor->QueryTrim(items, side, request, inOptions, grid, &mFeedback);
        });
        Do(mEditor->CreateTrimAction(items, side, offset, inOptions));
        // A trim with ripple gets no judge. A stretch changes which source time is seen where, so
        // the origins are compared only without it.
        if (!inOptions.ripple) ExpectFeedback(!inOptions.stretch);
        // With noRipple even a granted offset may be refused. The |= keeps a permission that Ask
        // has already given.
        mPlan.mayBeRefused |= inOptions.noRipple;
    }

    // Slip and slide have queries and creators of the same shape, so they share this and differ
    // only in the two member pointers.
    void MoveRuns(auto inQuery, auto inCreate)
    {
        const ITrackItemSelectionRef items = Select();
        const Guid grid = Grid();
        const TickTime offset = Ask(
            [&](const TickTime& request) { return std::invoke(inQuery, *mEditor, items, request, grid, &mFeedback); });
        Do(inCreate, items, offset, grid);
        ExpectFeedback(!kKeepsOrigins);
    }

    PlannedEdit& mPlan;
    const ISequenceEditorRef mEditor;
    // Holds what the last query showed. Judges need their own copy, since this member goes away
    // with the planner.
    ITrackItemGroupRef mFeedback;
};

// A weight of 0 to furnish keeps a kind out of the first steps of a run.
struct Kind {
    const char* name;
    void (Planner::*plan)();
    int weight, weightToFurnish = 0;
};

// An EditKind is an index into this table, so adding, moving or reweighting a row changes what
// every seed leads to. The weights add up to 132, of which transitions have 22, one draw in six.
// To furnish they have 10 of 16.
constexpr Kind kKinds[] = {
    {"overwrite", &Planner::Overwrite, 6, 4},
    {"insert", &Planner::InsertClips, 4},
    {"move", &Planner::Move, 12},
    {"paste", &Planner::Paste, 4},
    {"add what cannot land", &Planner::AddWhatCannotLand, 1},
    {"razor", &Planner::Razor, 5},
    {"insert a gap", &Planner::InsertGap, 2},
    {"lift", &Planner::Lift, 4},
    {"extract", &Planner::Extract, 5},
    {"remove", &Planner::Remove, 4},
    {"remove the uses", &Planner::RemoveUses, 1},
    {"trim", &Planner::Trim, 6},
    {"ripple trim", &Planner::RippleTrim, 10},
    {"roll", &Planner::Roll, 6},
    {"slip", &Planner::Slip, 6},
    {"slide", &Planner::Slide, 6},
    {"slip and trim", &Planner::SlipAndTrim, 1},
    {"bend a speed curve", &Planner::BendSpeedCurve, 1},
    {"add a transition", &Planner::AddTransition, 22, 10},
    {"move a transition", &Planner::MoveTransition, 5},
    {"link", &Planner::Link, 4, 1},
    {"unlink", &Planner::Unlink, 1},
    {"group", &Planner::Group, 3, 1},
    {"ungroup", &Planner::Ungroup, 2},
    {"change a clip", &Planner::ChangeClip, 2},
    {"switch a track", &Planner::SwitchTrack, 4},
    {"add or remove a track", &Planner::AddOrRemoveTrack, 2},
    {"add or remove a submix", &Planner::AddOrRemoveSubMix, 1},
    {"change the nested sequence", &Planner::ChangeNestedSequence, 2},
};

} // namespace

// The order matters: the caller fills the nested sequence from the first entry, which therefore
// needs video.
std::vector<MediaFile> ListFootage(const kelmediatypes::FrameRate& inRate)
{
    using namespace kelmediatypes;
    // The film keeps 24 frames a second whatever the rate of the sequence, so one source has
    // frames that do not match the tracks. The still is given no duration.
    const VideoFormat video{.rate = inRate}, film{.rate = kFrameRate_Film24}, still{.rate = inRate, .isStill = true};
    const AudioFormat mono{.channelType = MF::kAudioChannelType_Mono};
    return {
        {.path = u"/A", .duration = TickTime(40, inRate), .video = video},
        {.path = u"/B", .duration = TickTime(200, inRate), .video = video},
        {.path = u"/C", .duration = TickTime(2.0), .video = film},
        {.path = u"/D", .duration = TickTime(60, inRate), .video = video, .audio = kNone},
        {.path = u"/E", .duration = TickTime(2.0), .video = kNone},
        {.path = u"/F", .duration = TickTime(3.0), .video = kNone, .audio = AudioFormat{kFrameRate_Audio44100}},
        {.path = u"/G", .duration = TickTime(2.0), .video = video, .audio = mono},
        {.path = u"/H", .duration = TickTime(4.0), .video = video, .audio = mono, .audioStreamCount = 3},
        {.path = u"/I", .video = still, .audio = kNone},
    };
}

// Puts as many lots into the list as the kind has weight, then draws one. To furnish, overwriting
// has 4 lots of 16, a quarter of the draws, and a kind without weight has no lot at all.
EditKind ChooseEditKind(Dice& ioDice, bool inOnlyToFurnish)
{
    std::vector<EditKind> lots;
    for (EditKind kind = 0; kind < std::size(kKinds); ++kind)
        lots.insert(lots.end(), std::size_t(inOnlyToFurnish ? kKinds[kind].weightToFurnish : kKinds[kind].weight),
                    kind);
    return ioDice.Of(lots);
}

PlannedEdit PlanEdit(CuttingRoom& ioRoom, EditKind inKind, Dice& ioDice)
{
    // The text starts with the name of the kind, and the planner adds its choices.
    PlannedEdit plan{kKinds[inKind].name};
    Planner planner(ioRoom, ioDice, plan);
    try {
        std::invoke(kKinds[inKind].plan, planner);
    } catch (const std::exception& error) {
        // The text then holds the choices made up to the exception, which shows how far the
        // planning got.
        throw BrokenRule{"a query does not throw", plan.text + ": " + error.what()};
    }
    return plan;
}

} // namespace BE::Test
