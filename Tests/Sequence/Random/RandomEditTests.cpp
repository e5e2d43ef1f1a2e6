// Runs of random edits, each followed by every check that holds for all of them. For a longer search:
//
//     VELMORA_RANDOM_SEED=7 VELMORA_RANDOM_EDITS=1000000 SequenceTests --gtest_filter='RandomEdits.*'
#include <gtest/gtest.h>

#include "BE/Clip/MasterClipFactory.h"
#include "BE/Sequence/TrackItemSelectionFactory.h"
#include "BE/Sequence/TrackMessages.h"
#include "Core/CompoundAction.h"
#include "Sequence/ClipTrack.h"
#include "Sequence/Random/Judges.h"
#include "Sequence/Random/RandomEdits.h"
#include "Support/DocumentTexts.h"
#include "Support/TestCutlists.h"
#include "Support/TestMedia.h"
#include "Support/TestNode.h"
#include "TestCode/Sequence/SequenceTestUtils.h"

namespace BE::Test {
namespace {

using namespace kelmediatypes;

// Steps 0 to 19 draw from the furnishing weights alone, so a run first gets clips, transitions,
// links and groups before edits that need such items are drawn.
constexpr std::size_t kStepsPerRun = 100, kStepsToFurnish = 20;

// A step keeps a seed instead of arguments, because the arguments depend on what lies in the
// sequence when its turn comes. It can therefore still be played when earlier steps have been left
// out, though it may then choose other items.
struct Step {
    EditKind kind;
    ORX::UInt32 seed;
};

// A step may find nothing to work on, and then it counts as neither.
struct Tally {
    // Refused also counts the edits that were made to fail on purpose.
    ORX::UInt32 made = 0, refused = 0;
};

// Execute composes this behind the real action, so that the exception comes in a transaction that
// already holds the work of the edit, all of which has to be taken back.
struct FailingAction {
    void Commit(ITransaction&) const { throw std::runtime_error("The edit is to fail."); }
};

// One document, from empty tracks on.
class Run {
public:
    // The frame rate is drawn first because the tracks, the footage and the painter are all set up
    // with it. Another order of draws here would give every seed a different room.
    Run(ORX::UInt32 inSeed, Tally& ioTally) : mTally(ioTally)
    {
        Dice dice(inSeed);
        // PAL stands twice in the list to double its weight.
        const FrameRate rate = dice.Of({kFrameRate_VideoPAL, kFrameRate_VideoPAL, kFrameRate_VideoNTSC});
        mRoom.percentBetweenFrames = dice.Of({0, 10, 50});
        mRoom.linksTwice = dice.OneIn(5);
        mRoom.painter.SetRates(rate, kFrameRate_Audio48000);
        mRoom.sequence = AddSequence(rate, 3);
        mRoom.nested = AddSequence(rate, 1);
        AddSources(rate);
        // The fixtures were made by actions on the same document. Without clearing them, Undo
        // could go back behind the first entry of mStates.
        mDocument->ClearUndoStack();
        // With a short history, dropped steps release their items while the run goes on.
        mDocument->GetUndoStack()->SetMaxUndoDepth(dice.OneIn(2) ? 3 : kStepsPerRun);

        mDocument->Add(mListener);
        // A later message from the same track replaces the earlier one, so the last range that a
        // track announces has to cover its whole change.
        mListener->onChildMessage = [this](const ORX::Message& inMessage) {
            if (const auto* changed = ORX::MessageAs<TrackChangedMessage>(inMessage))
                mHeard[changed->subject.Get()] = {changed->start, changed->end};
        };
        // This is state 0, with mPosition at 0. Each edit that is made adds the state it leads to.
        mStates.emplace_back(*mRoom.sequence);
    }

    // Only an edit that was made is undone and redone at once, since nothing else leaves a new
    // step on the undo stack. At the end the whole remaining history is walked back and forth.
    void Play(const std::vector<Step>& inSteps)
    {
        for (const Step& step : inSteps) {
            Dice dice(step.seed);
            // Going back leaves steps to redo, so the next edit also has to cope with a history
            // that it cuts off.
            if (dice.OneIn(25)) GoBack(dice.From(1, 3));
            if (Edit(step.kind, dice)) {
                Undo();
                Redo();
            }
        }
        CheckSaving();
        // The loops go by what the document offers, not by mPosition: with a depth of 3 the walk
        // back may end well above state 0.
        Log("undo and redo all");
        while (mDocument->CanUndo()) Undo();
        while (mDocument->CanRedo()) Redo();
    }

