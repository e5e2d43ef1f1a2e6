/*
 * Checks the edits that cut, open, empty or close a range of a sequence, on scenes made of tracks
 * with lettered clips. A scene method or Call performs an edit and returns an Edit, whose Gives,
 * Links, Groups and Selected compare the outcome and whose Undo leads back to the scene for the
 * next case. Gives lists the tracks that changed, so an empty string means that nothing did. In
 * drawings A@1 is A entered at 1 in its media, a dash is a gap, and va0 stands for v0 and a0
 * together. A second has 30 frames, written f.
 */
#include "BE/Clip/IChildClip.h"
#include "BE/Sequence/SequenceMessages.h"
#include "KTR/Application.h"
#include "Sequence/Action/Brackets.h"
#include "Sequence/Action/RemoveActions.h"
#include "Sequence/SceneTest.h"
#include "Support/TestNode.h"

namespace BE::Test {
namespace {

using Razor = SceneTest;
using Insert = SceneTest;
using Lift = SceneTest;
using Extract = SceneTest;
using RippleDelete = SceneTest;
using DeleteChildClips = SceneTest;
using RangeEdits = SceneTest;
using PassingLocks = SceneTest;

// Uses the painter's notation, so times passed to an edit are written like those in the drawings.
TickTime At(Scene& s, std::string_view inTime) { return s.GetStage().GetPainter().ReadTime(inTime); }

// For the creators that a scene has no method for.
template <class... Parameters>
Edit Call(Scene& s, IActionRef (ISequenceEditor::*inCreate)(Parameters...),
          std::type_identity_t<Parameters>... inArguments)
{
    // The creator runs inside Perform, so a refusal while the action is being made also ends up in
    // the Edit. Parameters are deduced from inCreate alone, which lets the arguments convert to
    // them.
    return s.GetStage().Perform("Call",
                                [&] { return std::invoke(inCreate, *s.GetStage().GetEditor(), inArguments...); });
}

// Inserts empty time from inStart to inEnd. The tracks named in inTracks are cut at inStart; with
// an empty string none is cut, but tracks with sync lock still move.
Edit Open(Scene& s, double inStart, double inEnd, std::string_view inTracks)
{
    return Call(s, &ISequenceEditor::CreateInsertActionForTargets, TickTime(inStart), TickTime(inEnd),
                ReadTargets(inTracks), kMediaType_Any);
}

// The item must still be in the sequence, so fetch the master clip before an edit deletes it.
IMasterClipRef MasterClipOf(Scene& s, std::string_view inItem)
{
    return IClipTrackItemRef(s.GetStage().FindItem(inItem))->GetChildClip()->GetMasterClip();
}

// Changes the application type for the whole process and sets it to 0 on leaving the scope, not to
// the value found before. Without that, later tests would run under the wrong type.
struct AsApplication {
    explicit AsApplication(int inType) { KTR::SetApplication(inType, KTR::GetApplicationName()); }
    ~AsApplication() { KTR::SetApplication(0, KTR::GetApplicationName()); }
};

// clang-format off

TEST_F(Razor, CutsSoundOnTheNearestFrameOnlyWhileThereIsVideo)
{
    Run([&] {
        const auto razor = [&](const char* inTime, const kelcore::utility::Guid& inAlign) {
            return Call(s, &ISequenceEditor::CreateRazorAction, At(s, inTime), inAlign);
        };
        s.Filled(1, 1, 4);
        // 900s past the second lies nearer to the next frame than to the last, so the cut lands on
        // 1+1f for picture and sound.
        razor("1+900s", kMediaType_Any).Gives("0 A 1+1f A@1+1f 4");
        s.Undo().LiftTrack("v0", 0, kEndOfTime).Gives("v0: -");
        // With the video gone, the odd 7 ticks survive. Aligning to audio, as below, drops them
        // but keeps the 900s.
        razor("1+7t", kMediaType_Any).Gives("a0: 0 A 1+7t A@1+7t 4").Undo();
        razor("1+900s+7t", kMediaType_Audio).Gives("a0: 0 A 1+900s A@1+900s 4");
    });
}

TEST_F(Razor, LinksTheSecondPiecesOnce)
{
    Run([&] {
        // Naming a track twice must neither cut it twice nor list its pieces twice in a link.
        s.Filled(1, 1, 3).Razor(1, "v0 v0 a0 a0").Gives("0 A 1 A@1 3").Links({"0 A 1", "1 A@1 3"});
        // Only the picture is cut: its first piece stays linked to the whole sound from 1 to 3,
        // and the new piece A@2 is left without a link.
        s.Razor(2, "v0").Gives("v0: 0 A 1 A@1 2 A@2 3").Links({"0 A 1", "v0: 1 A@1 2; a0: 1 A@1 3"});
    });
}

TEST_F(Razor, ThroughTheLeadOfASoundKeepsThePictureWithTheSecondPiece)
{
    Run([&] {
        s.Filled(1, 1, 10).Lift(0, 2, "v0").Gives("v0: 2 A@2 10");
        // The cut at 1 passes through the sound before the picture starts at 2. The uncut picture
        // lies after the cut and so belongs with the second piece.
        s.Razor(1).Gives("a0: 0 A 1 A@1 10").Links({"v0: 2 A@2 10; a0: 1 A@1 10"}).Undo();
        s.Lift(1, 3).Gives("v0: 3 A@3 10; a0: 0 A 1 - 3 A@3 10").Links({"3 A@3 10"}).Undo();
        // The locked picture keeps its start at 2 but is still linked anew, to the sound that goes
        // on at 3.
        s.Lock("v0").Lift(1, 3).Gives("a0: 0 A 1 - 3 A@3 10").Links({"v0: 2 A@2 10; a0: 3 A@3 10"});
    });
}

TEST_F(Razor, OfOneTrackTakesThePartnersOnRequest)
{
    Run([&] {
        s.Filled(2, 1, 2).UnlinkItem("B").UnlinkItem("A").LinkItems("A; v: B");
        // Without the linked option only a0 is cut. Its first piece stays in the link of three,
        // and the second gets none.
        s.RazorTrack("a0", 1).Gives("a0: 0 A 1 A@1 2").Links({"v0: 0 A 2; a0: 0 A 1; v1: 0 B 2"}).Undo();
        // Only the video is rounded.
        s.Lock("v1").RazorTrack("a0", 1.01, {.linked = true}).Gives("v0: 0 A 1 A@1 2; a0: 0 A 1.01 A@1.01 2");
        // The locked v1 stays whole and remains with the first pieces.
        s.Links({"v0: 0 A 1; a0: 0 A 1.01; v1: 0 B 2", "v0: 1 A@1 2; a0: 1.01 A@1.01 2"});
        s.RazorTrack("v1", 0.5).Gives("");
    });
}

TEST_F(Razor, TakesAClipThatOnlyASelectionLinksAsUnlinked)
{
    Run([&] {
        // After the unlink only the selection ties picture and sound together, which the razor
        // below must not take for a link.
        s.Filled(1, 1, 2).SelectLinks("A").UnlinkItem("A");
        s.RazorTrack("v0", 1, {.linked = true}).Gives("v0: 0 A 1 A@1 2").Links({});
        Open(s, 0, 1, "").Gives("v0: 1 A 2 A@1 3; a0: 1 A 3");
    });
}

TEST_F(Razor, OfATrackGroupLeavesTheSecondPiecesLoose)
{
    Run([&] {
        s.Filled(3, 1, 2).GroupItems("A B").Lock("v2");
        // The cut at 1.01 is rounded to frame 30. The sounds are not cut and stay in the group
        // with the first pieces of the pictures.
        Call(s, &ISequenceEditor::CreateRazorTrackGroupAction, kMediaType_Video, TickTime(1.01), kMediaType_Any)
            .Gives("v0: 0 A 1 A@1 2; v1: 0 B 1 B@1 2")
            .Groups({"v0: 0 A 1; a0: 0 A 2; v1: 0 B 1; a1: 0 B 2"});
    });
}

TEST_F(Razor, ForTargetsLinksTheFirstPiecesAgainInOneKindOfHost)
{
    // Stands outside Run so that the type holds for every edit in it.
    const AsApplication application(4);
    Run([&] {
        // The link of the first pieces is listed twice and the second pieces have none, unlike in
        // LinksTheSecondPiecesOnce.
        s.Filled(1, 1, 3).Razor(1).Gives("0 A 1 A@1 3").Links({"0 A 1", "0 A 1"}).Undo();
        s.RazorTrack("v0", 1, {.linked = true}).Succeeds().Links({"0 A 1", "1 A@1 3"});
    });
}

TEST_F(Insert, CutsTheTargetsAndMovesThemEvenWithoutSyncLock)
{
    Run([&] {
        s.Filled(3, 2).ClearSyncLock("va0 v1").Lock("a2");
        const auto switches = stage.Capture().switches;
        // A is cut at 0.5 as a target, while C and E span that time uncut and stay, and only D and
        // F move. v1 has no sync lock and a2 is locked, so neither appears.
        Open(s, 0.5, 1.5, "va0 a2").Gives("va0: 0 A 0.5 - 1.5 A@0.5 2 B 3; a1: 0 C 1 - 2 D 3; v2: 0 E 1 - 2 F 3");
        EXPECT_EQ(stage.Capture().switches, switches);
    });
}

TEST_F(Insert, MovesAnUncutClipOnlyWithItsPartner)
{
    Run([&] {
        s.Filled(2, 1, 3).LiftTrack("v0", 0, 2).Gives("v0: 2 A@2 3");
        // The sound spans the gap uncut and would stay, but its picture starts at 2 and moves, so
        // it goes along. Both halves of B span the gap, and B stays.
        Open(s, 1, 2, "").Gives("v0: 3 A@2 4; a0: 1 A 4");
    });
}

TEST_F(Insert, DeselectsATransitionWhoseClipsItParts)
{
    Run([&] {
        s.Transitions(1, 1, 3, 1).Select("v: A A.tail");
        // The gap opens at 3, the cut between A and B, so the selected transition there drops out
        // of the selection and A remains.
        Open(s, 3, 4, "va0").Succeeds().Selected("v0: 0 A 3");
    });
}

TEST_F(Insert, OfLessThanAFrameIsAnEmptyEdit)
{
    Run([&] {
        // 0.5 and 0.51 are frames 15 and 15.3. Both round to 15, which leaves nothing to insert,
        // and that counts as an empty edit, not a refusal.
        Call(s.Filled(1, 1), &ISequenceEditor::CreateInsertAction, TickTime(0.5), TickTime(0.51), kMediaType_Any).Gives("");
    });
}

TEST_F(Insert, BetweenFramesRipplesFromTheCutByWholeFrames)
{
    Run([&] {
        const SequenceInsertAction insert{SequenceRef(s.Filled(1, 1).GetStage().GetSequence()),
                                          At(s, "10f+640s"), At(s, "20f"), ReadTargets("va0")};
        // The cut falls back to 10f and the rest moves on by 10 whole frames, so the clip of 30
        // frames ends at 40f.
        Do(insert).Gives("0 A 10f - 20f A@10f 40f");
    });
}

TEST_F(Lift, WidensVideoToFramesExceptOnOneTrack)
{
    Run([&] {
        const char* const widened = "v0: 0 A 1 - 2+1f A@2+1f 3; a0: 0 A 1.01 - 2.01 A@2.01 3";
        const auto links = {std::string_view("v0: 0 A 1; a0: 0 A 1.01"), {"v0: 2+1f A@2+1f 3; a0: 2.01 A@2.01 3"}};
        s.Filled(1, 1, 3);
        // For video the start 30.3 goes down to frame 30 and the end 60.3 goes up to 61, while the
        // sound keeps 1.01 and 2.01.
        Call(s, &ISequenceEditor::CreateLiftAction, TickTime(1.01), TickTime(2.01)).Gives(widened).Links(links).Undo();
        Call(s, &ISequenceEditor::CreateLiftAVTracksAction, 0, 0, TickTime(1.01), TickTime(2.01))
            .Gives(widened).Links(links).Undo();
        // A lift of one track does not round, even for video, and its second piece has no cut
        // partner to link to.
        s.LiftTrack("v0", 1.01, 2.01).Gives("v0: 0 A 1.01 - 2.01 A@2.01 3").Links({"v0: 0 A 1.01; a0: 0 A 3"});
    });
}

TEST_F(Lift, OfTwoTracksPassesOverALockedOne)
{
    Run([&] {
        const auto lift = [&] { return Call(s, &ISequenceEditor::CreateLiftAVTracksAction, 1, 0, TickTime(1.0), TickTime(2.0)); };
        s.Filled(2, 1, 3).Lock("a0");
        // The pair is v1 and a0. With a0 locked only v1 is lifted; once v1 is locked too, nothing
        // is left to do.
        lift().Gives("v1: 0 B 1 - 2 B@2 3").Undo().Lock("v1");
        lift().Gives("");
        s.LiftTrack("v1", 1, 2).Gives("");
    });
}

TEST_F(Lift, KeepsTheSelectionOnTheTracksInBothDirections)
{
    Run([&] {
        // Undo takes the piece A@2 away again, so only B can stay selected.
        s.Filled(1, 2, 3).Lift(1, 2).Succeeds().Select("A@2 B").Undo().Selected("3 B 6");
        s.Lift(3, 6).Gives("0 A 3").Selected("-");
    });
}

TEST_F(Lift, RegroupsWhatIsLeftWhenItRemovesAMember)
{
    Run([&] {
        s.Filled(2, 1, 10).Lift(0, 3, "va1").Succeeds().Lift(4, 10, "va1").Gives("va1: 3 B@3 4").GroupItems("A B");
        // B lies wholly inside 2..5 and vanishes. The two pieces of A stay in one group, but each
        // has a link of its own.
        s.Lift(2, 5).Gives("va0: 0 A 2 - 5 A@5 10; va1: -").Groups({"0 A 2 - 5 A@5 10"}).Links({"0 A 2", "5 A@5 10"});
    });
}

TEST_F(Extract, MovesTracksWithoutSyncLockExceptInTheFormForTwo)
{
    Run([&] {
        s.Filled(1, 3).ClearSyncLock("v0");
        Call(s, &ISequenceEditor::CreateExtractAction, TickTime(1.0), TickTime(2.0)).Gives("0 A 1 C 2").Undo();
        // Here v0 is emptied but keeps its gap because it has no sync lock, while a0 closes up.
        Call(s, &ISequenceEditor::CreateExtractAVTracksAction, 0, 0, TickTime(1.0), TickTime(2.0))
            .Gives("v0: 0 A 1 - 2 C 3; a0: 0 A 1 C 2").Undo();
        s.Lock("a0").ExtractTrack("v0", 1, 2).Gives("v0: 0 A 1 C 2");
    });
}

TEST_F(Extract, ClosesNothingForLockedTracksThatItNames)
{
    Run([&] {
        s.Trio(2, 2, 1).Lock("va0").ExtractTrack("v0", 3, 4).Gives("");
        Call(s, &ISequenceEditor::CreateExtractAVTracksAction, 0, 0, TickTime(3.0), TickTime(4.0)).Gives("");
        s.Extract(3, 4, "va0").Gives("va1: 0 G 1 H 2 I 3 J 4 K 5 L 6");
    });
}

TEST_F(Extract, IsHeldBackByATrackThatWouldNotMove)
{
    // va1 is neither a target nor sync-locked, so it would stay in place, and the gap in va0 is
    // left open.
    Run([&] { s.Filled(2, 3).ClearSyncLock("va1").Extract(1, 2, "va0").Gives("0 A 1 - 2 C 3"); });
}

TEST_F(Extract, ClosesWholeFramesOnlyWhileVideoIsLeft)
{
    Run([&] {
        // The sound frees 0.49 s, or 14.7 frames, so B moves by 14 whole frames from 30f to 16f
        // and a small gap remains on both tracks.
        s.Filled(1, 2).Extract(0.51, 1).Gives("v0: 0 A 0.5 - 16f B 46f; a0: 0 A 0.51 - 16f B 46f").Undo();
        // Without video the gap closes by exactly 1.01, though that is no whole number of frames.
        s.LiftTrack("v0", 1, 2).Succeeds().Extract(0, 1.01).Gives("v0: -; a0: 0 B@0.01 0.99");
    });
}

TEST_F(RippleDelete, MovesTheTracksOfItsClipsEvenWithoutSyncLock)
{
    Run([&] {
        s.Filled(2, 3).Lift(1, 2, "va1").Succeeds().ClearSyncLock("va0 a1");
        // B is picked twice and must count once. v1 follows through its sync lock, while a1 has
        // none and keeps its gap.
        s.Select("B B").Remove({.ripple = true}).Gives("va0: 0 A 1 C 2; v1: 0 D 1 F 2");
    });
}

TEST_F(RippleDelete, TellsWhereATimeEndsUp)
{
    Run([&] {
        s.Filled(1, 8);
        // The clips C, D and G cover 2..4 and 6..7. A time inside a removed clip falls to where
        // the gap closes: 3.5 becomes 2, and 6.5 becomes 6 - 2 = 4. A later time loses what was
        // removed before it: 7.5 - 3 = 4.5.
        for (const auto& [before, after] : {std::pair{1.0, 1.0}, {3.5, 2.0}, {5.0, 3.0}, {6.5, 4.0}, {7.5, 4.5}}) {
            const auto tracker = std::make_shared<RippleDeletePositionTracker>();
            tracker->initialPosition = TickTime(before);
            const SequenceRemoveItemsAction removal{SequenceRef(stage.GetSequence()),
                                                    TrackItemSelectionRef(stage.Pick("C D G")), true, tracker};
            Do(removal).Gives("0 A 1 B 2 E 3 F 4 H 5").Undo();
            // The tracker still holds the result of the do, although the edit has been undone by
            // now.
            EXPECT_EQ(tracker->adjustedPosition.ToSeconds(), after) << before;
        }
    });
}

TEST_F(RippleDelete, OfATransitionClosesNothing)
{
    Run([&] {
        // The clips keep their places, since a transition lies over them and leaves no gap behind.
        s.Transitions(1, 1, 3, 1).Select("v: A.tail").Remove({.ripple = true}).Gives("v0: 0>1 A 3 B 5.5<6>6.5 C 8<9");
    });
}

TEST_F(DeleteChildClips, ClosesTheGapOfAPairOnce)
{
    Run([&] {
        s.Filled(1, 3, 5).Lift(5, 10).Gives("0 A 5 - 10 C 15");
        // Picture and sound of A both leave a gap of 5. C must move by 5, not by 10.
        Call(s, &ISequenceEditor::CreateDeleteChildClipsAction, MasterClipOf(s, "A"), kMediaType_Any, true).Gives("5 C 10");
    });
}

TEST_F(DeleteChildClips, ReachesEveryPieceOnLockedTracksToo)
{
    Run([&] {
        const ISequencePrivateRef owned(s.Filled(1, 3).Razor(0.5).Succeeds().Lock("v0").GetStage().GetSequence());
        const IMasterClipRef a = MasterClipOf(s, "A"), c = MasterClipOf(s, "C");
        for (const bool isInUse : {false, true}) {
            Do(owned->CreateSetInUseAction(isInUse)).Succeeds().Deselect().Select("B C");
            Call(s, &ISequenceEditor::CreateDeleteChildClipsAction, a, kMediaType_Audio, false).Gives("a0: 1 B 2 C 3");
            // The first call removed both pieces of A from a0, so the same call now finds nothing
            // and is an empty edit.
            Call(s, &ISequenceEditor::CreateDeleteChildClipsAction, a, kMediaType_Audio, false).Gives("");
            // v0 is locked, yet its pieces of A and C go as well, and the selection shrinks to B.
            Do(owned->CreateDeleteChildClipsAction({a, c})).Gives("1 B 2").Links({"1 B 2"}).Selected("1 B 2");
            s.Undo().Undo().Undo();
        }
    });
}

TEST_F(RangeEdits, PassOverAFadeThatHasLostItsClip)
{
    Run([&] {
        s.Filled(1, 4, 2).LiftTrack("a0", 0, kEndOfTime).Succeeds();
        s.AddTransition("v0", 4, {.alignment = 1, .oneSided = true}).Succeeds().AddTransition("v0", 6).Succeeds();
        // Trims B without fitting its transitions, so the fade at 3..4 is left in the gap without
        // a clip, which the drawing marks with !ties.
        Do(ClipTrackItem::CreateTrimEndAction(IClipTrackItemRef(Item("B")), TickTime(2.5)))
            .Gives("v0: 0 A 2 B 2.5 - 3<4 C 5.5<6>6.5 D 8 !ties");
        s.InsertGap(1, 2).Gives("v0: 0 A 1 - 2 A@1 3 B 3.5 - 4<5 C 6.5<7>7.5 D 9 !ties").Undo();
        // The fade ends exactly where the gap opens, so it stays while C and D move.
        s.InsertGap(4, 5).Gives("v0: 0 A 2 B 2.5 - 3<4 - 5 C 6.5<7>7.5 D 9 !ties").Undo();
        s.Select("A").Remove({.ripple = true}).Gives("v0: 0 B 0.5 - 1<2 C 3.5<4>4.5 D 6 !ties").Undo();
        // What comes to lie there takes its place.
        s.Extract(3.5, 5).Gives("v0: 0 A 2 B 2.5 - 3.5 C@1 4<4.5>5 D 6.5").Undo();
        s.Overwrite({.hasAudio = false}, 3).Gives("v0: 0 A 2 B 2.5 - 3 X 4 C 5.5<6>6.5 D 8").Undo();
        // The clip moves without it.
        for (const char* items : {"B", "B B.tail"})
            s.Deselect().Select(items).Move(8).Gives("v0: 0 A 2 - 4 C 5.5<6>6.5 D 8 - 10 B 10.5").Undo();
        s.Deselect().Select("B").Move(2, {.expand = true}).Gives("v0: 0 A 2 - 4 B 4.5 C@0.5 5.5<6>6.5 D 8").Undo();
        s.Deselect().Select("A C.tail").Move(10).IsRefused(); // that one has its clips
    });
}

TEST_F(RangeEdits, KeepATransitionThatHasLostOneClip)
{
    Run([&] {
        s.Filled(1, 2, 2).LiftTrack("a0", 0, kEndOfTime).Succeeds().AddTransition("v0", 2).Succeeds();
        // B now starts at 3, a second after the end of A, so the transition is left with A alone
        // and must move with it.
        Do(ClipTrackItem::CreateTrimStartAction(IClipTrackItemRef(Item("B")), TickTime(3.0))).Succeeds();
        s.Select("A B").Move(10, {.expand = true}).Gives("v0: 10 A 11<12 - 13 B@1 14");
    });
}

TEST_F(RangeEdits, RefuseBadArguments)
{
    Run([&] {
        s.Filled(1, 2);
        // IsRefused differs from an empty Gives: these arguments are invalid in themselves, such
        // as negative times, empty or reversed ranges and tracks that do not exist.
        s.Razor(-0.001).IsRefused();
        s.RazorTrack("v1", 0.5).IsRefused();
        s.Lift(1, 1).IsRefused();
        s.Extract(-1, 1).IsRefused();
        s.LiftTrack("a1", 0, 1).IsRefused();
        s.ExtractTrack("v0", 2, 1).IsRefused();
        s.Remove().IsRefused();
        Open(s, 1, 1, "v0").IsRefused();
        Call(s, &ISequenceEditor::CreateExtractAVTracksAction, 0, 1, TickTime(0.0), TickTime(1.0)).IsRefused();
        Call(s, &ISequenceEditor::CreateRazorTrackGroupAction, kMediaType_Any, TickTime(0.5), kMediaType_Any).IsRefused();
        Call(s, &ISequenceEditor::CreateUnlinkAction, ITrackItemGroupRef(stage.Pick("A"))).IsRefused();
    });
}

// clang-format on

TEST_F(RangeEdits, TellWhatChangedOnDoAndUndo)
{
    Run([&] {
        std::vector<std::pair<ChangedRange, ChangedRange>> heard;
        const auto document = ORX::NewInstance<TestNode>();
        document->onChildMessage = [&](const ORX::Message& inMessage) {
            if (const auto* changed = ORX::MessageAs<SequenceChangedMessage>(inMessage))
                heard.emplace_back(changed->video, changed->audio);
        };
        document->SetRoot(document.Get());
        document->Add(INodePrivateRef(s.Filled(1, 5).GetStage().GetSequence()));
        const auto expect = [&](Edit inEdit, ChangedRange inVideo, ChangedRange inAudio) {
            // The edit was already performed when the arguments were evaluated, so its message is
            // in heard before Undo adds the second. Both must report the same ranges, and the
            // exchange empties the list for the next case.
            inEdit.Succeeds().Undo();
            EXPECT_EQ(std::exchange(heard, {}), std::vector(2, std::pair(inVideo, inAudio)));
        };
        const ChangedRange rest{TickTime(2.0), kelmediatypes::kTime_Max};
        // Drops whatever was heard while the scene was being set up.
        heard.clear();
        expect(s.Select("a: C").Remove(), {}, {TickTime(2.0), TickTime(3.0)});
        expect(s.Select("D").Remove({.ripple = true}), rest, rest);
        expect(Open(s, 2, 3, ""), rest, rest);
        // The callback refers to the local list heard, so it is detached before that list goes out
        // of scope.
        document->onChildMessage = nullptr;
    });
}

TEST_F(PassingLocks, AreTakenBackWhenTheEditThrows)
{
    Run([&] {
        const auto switches = s.Filled(2, 1).Lock("v1").GetStage().Capture().switches;
        const auto fail = [&] {
            // Runs while the passing locks are set: v0 carries the selected A and stays open, and
            // a1 is locked. The throw then leaves through WithUnselectedTracksLocked.
            EXPECT_FALSE(stage.GetTrack({kMediaType_Video, 0})->IsLocked());
            EXPECT_TRUE(stage.GetTrack({kMediaType_Audio, 1})->IsLocked());
            throw std::range_error("");
        };
        EXPECT_THROW(WithUnselectedTracksLocked(SequenceRef(stage.GetSequence()), Items("A"), fail), std::range_error);
        // v1 was locked beforehand and must still be, so the earlier state has to be restored
        // rather than every track unlocked.
        EXPECT_EQ(stage.Capture().switches, switches);
    });
}

} // namespace
} // namespace BE::Test
