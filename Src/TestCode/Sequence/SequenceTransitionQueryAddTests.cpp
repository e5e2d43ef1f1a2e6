/*
 * Asks the editor whether transitions could be added, without adding them. The answer is a result
 * in words and, where asked for, a feedback picture of the transition and the clips beside it, in
 * which # stands for a clip. Some questions go through the scene, while the two helpers here call
 * the editor directly through Stage::Ask. Several questions in a row share one scene, so each
 * expected answer relies on the time line being unchanged by the one before.
 */
#include "BE/Sequence/TrackItemSelectionFactory.h"
#include "TestCode/Sequence/SequenceTestUtils.h"
#include "TestCode/Sequence/SequenceTests.h"
#include "TestCode/Sequence/Stage.h"

namespace BE {

namespace {

using namespace SequenceTestUtils;

ITransitionTrackItemRef CreateVideoTransition()
{
    return CreateTestTransitionItem(kMediaType_Video, TickTime(1.0), 0.5f);
}

// The editor gets a null pointer when no feedback is wanted, and the answer then carries an empty
// group.
Query QueryAddItems(Scene& inScene, const ITrackItemSelectionRef& inItems, double inOffset, bool inWithFeedback)
{
    Stage& stage = inScene.GetStage();
    return stage.Ask("QueryAdd", [&] {
        ITrackItemGroupRef feedback;
        const SequenceResult result =
            stage.GetEditor()->QueryAddItems(inItems, TickTime(inOffset), 0, 0, false, false, kMediaType_Video, true,
                                             nullptr, inWithFeedback ? &feedback : nullptr);
        return Stage::Answer{ToText(result), feedback};
    });
}

// Asks for a video transition on audio track 0, so that the media type of the item and that of the
// track disagree.
Query QueryAddVideoTransitionToSound(Scene& inScene, double inTime)
{
    Stage& stage = inScene.GetStage();
    return stage.Ask("QueryAddTransition", [&] {
        return Stage::Answer{ToText(stage.GetEditor()->QueryAddTransition(
            CreateVideoTransition(), kMediaType_Audio, 0, TickTime(inTime), false, kMediaType_Video, nullptr))};
    });
}

} // namespace

ORX::TestSuite* SequenceTransitionQueryAddTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("queryadd", "SequenceTransitionQueryAddTests", {
        {"AddItems", [](Scene& s) {
            // The clips end at 70. A transition without clips is accepted both on the cut at 10
            // and at 150, far from any clip, unlike in QueryAddTransition, which wants an edge.
            s.Trio(1, 2, 10);
            const ITrackItemSelectionRef lone = TrackItemSelectionFactory::CreateSelection();
            lone->AddItem(ITrackItemRef(CreateVideoTransition()));
            QueryAddItems(s, lone, 10, false).Gives("Ok");
            QueryAddItems(s, lone, 150, false).Gives("Ok");
        }},
        {"CopyAddItems", [](Scene& s) {
            // The transitions at the tails of B and C are selected by name along with the clips.
            // With an offset of 47 their edges at 6 and 9 land on 53 and 56.
            s.Transitions(1, 1, 3, 1).Select("v: B C B.tail C.tail");
            QueryAddItems(s, s.GetStage().GetSelection(), 47, true).Gives("Ok", "v0: 50 # 52.5<53>53.5 # 55<56");
        }},
        {"Illegal", [](Scene& s) {
            // There are two video tracks, so v3 does not exist. Clips are 10 long with a gap from
            // 30 to 40: 35 lies in the gap and 5 inside the first clip, and neither is an edge.
            s.Trio(2, 3, 10);
            s.QueryAddTransition("v1", -1).Gives("InvalidTime");
            s.QueryAddTransition("v3", 10).Gives("TracksMissing");
            QueryAddVideoTransitionToSound(s, 10).Gives("MediaTypeMismatch");
            s.QueryAddTransition("v0", 35).Gives("EdgeMissing");
            s.QueryAddTransition("v0", 5).Gives("EdgeMissing");
        }},
        {"Alignments", [](Scene& s) {
            s.Filled(2, 3, 3);
            // The feedback shows only the two clips at the cut, 0 to 6, and not the third. A
            // transition that lies wholly on one side is written without the other half, as 3>4 or
            // 2<3.
            s.QueryAddTransition("v1", 3, {.alignment = 0}).Gives("Ok", "v1: 0 # 3>4 # 6");
            s.QueryAddTransition("v1", 3, {.alignment = 0.5}).Gives("Ok", "v1: 0 # 2.5<3>3.5 # 6");
            s.QueryAddTransition("v1", 3, {.alignment = 1}).Gives("Ok", "v1: 0 # 2<3 # 6");
        }},
        {"Valid_Zero", [](Scene& s) {
            s.Trio(2, 3, 3);
            s.QueryAddTransition("v1", 0).Gives("Ok", "v1: 0>1 # 3");
            s.QueryAddTransition("v1", 1.5).Gives("EdgeMissing");
        }},
        {"Valid_Middle", [](Scene& s) {
            s.Trio(2, 3, 3).QueryAddTransition("v1", 3).Gives("Ok", "v1: 0 # 2.5<3>3.5 # 6");
        }},
        {"Valid_Hole", [](Scene& s) {
            s.Trio(2, 3, 3);
            // Beside a gap only one clip takes part, so the feedback starts or ends at the gap.
            s.QueryAddTransition("v1", 9).Gives("Ok", "v1: 6 # 8<9");
            s.QueryAddTransition("v1", 12).Gives("Ok", "v1: 12>13 # 15");
        }},
        {"Valid_End", [](Scene& s) {
            s.Filled(2, 3, 3).QueryAddTransition("v1", 9).Gives("Ok", "v1: 6 # 8<9");
        }},
        {"Invalid_Zero", [](Scene& s) {
            s.Trio(2, 3).QueryAddTransition("v1", 0, {.duration = 3}).Gives("Ok", "v1: 0>1 # 1");
        }},
        {"Invalid_Middle", [](Scene& s) {
            // The length of 3 is cut to what the two clips of 1 can hold, and the result is still
            // Ok: shortening is not reported as an error.
            s.Trio(2, 3).QueryAddTransition("v1", 1, {.duration = 3}).Gives("Ok", "v1: 0 # 0<1>2 # 2");
        }},
        {"Invalid_Hole", [](Scene& s) {
            s.Trio(2, 3);
            s.QueryAddTransition("v1", 3, {.duration = 3}).Gives("Ok", "v1: 2 # 2<3");
            s.QueryAddTransition("v1", 4, {.duration = 3}).Gives("Ok", "v1: 4>5 # 5");
        }},
        {"Invalid_End", [](Scene& s) {
            // Nothing follows the last clip, which ends at 3, so the transition can only reach
            // back, and by no more than the length of that clip.
            s.Filled(2, 3).QueryAddTransition("v1", 3, {.duration = 3}).Gives("Ok", "v1: 2 # 2<3");
        }},
    });
    // clang-format on
}

} // namespace BE