    // Until this is called no picture is drawn before an edit. ShortenRun plays many runs and
    // needs none of them.
    void KeepPictures() { mKeepsPictures = true; }
    std::string Tell() const { return mLog + "\nbefore the last edit" + mPictureBefore + "\nat the end" + Draw(); }

private:
    SequenceRef AddSequence(const FrameRate& inRate, ORX::UInt64 inTrackCount)
    {
        const SequenceRef sequence(SequenceTestUtils::CreateSequence(inRate));
        SequenceTestUtils::CreateClipTracks(sequence, kMediaType_Video, inTrackCount, inRate);
        SequenceTestUtils::CreateClipTracks(sequence, kMediaType_Audio, inTrackCount, kFrameRate_Audio48000);
        mDocument->Add(sequence);
        mDocument->ExecuteAction(sequence->CreateSetInUseAction(true));
        return sequence;
    }

    void AddSources(const FrameRate& inRate)
    {
        for (const MediaFile& file : ListFootage(inRate))
            mRoom.sources.push_back(MasterClipFactory::CreateMasterClip({MakeMedia(file)}, {}));
        mDocument->ExecuteAction(mRoom.nested->CreateAddItemsActionWithoutTargets(
            TrackItemSelectionFactory::CreateSelection(mRoom.sources.front(), inRate, nullptr, false), {}, 0, 0, false,
            false, false, kMediaType_Video));
        mRoom.sources.push_back(MasterClipFactory::CreateMasterClip(ISequenceRef(mRoom.nested), nullptr));
        for (const IMasterClipRef& source : mRoom.sources) {
            mDocument->Add(INodePrivateRef(source));
            mRoom.painter.NameFixture(
                ITrackItemGroupRef(TrackItemSelectionFactory::CreateSelection(source, inRate, nullptr, false)));
        }
    }

    std::string Draw() const
    {
        const Painter& painter = mRoom.painter;
        std::string text;
        for (const ClipTrackRef& track : GetAllTracks(*mRoom.sequence)) {
            const TrackName name{track->GetMediaType(), track->GetIndex()};
            if (track->GetEnd() == kTime_Zero) continue;
            text += "\n      " + ToText({{name, painter.Print(IClipTrackRef(track))}}) +
                    (track->IsLocked() ? "  locked" : "") + (track->IsSyncLocked() ? "" : "  not sync-locked");
        }
        for (const LinkRef& link : mRoom.sequence->GetLinks()) text += "\n      link " + ToText(painter.Print(link));
        for (const PersistentGroupRef& group : mRoom.sequence->GetGroups()) {
            text += "\n      group " + ToText(painter.Print(group));
            for (const LinkRef& link : group->GetLinks()) text += "\n        link " + ToText(painter.Print(link));
        }
        return text;
    }

    void Log(const std::string& inText) { mLog += "\n  " + inText; }

    // This is the recorded state, not a fresh look at the sequence. While Edit runs its checks it
    // is still the state before the edit, because mPosition moves last.
    const Snapshot& Now() const { return mStates[mPosition]; }

    // Takes a new snapshot of the sequence and holds it against the recorded one. An empty
    // difference means that they agree.
    void ExpectState(const Snapshot& inExpected, const char* inRule) const
    {
        const std::string difference = inExpected.FindDifference(Snapshot(*mRoom.sequence));
        Demand(difference.empty(), inRule, difference);
    }

    // Has to run right before each action, undo or redo. It forgets the earlier messages, even
    // when the tracks are the same, and follows tracks that were added, removed or reordered,
    // since CheckMessages pairs mListenedTo with the snapshot by index.
    void Listen()
    {
        mHeard.clear();
        const std::vector<ClipTrackRef> tracks = GetAllTracks(*mRoom.sequence);
        if (tracks == mListenedTo) return;
        for (const ClipTrackRef& track : mListenedTo) mListener->Remove(track);
        for (const ClipTrackRef& track : tracks) mListener->Add(track);
        mListenedTo = tracks;
    }

    // Whether there is something to undo.
    bool Edit(EditKind inKind, Dice& ioDice)
    {
        const std::string picture = mKeepsPictures ? Draw() : "";
        PlannedEdit edit = PlanEdit(mRoom, inKind, ioDice);
        // The step found nothing to work on. The picture of the last real edit is kept, and
        // nothing is tallied.
        if (!edit.create) return false;
        const bool isToFail = ioDice.OneIn(30);
        mPictureBefore = picture;
        Log(edit.text + (isToFail ? ", made to fail" : ""));

        const bool isDone = Execute(edit, isToFail);
        ++(isDone ? mTally.made : mTally.refused);
        if (isDone) {
            // A new edit makes the steps that could be redone unreachable. With five states and
            // mPosition at 2, states 3 and 4 go and the new one becomes state 3.
            mStates.erase(mStates.begin() + std::ptrdiff_t(mPosition) + 1, mStates.end());
            mStates.emplace_back(*mRoom.sequence);
            CheckTracks(mRoom.sequence, mRoom.painter);
            CheckLocks(edit, Now(), mStates.back());
            if (edit.judge) edit.judge(Now(), mStates.back());
            CheckMessages(Now(), mStates.back());
            ++mPosition;
        }
        edit = {}; // its selections count as links and groups
        CheckTiesAndCutlists();
        return isDone;
    }

