/*
 * Turns the scene checker on itself: edits are given right and wrong expectations, and the text of
 * the failure that comes out is compared. Small helpers lay out clips, perform one edit or
 * question through the stage, and return an object whose chained checks throw ORX::TestFailure
 * when something differs. FailureOf turns that throw into a string, so a table can pair a row with
 * the words its failure must contain. The later tests pin down the drawing of a difference, the
 * words for broken rules and the letters for clips.
 */
#include "Sequence/FeedbackGroup.h"
#include "Sequence/SceneTest.h"

namespace BE::Test {
namespace {

Edit Do(Scene& inScene, const IActionRef& inAction)
{
    // The name "Test" is what the failure texts below quote, as in "after edit 1 (Test)". A null
    // action is passed through too, and the row about edit 2 relies on it to fail with an
    // exception.
    return inScene.GetStage().Perform("Test", [&] { return inAction; });
}

// "0 A 1 B 2" becomes "v0: 0 A 1 - 1.5 B@0.5 2".
Edit TrimB(Scene& inScene)
{
    LayPairs(inScene, 1, 2);
    const SequenceRef sequence(inScene.GetStage().GetSequence());
    // Composed into one action, the three steps count as a single edit. Moving the start of B from
    // 1 to 1.5 moves its in-point by the same 0.5, hence the @0.5.
    return Do(inScene, ComposeActions({sequence->CreateSortGroupsAction(false, true),
                                       ClipTrackItem::CreateTrimStartAction(
                                           IClipTrackItemRef(inScene.GetStage().FindItem("v: B")), TickTime(1.5)),
                                       sequence->CreateSortGroupsAction(true, false)}));
}

Edit DoWithoutUndo(Scene& inScene, const std::function<void(const SequenceRef&)>& inChange)
{
    const SequenceRef sequence = LayPairs(inScene, 1, 2);
    // Captures by value, because the action may be run or undone after this function has returned.
    const auto change = [=] { inChange(sequence); };
    // The undo step leaves the change in place, so the state after an undo differs from the state
    // before the edit, which the checker has to notice.
    const auto nothing = [] {};
    return Do(inScene, CreateAction(FunctionStep<decltype(change), decltype(nothing)>{change, nothing}));
}

Query AskAboutA(Scene& inScene, bool inChangesIt = false)
{
    LayPairs(inScene, 1, 1);
    Stage& stage = inScene.GetStage();
    return stage.Ask("QueryTest", [&]() -> Stage::Answer {
        const FeedbackGroupRef feedback = FeedbackGroup::Create();
        feedback->AddItem(ITrackItemRef(TrackItemFactory::CreateFeedbackTrackItem(stage.FindItem("v: A"))));
        // Moves the original clip rather than the copy in the feedback, so the question alters the
        // sequence and has to be reported.
        if (inChangesIt) TrackItemRef(stage.FindItem("v: A"))->Shift(TickTime(1.0));
        // Frame 29 at 30 frames per second is one frame short of a second, so "1-1f" and "29f" are
        // both accepted as this answer.
        return {stage.GetPainter().Print(TickTime(29, kelmediatypes::kFrameRate_Video30)), feedback,
                FeedbackPoints::kShown};
    });
}

std::string FailureOf(void (*inRow)(Scene&))
{
    // Exceptions of other types are not caught here and would fail the calling test.
    try {
        Play(inRow);
        return "none";
    } catch (const ORX::TestFailure& failure) {
        return failure.condition;
    }
}

struct Scenes : MediaHost, testing::Test {};

TEST_F(Scenes, TheComparisonCanFail)
{
    const std::pair<const char*, void (*)(Scene&)> kRows[] = {
        {"none",
         [](Scene& s) {
             // Other spellings of the same times must match: 30f is 1 and 1+15f is 1.5 at 30
             // frames per second, and 24000s is 0.5 at 48000 samples per second.
             TrimB(s).Gives("v0: 0 A 30f - 1+15f B@24000s 2").Links({"0 A 1", "v0: 1.5 B@0.5 2; a0: 1 B 2"});
         }},
        {"expected  0 A 1 - 1.5 A@0.5", [](Scene& s) { TrimB(s).Gives("v0: 0 A 1 - 1.5 A@0.5 2"); }},
        {"actual    0 A 1 - 1.5 B@0.5", [](Scene& s) { TrimB(s).Gives("v0: 0 A 1 - 1.5 B 2"); }},
        {"2+1t", [](Scene& s) { TrimB(s).Gives("v0: 0 A 1 - 1.5 B@0.5 2+1t"); }},
        {"v0 before", [](Scene& s) { TrimB(s).Gives("a0: 0 A 1 B 2"); }},
        {"links expected  {va0: 0 A 1}\n", [](Scene& s) { TrimB(s).Succeeds().Links({"0 A 1"}); }},
        {"a0 expected  -", [](Scene& s) { TrimB(s).Succeeds().SelectLinks("A").Selected("v0: 0 A 1"); }},
        {"the name B@0 fits no item", [](Scene& s) { TrimB(s).Succeeds().Select("v: B@0"); }},
        {"v1 is new",
         [](Scene& s) {
             const auto track = SequenceTestUtils::CreateClipTrack(kMediaType_Video, kelmediatypes::kFrameRate_Video30);
             // An empty expectation means that nothing changes, so even a track without clips has
             // to show up as a difference.
             Do(s, s.Empty(1).GetStage().GetEditor()->CreateAppendClipTrackAction(track)).Gives("");
         }},
        {"was not refused", [](Scene& s) { TrimB(s).IsRefused(); }},
        {"after edit 2 (Test)\n  exception", [](Scene& s) { Do(TrimB(s).Succeeds(), nullptr).Gives(""); }},
        {"after undo of edit 1 (Test)\n  links",
         [](Scene& s) { DoWithoutUndo(s, [](auto& sequence) { sequence->ClearLinks(); }).Gives(""); }},
        {"{v0 locked}",
         [](Scene& s) {
             DoWithoutUndo(s, [](auto& sequence) {
                 ClipTrackRef(sequence->GetTrackGroup(kMediaType_Video)->GetClipTrack(0))->SetLocked(true);
             }).Gives("");
         }},
        {"none", [](Scene& s) { AskAboutA(s).Gives("1-1f", "v0: 0 #@0 1"); }},
        {"answer actual    {1-1f}", [](Scene& s) { AskAboutA(s).Gives("1"); }},
        {"feedback of QueryTest", [](Scene& s) { AskAboutA(s).Gives("29f", "0 #@0 1"); }},
        {"after QueryTest", [](Scene& s) { AskAboutA(s, true).Gives("29f"); }},
        {"no copy",
         [](Scene& s) {
             LayPairs(s, 1, 1);
             // These are the items on the tracks themselves. Feedback has to consist of copies, so
             // handing them back must fail.
             const ITrackItemGroupRef originals(s.GetStage().Pick("A"));
             s.GetStage().Ask("QueryTest", [&] { return Stage::Answer{"Ok", originals}; }).Gives("Ok");
         }},
    };
    for (const auto& [expected, row] : kRows) EXPECT_THAT(FailureOf(row), testing::HasSubstr(expected));
}

TEST_F(Scenes, AFailureDrawsTheDifferenceAndNamesItsRow)
{
    // Static, because the row must convert to a plain function pointer and so cannot capture a
    // local variable.
    static int line = 0;
    // The comma keeps the assignment and the failing check on one source line, so the recorded
    // number is the one the failure should report.
    const auto row = [](Scene& s) { line = __LINE__, TrimB(s).Gives("v0: 0 A 1 - 1.5 B 2"); };
    struct Runner : ORX::TestVisitor {
        bool EnterSuite(ORX::TestSuite&) override { return true; }
        void LeaveSuite(ORX::TestSuite&) override {}
        bool VisitCase(ORX::TestCaseBase& inCase) override
        {
            ORX::TestContext context(std::cout);
            inCase.Run(context);
            return true;
        }
    } runner;
    try {
        // The runner catches nothing, so the failure of the row leaves Accept and FAIL() is
        // reached only if the row passed.
        std::unique_ptr<ORX::TestSuite>(MakeSuite("trim", "TrimTests", {{"Head", row}}))->Accept(runner);
        FAIL();
    } catch (const ORX::TestFailure& failure) {
        EXPECT_EQ(failure.condition, "after edit 1 (Test)\n"
                                     "  v0 before    0 A 1 B 2\n"
                                     "     expected  0 A 1 - 1.5 B     2\n"
                                     "     actual    0 A 1 - 1.5 B@0.5 2\n"
                                     "                           ^");
        EXPECT_THAT(failure.file, testing::EndsWith("SceneTests.cpp"));
        EXPECT_EQ(failure.line, line);
        EXPECT_EQ(failure.function, "BE::TrimTests::Test_Head");
    }
}

TEST_F(Scenes, ABrokenRuleIsAWordOfThePicture)
{
    // The damages are done on the item directly, not through an action, so its neighbours are not
    // adjusted. Shifting A from 0..2 to 0.25..2.25, for example, makes it overlap B, which starts
    // at 2.
    const std::pair<const char*, void (*)(ClipTrackItem&)> kDamages[] = {
        {"!track-index", [](ClipTrackItem& clip) { clip.SetTrackIndex(1); }},
        {"!media-type", [](ClipTrackItem& clip) { clip.SetMediaType(kMediaType_Audio); }},
        {"!continuity", [](ClipTrackItem& clip) { clip.Shift(TickTime(0.25)); }},
        {"!out-point", [](ClipTrackItem& clip) { clip.SetStart(TickTime(0.25)); }},
        {"!ties", [](ClipTrackItem& clip) { clip.SetTailTransition(nullptr); }},
        {"!ties", [](ClipTrackItem& clip) { clip.GetTail()->SetAlignment(TickTime(0.25)); }},
    };
    for (const auto& [word, damage] : kDamages) {
        // A new scene for each damage, since the damage is not undone.
        Scene scene;
        const Stage& stage = scene.GetStage();
        const SequenceRef sequence = LayPairs(scene, 1, 3, 2);
        LayTransition(sequence, stage.FindItem("v: A"), stage.FindItem("v: B"));
        LayTransition(sequence, stage.FindItem("v: B"), nullptr);
        LayTransition(sequence, nullptr, stage.FindItem("v: C"));
        EXPECT_EQ(ToText(stage.Capture().picture), "v0: 0 A 1.5<2>2.5 B 3.5<4|4>4.5 C 6; a0: 0 A 2 B 4 C 6");
        damage(*ClipTrackItemRef(stage.FindItem("v: A")));
        EXPECT_THAT(ToText(stage.Capture().picture), testing::HasSubstr(word));
    }
}

TEST_F(Scenes, LettersGoOnPastTheAlphabet)
{
    Scene scene;
    // This clip is made first and takes the letter X, so the row laid next goes from W straight to
    // Y. Its 27 clips are then A to W, Y, Z, AA and AB.
    scene.GetStage().Make(NewClips(1));
    LayPairs(scene, 1, 27);
    EXPECT_THAT(ToText(scene.GetStage().Capture().picture), testing::EndsWith("22 W 23 Y 24 Z 25 AA 26 AB 27"));
}

} // namespace
} // namespace BE::Test