    // The action is created inside the try block, so a creator that refuses is treated like a
    // commit that refuses. Either way the sequence must be as it was.
    bool Execute(const PlannedEdit& inEdit, bool inIsToFail)
    {
        try {
            const IActionRef action = inEdit.create();
            ExpectState(Now(), "queries and creators change nothing");
            Listen();
            mDocument->ExecuteAction(inIsToFail ? ComposeActions({action, CreateAction(FailingAction())}) : action);
            return true;
        } catch (const std::exception& error) {
            // A throw is accepted only when the plan allows for it or the failure was ordered.
            // Otherwise the query had approved the edit, and the rule is broken.
            if (!inEdit.mayBeRefused && !inIsToFail)
                throw BrokenRule{"an approved edit does not throw " + ContractWatch::Explain(error), {}};
            Log("  refused");
            ExpectState(Now(), "an edit that throws changes nothing");
            return false;
        }
    }

    // Moves one step through the history and compares the result with the state recorded for it.
    // mPosition changes only after CheckMessages, which needs Now() to be the state that was left.
    void Travel(void (IExecutor::*inMove)(ORX::UInt32), std::size_t inTarget, const char* inRule)
    {
        Listen();
        std::invoke(inMove, *mDocument->GetExecutor(), 1);
        ExpectState(mStates[inTarget], inRule);
        CheckMessages(Now(), mStates[inTarget]);
        mPosition = inTarget;
        CheckTiesAndCutlists();
    }
    // At position 0 the subtraction would wrap around. Callers come here only after an edit was
    // made or when CanUndo says yes.
    void Undo() { Travel(&IExecutor::Undo, mPosition - 1, "undo gives the earlier state"); }
    void Redo() { Travel(&IExecutor::Redo, mPosition + 1, "redo gives the later state"); }

    void GoBack(int inCount)
    {
        for (; inCount > 0 && mDocument->CanUndo(); --inCount) {
            Log("undo");
            Undo();
        }
    }

    // Tracks that the edit removed are skipped. Of clips only start and end are compared, while
    // transitions have to be equal as a whole.
    static void CheckLocks(const PlannedEdit& inEdit, const Snapshot& inBefore, const Snapshot& inAfter)
    {
        const auto haveSameTimes = [](const auto& a, const auto& b) { return a.start == b.start && a.end == b.end; };
        for (const Snapshot::Track& before : inBefore.tracks) {
            const Snapshot::Track* const after = inAfter.FindTrack(before);
            if (!after) continue;
            Demand(inEdit.setsLocks ||
                       (after->isLocked == before.isLocked && after->isSyncLocked == before.isSyncLocked),
                   "an edit leaves the locks as they were");
            if (!before.isLocked || inEdit.reachesLockedTracks) continue;
            Demand(std::ranges::equal(before.clips, after->clips, haveSameTimes) &&
                       before.transitions == after->transitions,
                   "items on locked tracks keep their times");
        }
    }

    // A range wider than the change passes. If frames 10 to 20 changed, 5 to 30 will do and 12 to
    // 20 will not. The index i fits both lists only because Listen ran just before the action.
    void CheckMessages(const Snapshot& inBefore, const Snapshot& inAfter)
    {
        for (std::size_t i = 0; i < inBefore.tracks.size(); ++i) {
            const Snapshot::Track& before = inBefore.tracks[i];
            const Snapshot::Track* const after = inAfter.FindTrack(before);
            if (!after) continue;
            const auto [start, end] = FindChangedTimes(before, *after);
            const auto [heardStart, heardEnd] = mHeard[mListenedTo[i].Get()];
            Demand(start == end || (heardStart <= start && end <= heardEnd), "a track announces all that changes",
                   before.name.ToText());
        }
    }

    // A cut list that was kept up to date through many edits must have the same ID as one built
    // from nothing, so a change that the update missed shows up here.
    void CheckTiesAndCutlists() const
    {
        CheckLinksAndGroups(*mRoom.sequence, mRoom.linksTwice);
        const auto check = [](const ORX::ORXUnknownRef& inOwner, const char* inRule) {
            const auto updated = MF::IRenderableCutlistProviderRef(inOwner)->GetRenderableCutlist(true);
            Demand(updated->GetID() == TestCutlistFactory::BuildFromNothing(inOwner)->GetID(), inRule);
        };
        const ITrackGroupRef group = mRoom.sequence->GetTrackGroup(kMediaType_Video);
        check(group, "the updated cut list of the group equals a new one");
        // The tracks take turns, so that each also gathers the changes of several edits.
        check(group->GetClipTrack(mPosition % group->GetClipTrackCount()),
              "the updated cut list of a track equals a new one");
    }

    void CheckSaving()
    {
        Log("save and load");
        const std::string text = ToXML(ISequenceRef(mRoom.sequence));
        for (const Road road : kBothRoads) {
            const SequenceRef loaded(FromXML(text, road));
            Demand(bool(loaded), "what was saved can be loaded");
            // The loaded sequence is apart from the document, and this leaves no undo step. Play
            // still has to undo the run's own edits afterwards.
            ExecuteActionWithoutUndoOrNotification(loaded->CreateSetInUseAction(true));
            const std::string difference = Now().FindDifferentValue(Snapshot(*loaded));
            Demand(difference.empty(), "loading gives the state that was saved", difference);
            CheckTracks(loaded, mRoom.painter);
            CheckLinksAndGroups(*loaded, mRoom.linksTwice);
        }
    }

    Tally& mTally;
    const TestDocumentRef mDocument = ORX::NewInstance<TestDocument>();
    const TestNodeRef mListener = ORX::NewInstance<TestNode>();
    CuttingRoom mRoom;
    // mStates[mPosition] is the present state; those behind it can be reached by redo.
    std::vector<Snapshot> mStates;
    std::size_t mPosition = 0;
    std::vector<ClipTrackRef> mListenedTo;
    std::map<const ITrack*, std::pair<TickTime, TickTime>> mHeard;
    std::string mLog, mPictureBefore;
    bool mKeepsPictures = false;
};

// The story stays empty unless Try was asked to tell all.
struct Failure {
    std::string rule, story;
};

// Plays the steps in a fresh document, so the same seed and steps can be tried again and again. No
// value means that no rule was broken.
std::optional<Failure> Try(ORX::UInt32 inSeed, const std::vector<Step>& inSteps, Tally& ioTally, bool inTellAll = false)
{
    const CutlistHost cutlists;
    // Stands outside the try block, so that its log and pictures can still be read once an
    // exception has been caught.
    Run run(inSeed, ioTally);
    if (inTellAll) run.KeepPictures();
    const auto fail = [&](const std::string& inRule, const std::string& inDetail) {
        return Failure{inRule, inTellAll ? inDetail + run.Tell() : ""};
    };
    try {
        run.Play(inSteps);
        return std::nullopt;
    } catch (const BrokenRule& broken) {
        return fail(broken.rule, broken.detail);
    } catch (const std::exception& error) {
        return fail("nothing else throws", ContractWatch::Explain(error));
    }
}

// A shorter list counts only if it breaks the same rule. Otherwise the search could drift to a
// different failure. Its edits go into a tally of their own.
std::vector<Step> ShortenRun(ORX::UInt32 inSeed, const std::vector<Step>& inSteps, const std::string& inRule)
{
    return Shorten<Step>(inSteps, [&](const std::vector<Step>& fewer) {
        Tally unused;
        const auto failure = Try(inSeed, fewer, unused);
        return failure && failure->rule == inRule;
    });
}

TEST(RandomEdits, BreakNoRule)
{
    const MediaHost host;
    const ContractWatch contracts;
    const ORX::UInt32 firstSeed = GetSetting("VELMORA_RANDOM_SEED", 1);
    const ORX::UInt32 editCount = GetSetting("VELMORA_RANDOM_EDITS", 1000);
    std::map<std::string, int> brokenRules;
    Tally tally;
    ORX::UInt32 seed = firstSeed;
    // The second bound ends the search when runs break early and make hardly any edits: there are
    // at most as many seeds as edits asked for.
    for (; tally.made < editCount && seed - firstSeed < editCount; ++seed) {
        // The inverted seed keeps the choice of kinds from following the same rolls as the setup
        // in Run, which starts from the seed itself.
        Dice dice(~seed);
        std::vector<Step> steps;
        while (steps.size() < kStepsPerRun)
            steps.push_back({ChooseEditKind(dice, steps.size() < kStepsToFurnish), dice.Seed()});

        const std::optional<Failure> failure = Try(seed, steps, tally);
        // Only the first run that breaks a rule is shortened and told, since shortening plays it
        // many times. Later ones are just counted.
        if (!failure || ++brokenRules[failure->rule] > 1) continue;
        Tally unused;
        ADD_FAILURE() << "Seed " << seed << " breaks the rule: " << failure->rule << ". "
                      << Try(seed, ShortenRun(seed, steps, failure->rule), unused, true).value_or(*failure).story;
    }
    for (const auto& [rule, count] : brokenRules) ADD_FAILURE() << count << " runs break the rule: " << rule;
    std::cout << "Seeds " << firstSeed << " to " << seed - 1 << ": " << tally.made << " edits made, " << tally.refused
              << " refused\n";
}

} // namespace
} // namespace BE::Test
