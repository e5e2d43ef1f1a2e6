/*
 * Checks what happens when clips and transitions are added, moved or dragged in a sequence: where
 * they land, what they cut or cover, and what becomes of links, groups, fades and the selection.
 * One fixture serves several suite names through aliases. Most tests set up a scene, chain edits
 * or queries on it and compare the tracks as text, with Undo bringing back the state from which
 * the next edit starts. Where a query with feedback stands beside its edit, the two must agree on
 * the places.
 */
#include "BE/Clip/IAudioClip.h"
#include "BE/Clip/MasterClipFactory.h"
#include "BE/Component/IComponentChainEditor.h"
#include "BE/Sequence/SequenceMessages.h"
#include "BE/Sequence/TrackItemSelectionFactory.h"
#include "BE/Video/IVideoSegments.h"
#include "Sequence/SceneTest.h"
#include "Support/TestNode.h"
#include "Support/VideoEffects.h"

namespace BE::Test {
namespace {

using namespace SequenceTestUtils;

// Times are in seconds. At 48000 samples a second a frame holds 1600, so a quarter of a frame
// appears in the answers as 400s.
constexpr double kFrame = 1.0 / 30, kHour = 3600;

Clips Sound(double inDuration) { return {.duration = inDuration, .hasVideo = false}; }
Clips Pictures(double inDuration) { return {.duration = inDuration, .hasAudio = false}; }

struct PlacingTest : SceneTest {
    // Goes straight to the editor with items that the test has picked or copied itself. The items
    // must not lie on a track, so tests pass fresh ones or a DeepClone.
    Edit Add(const ITrackItemSelectionRef& inItems, double inOffset, bool inLockOthers = false)
    {
        return Do(stage.GetEditor()->CreateAddItemsActionWithoutTargets(inItems, TickTime(inOffset), 0, 0, false, false,
                                                                        inLockOthers, kMediaType_Video));
    }
    // Asks at time zero and without feedback, for tests that need only the result code. Without
    // inCheckNesting the editor accepts even a sequence inside itself.
    SequenceResult QueryAdd(const ITrackItemSelectionRef& inItems, bool inCheckNesting = true)
    {
        return stage.GetEditor()->QueryAddItems(inItems, {}, 0, 0, false, false, kMediaType_Video, inCheckNesting,
                                                nullptr, nullptr);
    }
    static ITrackItemSelectionRef ItemsOf(const IMasterClipRef& inMasterClip)
    {
        return TrackItemSelectionFactory::CreateSelection(inMasterClip, kelmediatypes::kFrameRate_Video30, nullptr,
                                                          false);
    }
    ITransitionTrackItemRef Transition(std::string_view inName) const { return ITransitionTrackItemRef(Item(inName)); }

    enum Handle { kStart, kEnd, kWhole };
    // Asks how far a transition may be dragged and changes nothing. The answer is the offset that
    // the editor allows, which can be smaller than inOffset, together with the feedback for it.
    // The whole transition slides, while a start or an end is trimmed.
    Query Drag(std::string_view inName, Handle inHandle, double inOffset, bool inLimitToMedia = true)
    {
        return stage.Ask("Drag", [&] {
            const ISequenceEditorRef editor = stage.GetEditor();
            // For kWhole this comes out as the tail, but the slide doesn't read it.
            const SequenceTrimType side = inHandle == kStart ? kSequenceTrimType_Head : kSequenceTrimType_Tail;
            ITrackItemGroupRef feedback;
            const TickTime offset = inHandle == kWhole
                                        ? editor->QuerySlideTransition(Transition(inName), TickTime(inOffset),
                                                                       inLimitToMedia, kMediaType_Video, &feedback)
                                        : editor->QueryTrimTransition(Transition(inName), side, TickTime(inOffset),
                                                                      inLimitToMedia, kMediaType_Video, &feedback);
            return Stage::Answer{stage.GetPainter().Print(offset), feedback};
        });
    }
};
using AddItems = PlacingTest;
using QueryAddItems = PlacingTest;
using MoveItems = PlacingTest;
using AddTransitions = PlacingTest;
using DragTransitions = PlacingTest;

// clang-format off

TEST_F(AddItems, LandOnTheFramesAndNotBeforeZero)
{
    Run([&] {
        // In the answers "0 X 1" is clip X from 0 to 1, "@" gives an in point, "f" counts frames
        // and "-" is a gap. Starts go to the nearest frame, with a half going up: 0.4 becomes 0
        // and 0.5 becomes 1. A start of -5 moves to 0 and the clip keeps its length.
        s.Empty(1).Overwrite(NewClips(1), 0.4 * kFrame).Gives("0 X 1").Undo();
        s.Overwrite(NewClips(1), 0.5 * kFrame).Gives("1f Y 1+1f").Undo();
        s.Overwrite(NewClips(1), -5).Gives("0 Z 1");
    });
}

TEST_F(AddItems, SoundAloneKeepsToTheGridThatIsAskedFor)
{
    Run([&] {
        // The sound runs from 0.25 to 1.75 frames, with media from 0.4 to 1.9. By frames it covers
        // 0 to 2. By samples it stays exact, 400 to 400 + 2400. With no grid the start stays at
        // 400, but the media still widens to the frames 0 to 2, which makes 3200 samples and an
        // end at 3600.
        const Clips sound{.duration = 1.5 * kFrame, .inPoint = 0.4 * kFrame, .hasVideo = false};
        s.Empty(1).Overwrite(sound, 0.25 * kFrame).Gives("a0: 0 X@0 2f").Undo();
        s.Overwrite(sound, 0.25 * kFrame, {.grid = Grid::kSamples}).Gives("a0: 400s Y 2800s").Undo();
        s.Overwrite(sound, 0.25 * kFrame, {.grid = Grid::kNone}).Gives("a0: 400s Z@0 3600s").Undo();
        s.Overwrite(Sound(0.4 * kFrame), 0).Gives("-");
    });
}

// Of 30 frames a second, 601 last for 600.4 of NTSC.
TEST_F(AddItems, KeepTogetherInASequenceOfAnotherRate)
{
    Run([&] {
        constexpr double kShot = 601 * kFrame;
        s.Trimmed(1, 3, kShot, 5).Lift(0, 10 * kFrame, "v0").Succeeds().AddTransition("v0", kShot).Succeeds();
        // A copy, since the scene is emptied before the film is added and items on a track would
        // be refused.
        const ITrackItemSelectionRef film = stage.Pick("v: A B C A.tail; a: A B C")->DeepClone();
        s.Empty({.isNTSC = true});
        stage.Ask("QueryAdd", [&] {
            ITrackItemGroupRef feedback;
            stage.GetEditor()->QueryAddItems(film, TickTime(1.0), 0, 0, false, false, kMediaType_Video, true, nullptr, &feedback);
            return Stage::Answer{"", feedback};
        }).Gives("", "v0: 40f # 615f<630f>645f # 1231f # 1831f; a0: 30f # 630f # 1231f # 1831f");
        // Each edge is rounded from its own time, so no error adds up. The cuts fall at 630.4,
        // 1230.8 and 1831.2 frames, which gives B 601 frames and its neighbours' sound 600 each.
        // To fill the extra frame B starts at 149 of its media instead of 150, while all three end
        // at 750.
        Add(film, 1).Gives("v0: 40f A@160f 615f<630f>645f B@149f 1231f C@150f 1831f; a0: 30f A@150f 630f B@149f 1231f C@150f 1831f");
    });
}

// With both at one time, a clip would be loaded as its whole source.
TEST_F(AddItems, LeaveOutTheFadeOfAClipThatIsRoundedAway)
{
    Run([&] {
        // By samples the sound has 640 and its fade 320. The paste goes by frames, where 0.4 of a
        // frame comes to nothing, so the fade has to go with its clip.
        s.Empty(1).Overwrite(Sound(0.4 * kFrame), 0, {.grid = Grid::kSamples}).Succeeds();
        s.AddTransition("a0", 0, {.duration = 0.2 * kFrame, .grid = Grid::kSamples}).Gives("a0: 0>320s X 640s");
        s.Select("X").Paste(1).Gives("");
    });
}

TEST_F(AddItems, HaveNoRoomWhereAllAreRoundedAway)
{
    Run([&] {
        s.Empty(1).QueryAdd(Sound(0.4 * kFrame), 0).Gives("NoRoom");
        EXPECT_EQ(QueryAdd(stage.Make(Sound(0.4 * kFrame))), kSequenceResult_NoRoom);
        s.Overwrite(Sound(0.4 * kFrame), 0).Gives("");
    });
}

TEST_F(AddItems, DoNotHeedTheTrackOfOneThatIsRoundedAway)
{
    Run([&] {
        s.Empty(2).Overwrite(Sound(0.4 * kFrame), 0, {.grid = Grid::kSamples}).Succeeds();
        s.Overwrite(Sound(1), 1, {.audioTracks = 1}).Gives("a1: 1 Y 2");
        // With a track offset of -1, X would have to go below the first audio track. As X is
        // rounded away, that must not hold back Y, which goes from a1 to a0. The time offset of 5
        // still takes Y from 1 to 6.
        const ITrackItemSelectionRef copies = stage.Pick("X Y")->DeepClone();
        stage.Ask("QueryAdd", [&] {
            ITrackItemGroupRef feedback;
            stage.GetEditor()->QueryAddItems(copies, TickTime(5.0), 0, -1, false, false, kMediaType_Video, true, nullptr, &feedback);
            return Stage::Answer{"", feedback};
        }).Gives("", "a0: 6 # 7");
        s.Select("X Y").Paste(5, {.audioTracks = -1}).Gives("a0: 0 X 640s - 6 Y 7");
    });
}

TEST_F(AddItems, KeepTheirPointsAsFarApartAsTheirEnds)
{
    Run([&] {
        // The in point 0.6 rounds to 1 and the end 1.6 to 2. The out point follows as 1 + 2 = 3;
        // rounded by itself, 2.2 would give 2 and leave one frame of media for two frames of
        // track.
        s.Empty(1).Overwrite({.duration = 1.6 * kFrame, .inPoint = 0.6 * kFrame, .hasVideo = false}, 0)
            .Gives("a0: 0 X@1f 2f");
        // The later edits count on those points: a cut at frame 1 makes a second piece from frame
        // 2 of the media, and the trims stay within 1 to 3.
        s.Razor(kFrame).Gives("a0: 0 X@1f 1f X@2f 2f").Undo();
        s.Select("X").Trim(kTail, -kFrame).Gives("a0: 0 X@1f 1f").Undo();
        s.Roll(kHead, kFrame).Gives("a0: 1f X@2f 2f").Undo();
        s.Trim(kHead, kFrame, {.ripple = true}).Gives("a0: 0 X@2f 1f");
    });
}

TEST_F(AddItems, GoToTheNextTrackThatTakesThem)
{
    Run([&] {
        s.Empty(2).Lock("v0");
        // An offset of -5 stops at the first track, which is locked, so the picture goes on to v1.
        // An offset of 7 past two audio tracks leads to the next new one, a2.
        s.QueryAdd(NewClips(1), 0, {.videoTracks = -5, .audioTracks = 7}).Gives("Ok", "v1: 0 # 1; a2: 0 # 1");
        s.Overwrite(NewClips(1), 0, {.videoTracks = -5, .audioTracks = 7}).Gives("v1: 0 X 1; a2: 0 X 1");
    });
}

TEST_F(AddItems, AnOverwriteClearsItsWholeSpanOnTheTargets)
{
    Run([&] {
        // The paste spans 0.5 to 3.5. On the target v0 the whole span is cleared, so B vanishes
        // even from the gap between the copies. On a0, no target, B and C survive in that gap. On
        // a1, a target that gets no item, D is cut off at 0.5.
        s.Filled(2, 3).Select("A C").Paste(0.5, {.targets = "v0 a1"})
            .Gives("v0: 0 A 0.5 A 1.5 - 2.5 C 3.5; a0: 0 A 0.5 A 1.5 B@0.5 2 C 2.5 C 3.5; a1: 0 D 0.5");
    });
}

TEST_F(AddItems, AnInsertCutsWhatRipples)
{
    Run([&] {
        // In the first insert va2 ripples by its sync lock, while v1 without one and the locked a1
        // stay whole. Naming va1 as a target makes v1 ripple all the same. With lockOthers only
        // the tracks that take the clip are cut.
        s.Filled(3, 1, 2).ClearSyncLock("va0 v1").Lock("a1");
        s.Insert(NewClips(1), 1).Gives("va0: 0 A 1 X 2 A@1 3; va2: 0 C 1 - 2 C@1 3").Undo();
        s.Insert(NewClips(1), 1, {.targets = "va0 va1"}).Gives("va0: 0 A 1 Y 2 A@1 3; v1: 0 B 1 - 2 B@1 3").Undo();
        s.Insert(NewClips(1), 1, {.lockOthers = true}).Gives("va0: 0 A 1 Z 2 A@1 3");
    });
}

TEST_F(AddItems, AnInsertAtTheFirstItemUsesUpTheGapBeforeIt)
{
    Run([&] {
        s.Empty(1).Overwrite(NewClips(1, 8), 12).Gives("12 X 20");
        // Y needs 5 seconds from 10, of which the gap before X already gives 2, so X moves by only
        // 3. The next insert fits exactly between 5 and 10 and moves nothing.
        s.Insert(NewClips(1, 5), 10, {.atFirstItem = true}).Gives("10 Y 15 X 23");
        s.Insert(NewClips(1, 5), 5, {.atFirstItem = true}).Gives("5 Z 10 Y 15 X 23");
    });
}

TEST_F(AddItems, AnInsertBetweenFramesOverwritesNothing)
{
    Run([&] {
        // The sound starts at 10.4 frames and ends at 15.4. What ripples may move only by whole
        // frames, so the cut falls at 10 and the rest starts again at 16, the first frame past the
        // sound.
        s.Filled(1, 1, 2).Insert(Sound(5 * kFrame), 10.4 * kFrame, {.grid = Grid::kSamples})
            .Gives("v0: 0 A 10f - 16f A@10f 2+6f; a0: 0 A 10f - 16640s X 24640s - 16f A@10f 2+6f").Undo();
        // The nearest frame to 10.6 is 11, but a cut there would let the sound cover the last 0.4
        // of a frame before it. So the cut goes back to 10.
        s.Insert(Sound(5 * kFrame), 10.6 * kFrame, {.grid = Grid::kSamples})
            .Gives("v0: 0 A 10f - 16f A@10f 2+6f; a0: 0 A 10f - 16960s Y 24960s - 16f A@10f 2+6f").Undo();
        // Where the time before the nearest frame is free, the cut stays there.
        s.LiftTrack("a0", 10.6 * kFrame, 11 * kFrame).Succeeds();
        s.Insert(Sound(5 * kFrame), 10.6 * kFrame, {.grid = Grid::kSamples})
            .Gives("v0: 0 A 11f - 16f A@11f 2+5f; a0: 0 A 16960s Z 24960s - 16f A@11f 2+5f");
    });
}

TEST_F(AddItems, AnInsertCutsItsOwnTracksWhateverTheTargets)
{
    // Only v0 is a target, yet the sound goes to a0, and A is cut there too instead of being
    // overwritten.
    Run([&] { s.Filled(1, 1, 3).Insert(NewClips(1), 1, {.targets = "v0"}).Gives("0 A 1 X 2 A@1 4"); });
}

TEST_F(AddItems, LinkTheLaterPiecesWhereAllPartnersHaveOne)
{
    Run([&] {
        // Both the picture and the sound of A are cut, so their later pieces form a link of their
        // own. With only the picture cut, the sound stays with the first piece and the later one
        // has no link.
        s.Filled(1, 1, 5).Overwrite(NewClips(1), 1).Succeeds().Links({"0 A 1", "1 X 2", "2 A@2 5"}).Undo();
        s.Overwrite(Pictures(1), 1).Succeeds().Links({"v0: 0 A 1; a0: 0 A 5"});
    });
}

TEST_F(AddItems, LinkTheLaterPieceOfAPictureToThatOfItsOneCutSound)
{
    Run([&] {
        // One link holds both parts of A and the sound B on a1. The overwrite cuts the parts of A
        // but not B, which stays with the first pieces; the later picture and the one cut sound
        // still find each other.
        s.Filled(2, 1, 5).UnlinkItem("A").UnlinkItem("B").LinkItems("A; a1: B").Overwrite(NewClips(1), 1).Succeeds();
        s.Links({"0 A 1; a1: 0 B 5", "1 X 2", "2 A@2 5"}).Undo();
        s.Overwrite(NewClips(2), 0).Succeeds().Links({"0 Y 1", "2 A@2 5; a1: 0 B 5", "1 Z 2"}); // nothing is cut in two
    });
}

TEST_F(AddItems, LinkEachPieceToTheNearestOfItsPartner)
{
    Run([&] {
        s.Filled(1, 1, 10).Overwrite(Pictures(1), 21).Succeeds().Overwrite(Pictures(1), 25).Succeeds();
        s.Overwrite(Sound(1), 24).Succeeds().Select("X Y Z");
        // The moved clips leave pictures from 0, 2 and 6 and sounds from 0 and 5. The sound at 5
        // is 1 from the picture at 6 and 3 from that at 2, so it links to the former, and the
        // piece at 2 is left alone.
        s.Move(-20).Gives("v0: 0 A 1 X 2 A@2 5 Y 6 A@6 10; a0: 0 A 4 Z 5 A@5 10")
            .Links({"v0: 0 A 1; a0: 0 A 4", "v0: 6 A@6 10; a0: 5 A@5 10"}).Undo();
        s.Deselect().Overwrite(Sound(1), 23).Succeeds().Select("X Y W");
        // Now the later sound starts at 4, which is 2 from either picture, and the earlier one
        // gets it.
        s.Move(-20).Succeeds().Links({"v0: 0 A 1; a0: 0 A 3", "v0: 2 A@2 5; a0: 4 A@4 10"});
    });
}

TEST_F(AddItems, InTheLeadOfASoundLeaveThePictureWithTheLaterPiece)
{
    Run([&] {
        // The sound starts 2 before its picture. A cut in that lead leaves a first sound that has
        // no picture beside it, so the link goes on with the later sound, which does.
        s.Filled(1, 1, 10).Lift(0, 2, "v0").Gives("v0: 2 A@2 10");
        s.Overwrite(Sound(0.5), 1).Succeeds().Links({"v0: 2 A@2 10; a0: 1.5 A@1.5 10"}).Undo();
        s.Overwrite(NewClips(1, 2), 1).Succeeds().Links({"1 Y 3", "3 A@3 10"});
    });
}

TEST_F(AddItems, CoverAClipTogether)
{
    Run([&] {
        // B lies from 4 to 8, and no single clip covers it; X, Y and Z do so only between them. It
        // must go without leaving a piece.
        s.Filled(1, 2, 4).Overwrite(NewClips(3, 2), 3).Gives("0 A 3 X 5 Y 7 Z 9")
            .Links({"0 A 3", "3 X 5", "5 Y 7", "7 Z 9"});
    });
}

TEST_F(AddItems, KeepAllPiecesInTheirGroup)
{
    Run([&] {
        s.Filled(1, 3, 4).GroupItems("A B C").Overwrite(NewClips(1), 21).Succeeds();
        // After the move X lies from 1 to 2 and Y from 3 to 9. Both pieces of A and the rest of C
        // stay in the old group, B is covered, and the new clips don't join.
        s.Overwrite(NewClips(1, 6), 23).Succeeds().Select("X Y").Move(-20).Gives("0 A 1 X 2 A@2 3 Y 9 C@1 12")
            .Groups({"0 A 1 - 2 A@2 3 - 9 C@1 12"}).Links({"0 A 1", "1 X 2", "2 A@2 3", "3 Y 9", "9 C@1 12"});
    });
}

TEST_F(AddItems, BringTheirLinksAndGroups)
{
    Run([&] {
        // The copy of A overwrites B, which leaves the old group with A alone. The copies have a
        // group and links of their own, and the selection stays on the original.
        s.Filled(1, 2).GroupItems("A B").Select("A B").Paste(1).Gives("0 A 1 A 2 B 3")
            .Groups({"0 A 1", "1 A 2 B 3"}).Links({"0 A 1", "1 A 2", "2 B 3"}).Selected("0 A 1");
    });
}

TEST_F(AddItems, RefuseWhatLiesOnATrack)
{
    Run([&] { Add(s.Filled(1, 2).GetStage().Pick("A"), 5).IsRefused(); });
}

TEST_F(AddItems, LeaveNoTrackLockedWhenTheyFail)
{
    Run([&] {
        // The fade is picked without its clip and sent to 20, past the end of the last clip at 9.
        // Both edits ask for the other tracks to be locked, and those locks must not outlast the
        // refusal.
        s.Transitions(2, 1, 3, 1).Select("v: A.head");
        s.Move(20, {.lockOthers = true}).IsRefused();
        Add(stage.Pick("v: A.head")->DeepClone(), 20, true).IsRefused();
    });
}

TEST_F(MoveItems, RoundSoundByStepsThatUndoTakesBack)
{
    Run([&] {
        s.Empty(1).Overwrite({.duration = 10.6 * kFrame, .inPoint = 0.2 * kFrame, .hasVideo = false}, 0, {.grid = Grid::kSamples})
            .Gives("a0: 0 X 16960s");
        s.Overwrite(Sound(0.4 * kFrame), 10.6 * kFrame, {.grid = Grid::kSamples}).Gives("a0: 0 X 16960s Y 11f");
        // Moved, X is rounded out to 11 whole frames with its in point at 0, and Undo must bring
        // back the exact samples.
        s.Select("X").Move(2).Gives("a0: 16960s Y 11f - 2 X@0 2+11f");
        // Y would vanish if both its ends were rounded, so only its start goes to a frame, from
        // 10.6 to 11, and it keeps its 640 samples.
        s.Deselect().Select("Y").Move(1).Gives("a0: 1+11f Y 1+18240s - 2 X@0 2+11f");
    });
}

TEST_F(MoveItems, LoseAFadeThatIsRoundedAway)
{
    Run([&] {
        s.Empty(1).Overwrite(Sound(10.4 * kFrame), 0, {.grid = Grid::kSamples}).Succeeds();
        s.AddTransition("a0", 10.4 * kFrame, {.duration = 0.2 * kFrame, .grid = Grid::kSamples}).Gives("a0: 0 X 16320s<16640s");
        // The sound of 10.4 frames becomes 10, and its fade of 0.2 comes to nothing.
        s.Select("X").Move(1, {.expand = true}).Gives("a0: 1 X 1+10f");
    });
}

TEST_F(MoveItems, ByWholeFramesWhenSoundLeadsPictures)
{
    Run([&] {
        s.Empty(1).Overwrite(Sound(1), 1 + 0.25 * kFrame, {.grid = Grid::kSamples}).Succeeds();
        s.Overwrite(Pictures(1), 2).Succeeds().Select("X Y");
        // The step of 0.6 becomes one frame for both, so X keeps its quarter of a frame off the
        // grid. In the move by -10 X stops at 400 samples instead of 0, since the last whole frame
        // that fits ends there.
        s.Move(0.6 * kFrame).Gives("v0: 2+1f Y 3+1f; a0: 1+2000s X 2+2000s");
        s.Move(-10).Gives("v0: 1 Y 2; a0: 400s X 1+400s");
    });
}

TEST_F(MoveItems, CoverASliverInTheirFeedbackToo)
{
    Run([&] {
        s.Filled(1, 1, 3).LiftTrack("a0", 0, 3).Succeeds();
        const SequenceRef sequence(stage.GetSequence());
        // The razor works on the track itself, which doesn't round to frames as the editor does,
        // and so leaves a sliver of a tenth of a frame.
        Do(sequence->GetTrackOf({kTrackItemType_Clip, kMediaType_Video, 0, {}})->CreateRazorAction(TickTime(0.1 * kFrame))).Succeeds();
        s.Select("A").QueryMove(4).Gives("Ok", "v0: 4 # 7");
        s.Move(4).Gives("v0: 4 A 7");
    });
}

TEST_F(MoveItems, FollowTheTimeThatTheirRippleCloses)
{
    Run([&] {
        // B is sent to 3, but taking it out closes one second before that point, so it lands at 2,
        // between C and D.
        s.Filled(1, 4).Select("B").Move(2, {.insert = true, .ripple = true}).Gives("0 A 1 C 2 B 3 D 4");
        // The target 2.5 lies inside the second that closes, so B comes back to 2 and now
        // overwrites D.
        s.Move(0.5, {.ripple = true}).Gives("0 A 1 C 2 B 3");
    });
}

TEST_F(MoveItems, LockTheOtherTracksOnlyWhileTheyStayOnTheirs)
{
    Run([&] {
        // C on the other tracks keeps the time under A from closing, so B stays at 1. With
        // lockOthers those tracks don't count, and B moves up to 0.
        s.Filled(2, 2).Select("A").Move(2, {.ripple = true}).Gives("1 B 2 A 3").Undo();
        s.Select("A").Move(2, {.ripple = true, .lockOthers = true}).Gives("0 B 1 A 2").Undo();
        // Here A changes tracks, so lockOthers must not hold the ones it comes to: C is cut at 0.5
        // and the time from there moves by 1 on va0 as well.
        s.Select("A").Move(0.5, {.videoTracks = 1, .audioTracks = 1, .insert = true, .lockOthers = true})
            .Gives("va0: 2 B 3; va1: 0 C 0.5 A 1.5 C@0.5 2 D 3");
    });
}

TEST_F(MoveItems, MakeRoomOnEveryTrackThatTheyComeTo)
{
    Run([&] {
        // A goes to va1 and C to va2, neither with a sync lock. Both tracks are still pushed on by
        // 1, so D, E and F are not overwritten.
        s.Filled(3, 2).ClearSyncLock("va1 va2").Select("A C").Move(0, {.videoTracks = 1, .audioTracks = 1, .insert = true})
            .Gives("va0: 2 B 3; va1: 0 A 1 - 2 D 3; va2: 0 C 1 E 2 F 3");
    });
}

TEST_F(MoveItems, TakeTheirFadesAlongToATrackOfAnotherLayout)
{
    Run([&] {
        s.Empty(1).Overwrite(Sound(4), 0).Succeeds().Overwrite(Sound(4), 4).Succeeds();
        s.AddTransition("a0", 4, {.alignment = 0, .oneSided = true}).Succeeds().AddTransition("a0", 8).Gives("a0: 0 X 4>5 Y 7<8");
        // Gives the second sound a mono clip in place of its stereo one. It can then no longer go
        // to a0 and needs a new track, where both of its fades must follow.
        const ClipTrackItemRef mono(TrackItemGroupRef(stage.Make(Sound(4)))->GetFirstTrackItem());
        IAudioClipRef(mono->GetClip())->SetChannelType(MF::kAudioChannelType_Mono);
        Do(ClipTrackItemRef(Item("Y"))->CreateSetChildClipAction(mono->GetChildClip())).Gives("a0: 0 X 4>5 Z 7<8");
        s.Select("X Z").Paste(10).Gives("a0: 0 X 4>5 Z 7<8 - 10 X 14; a1: 14>15 Z 17<18").Undo();
        s.Move(10, {.expand = true}).Gives("a0: 10 X 14; a1: 14>15 Z 17<18");
    });
}

TEST_F(MoveItems, KeepSoundClearOfThePartnerThatStays)
{
    Run([&] {
        s.Empty(2).Overwrite(Sound(1), 0).Succeeds().Overwrite(Sound(1), 0, {.audioTracks = 1}).Succeeds();
        // Y would land on X, its own partner, which isn't moving. The offset of -1 is dropped and
        // Y stays on a1.
        s.LinkItems("X Y").Select("Y").QueryMove(0, {.audioTracks = -1}).Gives("Ok", "a1: 0 # 1");
        s.Move(0, {.audioTracks = -1}).Gives("").Links({"a0: 0 X 1; a1: 0 Y 1"});
    });
}

TEST_F(MoveItems, StayInTheirOneLink)
{
    Run([&] {
        s.Filled(2, 1).UnlinkItem("A").UnlinkItem("B").LinkItems("A B");
        // All four items share one link, which has to hold while they part. The selection grows
        // with each Select, so the next move takes A along with the picture of B.
        s.Select("A").Move(2, {.expand = true}).Gives("2 A 3").Links({"va0: 2 A 3; va1: 0 B 1"});
        s.Select("v: B").Move(1, {.expand = true}).Succeeds().Links({"va0: 3 A 4; v1: 1 B 2; a1: 0 B 1"});
        s.Deselect().Select("v: A").Move(-2, {.videoTracks = 1}).Gives("v0: -; v1: 1 A 2")
            .Links({"v1: 1 A 2; a0: 3 A 4; a1: 0 B 1"});
    });
}

TEST_F(MoveItems, StayInTheirGroup)
{
    Run([&] {
        // Only the picture of A moves; its group and its link reach across the distance to the
        // sound that stays.
        s.Filled(1, 3, 3).GroupItems("A B").Select("v: A").Move(10).Succeeds()
            .Groups({"v0: 3 B 6 - 10 A 13; a0: 0 A 3 B 6"}).Links({"v0: 10 A 13; a0: 0 A 3", "3 B 6", "6 C 9"}).Undo();
        s.Select("A A B").QueryMove(6).Gives("Ok", "6 # 9 # 12");
        s.Move(6, {.expand = true}).Gives("6 A 9 B 12").Groups({"6 A 9 B 12"}).Links({"6 A 9", "9 B 12"});
    });
}

TEST_F(MoveItems, LeaveAPartnerInAGroupOfItsOwn)
{
    Run([&] {
        // The picture of A is in a group and its sound is not. Moving the sound keeps the link but
        // doesn't draw the sound into that group.
        s.Filled(1, 2).UnlinkItem("A").UnlinkItem("B").GroupItems("v: A B").LinkItems("A");
        s.Select("a: A").Move(2).Succeeds().Groups({"v0: 0 A 1 B 2"}).Links({"v0: 0 A 1; a0: 2 A 3"});
    });
}

TEST_F(MoveItems, DoNotJoinTheOtherLinkOfAPartner)
{
    Run([&] {
        // The picture of A is in two links, one with its sound and one with the picture of B. The
        // moved B must keep to its own and not end up linked to the sound.
        s.Filled(1, 2).UnlinkItem("B").LinkItems("v: A B").Select("v: B").Move(2).Succeeds()
            .Links({"0 A 1", "v0: 0 A 1 - 3 B 4"});
    });
}

TEST_F(MoveItems, LeaveWhatFollowsAClipThatTheySplitWithItsSecondPiece)
{
    Run([&] {
        s.Empty(1);
        for (const double start : {0, 1, 4}) s.Overwrite(Pictures(start == 1 ? 3 : 1), start).Succeeds();
        // X lands at 2 and cuts Y, which lay from 1 to 4. The link is split there as well: X stays
        // with the first piece, and Z, which follows, goes with the second.
        s.LinkItems("X Y Z").Select("X").Move(2, {.insert = true}).Gives("v0: 1 Y 2 X 3 Y@1 5 Z 6");
        s.Links({"v0: 1 Y 2 X 3", "v0: 3 Y@1 5 Z 6"});
    });
}

TEST_F(MoveItems, FollowTheirLinkIntoTheGroupOfAClipThatTheySplit)
{
    Run([&] {
        s.Empty(1).Overwrite(Pictures(4), 0).Succeeds();
        for (const double start : {4, 5, 6}) s.Overwrite(Pictures(1), start).Succeeds();
        // W lands inside X, whose group holds Y, and Y is linked to W. That link brings W and Z
        // into the group.
        s.GroupItems("X Y").LinkItems("Y Z W").Select("W").Move(-5).Gives("v0: 0 X 1 W 2 X@2 4 Y 5 Z 6");
        s.Links({"v0: 1 W 2 - 4 Y 5 Z 6"}).Groups({"v0: 0 X 1 W 2 X@2 4 Y 5 Z 6"});
    });
}

TEST_F(MoveItems, StaySelectedWithTheirTransitions)
{
    Run([&] {
        // The clips and the transitions move by 2 together, so the cut at 6 is found at 4 and all
        // four are still selected.
        s.Transitions(1, 1, 3, 1).Select("v: B C B.tail C.tail").Move(-2, {.insert = true})
            .Succeeds().Selected("v0: 1 B 3.5<4>4.5 C 6<7");
    });
}

TEST_F(QueryAddItems, RefusesToMakeASequenceLongerThanADay)
{
    Run([&] {
        // The limit is on the end of the sequence: exactly 24 hours is allowed, and one frame more
        // is not.
        s.Empty(1).QueryAdd(NewClips(1), 24 * kHour - 1).Gives("Ok");
        s.QueryAdd(NewClips(1), 24 * kHour - 1 + kFrame).Gives("TooLong");
        s.QueryAdd(NewClips(1), 30 * kHour, {.insert = true}).Gives("TooLong");
        // This sound ends one second before the limit. An insert at 0 pushes it on, so 1 second
        // fits and 2 don't; an overwrite of 2 pushes nothing and is allowed.
        s.Overwrite(Sound(1), 24 * kHour - 2).Succeeds();
        s.QueryAdd(Pictures(1), 0, {.insert = true}).Gives("Ok");
        s.QueryAdd(Pictures(2), 0, {.insert = true}).Gives("TooLong");
        s.QueryAdd(Pictures(2), 0).Gives("Ok");
    });
}

TEST_F(AddTransitions, NeedAClipAtTheirCut)
{
    Run([&] {
        s.Empty(1).Overwrite(NewClips(1, 2), 1).Succeeds();
        s.QueryAddTransition("v0", 0).Gives("ClipMissing");
        s.QueryAddTransition("v0", 0.005).Gives("ClipMissing");
        // A time counts as the cut when it is close enough: 0.01 is 0.3 of a frame and still finds
        // the edge at 1, while 0.011, or 0.33 of a frame, does not.
        s.QueryAddTransition("v0", 1.01).Gives("Ok", "v0: 1>2 # 3");
        s.QueryAddTransition("v0", 1.011).Gives("EdgeMissing");
        s.Lock("v0").QueryAddTransition("v0", 1).Gives("LockedObject");
        s.AddTransition("v0", 1).Gives("");
        s.AddTransition("v1", 1).IsRefused();
        // The fade of 2 seconds fills the whole clip, so none is left for another at its end.
        s.AddTransition("a0", 1, {.duration = 2}).Gives("a0: 1>3 X 3");
        s.QueryAddTransition("a0", 3).Gives("NoRoom");
        s.AddTransition("a0", 3).Gives("");
    });
}

TEST_F(AddTransitions, UseOnlyTheSpareMediaWhereThereIsSome)
{
    Run([&] {
        // A transition lasts 1 second unless told otherwise. With 0.2 of spare media it shrinks to
        // 0.2 on either side of the cut. An odd number of frames can't be halved, so of 5 the
        // third goes after the cut.
        s.Trimmed(1, 2, 3, 0.2).AddTransition("v0", 3).Gives("v0: 0 A 2.8<3>3.2 B 6");
        s.AddTransition("a0", 3).Gives("a0: 0 A 2.8<3>3.2 B 6").Undo();
        s.AddTransition("a0", 3, {.duration = 5 * kFrame}).Gives("a0: 0 A 3-2f<3>3+3f B 6");
    });
}

// Only with spare media does a transition of sound join two clips.
TEST_F(AddTransitions, OfSoundFareInLaterEditsAsThoseOfPicturesDo)
{
    Run([&] {
        s.Trimmed(1, 3, 3, 1);
        for (const char* track : {"v0", "a0"})
            for (const double cut : {3, 6}) s.AddTransition(track, cut).Succeeds();
        s.Shows("0 A 2.5<3>3.5 B 5.5<6>6.5 C 9");

        // The piece after the razor lasts only 0.2 up to the cut, so the transition starts at 2.8
        // instead of 2.5.
        s.Razor(2.8).Gives("0 A 2.8 A@3.8 2.8<3>3.5 B 5.5<6>6.5 C 9").Undo();
        // The lift takes out the cut at 3 and its transition with it, while the one at 6 stays.
        s.Lift(2.8, 4).Gives("0 A 2.8 - 4 B@2 5.5<6>6.5 C 9").Undo();
        s.Extract(4, 5).Gives("0 A 2.5<3>3.5 B 4 B@3 4.5<5>5.5 C 8").Undo();

        // B has 1 second of spare media, and its transitions already use half of that.
        s.Select("B").QuerySlip(2).Gives("0.5");
        s.Roll(kHead, 0.5).Gives("0 A 3<3.5>4 B@1.5 5.5<6>6.5 C 9").Undo();
        s.Slide(0.5).Gives("0 A 3<3.5>4 B 6<6.5>7 C@1.5 9").Undo();
        s.Trim(kTail, -1, {.ripple = true}).Gives("0 A 2.5<3>3.5 B 4.5<5>5.5 C 8").Undo();
        // B is still selected along with C. Their common transition is copied, but the one to A is
        // not, as A stays behind.
        s.Select("C").Paste(10).Gives("0 A 2.5<3>3.5 B 5.5<6>6.5 C 9 - 13 B 15.5<16>16.5 C 19").Undo();
        s.Move(10, {.expand = true}).Gives("0 A 3 - 13 B 15.5<16>16.5 C 19");
    });
}

TEST_F(AddTransitions, TakeThePlaceOfTheOneThatIsThere)
{
    Run([&] {
        s.Filled(1, 2, 3).AddTransition("a0", 3, {.alignment = 0}).Gives("a0: 0 A 2<3 B 6");
        s.AddTransition("v0", 3, {.oneSided = true}).Gives("v0: 0 A 2<3 B 6");
        // Two single fades can meet at one cut, printed with "|" between them.
        s.AddTransition("v0", 3, {.duration = 2, .alignment = 0, .oneSided = true}).Gives("v0: 0 A 2<3|3>5 B 6");
        const ITrackItemRef tail = Item("v: A.tail"), head = Item("v: B.head");
        s.AddTransition("v0", 3, {.duration = 0.5}).Gives("");
        // The new transition has replaced the tail of A, while the head of B is still the same
        // object.
        EXPECT_TRUE(Item("v: A.tail") != tail && Item("v: B.head") == head);

        // A single fade gives way to a transition over the cut, and that one passes its place on.
        s.Undo().Undo().AddTransition("v0", 3).Gives("v0: 0 A 2.5<3>3.5 B 6").Select("v: A.tail");
        s.AddTransition("v0", 3, {.duration = 2, .alignment = 0, .oneSided = true}).Gives("").Selected("-");
    });
}

TEST_F(AddTransitions, LeaveTheCutThatTheyWereAt)
{
    Run([&] {
        s.Transitions(2, 1, 3, 1).Select("v: B.tail").Remove().Succeeds();
        const ITransitionTrackItemRef transition = Transition("v: A.tail");
        // Adding a transition that already lies on a track moves it, so the cut at 3 is left bare.
        Do(stage.GetEditor()->CreateAddTransitionAction(transition, 0, TickTime(6.0), false, kMediaType_Video))
            .Gives("v0: 0>1 A 3 B 5.5<6>6.5 C 8<9");
        // With only the clip after the cut given, it becomes a fade at the head of F and replaces
        // the transition between E and F.
        Do(stage.GetSequence()->CreateAddTransitionAction(transition, nullptr, IClipTrackItemRef(Item("v: F"))))
            .Gives("v0: 0>1 A 3 B 6 C 8<9; v1: 0>1 D 2.5<3>3.5 E 6>7 F 8<9");
        s.Lock("v1");
        // The transition now lies on v1, and the lock there refuses the move even though v0 is
        // free.
        EXPECT_EQ(stage.GetEditor()->QueryAddTransition(transition, kMediaType_Video, 0, TickTime(3.0), false, kMediaType_Video, nullptr),
                  kSequenceResult_LockedObject);
        Do(stage.GetSequence()->CreateAddTransitionAction(transition, IClipTrackItemRef(Item("v: A")), nullptr)).IsRefused();
    });
}

TEST_F(DragTransitions, StopAtTheCutTheMediaAndTheNextTransition)
{
    constexpr bool kMedia = true, kAnyMedia = false;
    // Clips last 3 seconds with 1 of spare media, and the transitions lie at 0 to 1, 2.5 to 3.5,
    // 5.5 to 6.5 and, for sound, 8 to 9. The start of A.tail can go forward by 0.5 to its cut and
    // back by 0.5 to the limit of the media. Without that limit it goes back by 1.5, to the end of
    // A.head. A single fade keeps at least one frame, hence "-1+1f", and its outer edge can't
    // move.
    const struct { const char* item; Handle handle; double request; bool limitToMedia; const char *answer, *feedback; } kRows[] = {
        {"v: A.tail", kStart,  2,    kMedia,    "0.5",   ""},
        {"v: A.tail", kStart, -3,    kMedia,    "-0.5",  ""},
        {"v: A.tail", kStart, -3,    kAnyMedia, "-1.5",  "v0: 1<1.5>3.5"}, // a copy keeps its alignment
        {"v: A.tail", kEnd,   -2,    kMedia,    "-0.5",  "v0: 2.5<3>3"},
        {"v: A.tail", kEnd,    3,    kMedia,    "0.5",   "v0: 2.5<3>4"},
        {"v: A.tail", kEnd,    3,    kAnyMedia, "2",     ""},
        {"v: A.tail", kEnd,    0.11, kMedia,    "3f",    ""},
        {"v: B.tail", kEnd,    5,    kAnyMedia, "2.5",   ""},
        {"v: A.tail", kWhole,  2,    kMedia,    "0.5",   "v0: 3<3.5>4"},
        {"v: A.tail", kWhole, -2,    kMedia,    "-0.5",  ""},
        {"v: A.head", kStart,  0.5,  kMedia,    "0",     ""},
        {"v: A.head", kWhole,  0.5,  kMedia,    "0",     ""},
        {"v: A.head", kEnd,   -2,    kMedia,    "-1+1f", ""},
        {"v: A.head", kEnd,    3,    kMedia,    "1.5",   ""},
        {"a: C.tail", kStart,  2,    kMedia,    "1-1f",  ""},
        {"a: C.tail", kStart, -5,    kMedia,    "-2",    ""},
    };
    Run([&] {
        s.Trimmed(1, 3, 3, 1).AddTransition("a0", 9).Succeeds();
        for (const double cut : {0, 3, 6}) s.AddTransition("v0", cut).Succeeds();
        for (const auto& row : kRows) {
            SCOPED_TRACE(&row - kRows);
            Drag(row.item, row.handle, row.request, row.limitToMedia).Gives(row.answer, row.feedback);
        }
        s.Lock("v0");
        for (const Handle handle : {kStart, kEnd, kWhole}) Drag("v: A.tail", handle, 0.2).Gives("0");
    });
}

TEST_F(DragTransitions, BeyondMediaThatTheyHaveUsedUpAlready)
{
    Run([&] {
        // Clips from Filled have no spare media, so this transition is already past it. The limit
        // to media must then not hold the drag back.
        s.Filled(1, 2, 3).AddTransition("v0", 3).Succeeds();
        Drag("v: A.tail", kStart, -1).Gives("-1");
        Drag("v: A.tail", kEnd, 1).Gives("1");
    });
}

TEST_F(DragTransitions, NeverAgainstTheRequest)
{
    Run([&] {
        s.Trimmed(1, 2, 3, 1).AddTransition("a0", 3, {.duration = 10.6 * kFrame, .grid = Grid::kSamples})
            .Gives("a0: 0 A 3-8480s<3>3+8480s B 6");
        // The start lies 5.3 frames before the cut. With the request it would be at 5.4, which
        // rounds to 5 and would move it forward, so the answer is 0.
        Drag("a: A.tail", kStart, -0.1 * kFrame).Gives("0");
        Drag("a: A.tail", kEnd, 0.1 * kFrame).Gives("0");
        Drag("a: A.tail", kWhole, -0.1 * kFrame).Gives("0");
        s.AddTransition("a0", 0, {.duration = 0.5 * kFrame, .grid = Grid::kSamples}).Succeeds();
        // The fade is only half a frame long, and keeping one whole frame would lengthen it when
        // asked to shorten.
        Drag("a: A.head", kEnd, -1).Gives("0");
    });
}

// clang-format on

TEST_F(AddItems, TakeTheFormatOfTheSequenceUntilThatIsUndone)
{
    Run([&] {
        s.Empty({.isNTSC = true});
        const ITrackItemSelectionRef items = stage.Make(Pictures(1));
        // Refers to the very item that is added, so the test can read its clip before and after
        // the undo.
        const ClipTrackItemRef item(TrackItemGroupRef(items)->GetFirstTrackItem());
        const auto filter = ORX::NewInstance<TestFilter>("KT.Blur", std::vector<ParamDefinition>());
        Execute(IComponentChainEditorRef(item->GetComponentChain())
                    ->CreateAppendAction(ComponentFactory::CreateVideoFilterComponent(filter)));

        // A second of 30 frames is rounded to 30 of NTSC. The item also takes on the sequence's
        // rate and frame, and its filter learns of the sequence.
        Add(items, 0).Gives("v0: 0 X 30f");
        EXPECT_EQ(item->GetClip()->GetFrameRate(), kelmediatypes::kFrameRate_VideoNTSC);
        EXPECT_EQ(IVideoSegmentsRef(item)->GetFrameRect(), stage.GetSequence()->GetVideoFrameRect());
        EXPECT_EQ(filter->GetSequence(), stage.GetSequence());
        s.Undo();
        EXPECT_EQ(item->GetClip()->GetFrameRate(), kelmediatypes::kFrameRate_Video30);
        EXPECT_EQ(item->GetClip()->GetOutPoint(), TickTime(1.0));
        EXPECT_EQ(IVideoSegmentsRef(item)->GetFrameRect(), (ORX::ParamRect{0, 0, 320, 240}));
    });
}

TEST_F(AddItems, AnInsertTellsOfBothMediaTypesToTheEndOfTime)
{
    Run([&] {
        std::vector<std::pair<ChangedRange, ChangedRange>> heard;
        const auto document = ORX::NewInstance<TestNode>();
        // The node is the root over the sequence, so the sequence's messages reach its
        // onChildMessage.
        document->SetRoot(document.Get());
        document->Add(INodePrivateRef(s.Empty(1).GetStage().GetSequence()));
        document->onChildMessage = [&](const ORX::Message& inMessage) {
            if (const auto* changed = ORX::MessageAs<SequenceChangedMessage>(inMessage))
                heard.emplace_back(changed->video, changed->audio);
        };
        const ChangedRange span{TickTime(2.0), TickTime(3.0)}, rest{TickTime(2.0), kelmediatypes::kTime_Max};
        s.Overwrite(Pictures(1), 2).Succeeds().Undo();
        // One message for the edit and one for its undo, with an empty range for the sound. The
        // exchange clears the list for the insert.
        EXPECT_EQ(std::exchange(heard, {}), std::vector(2, std::pair(span, ChangedRange())));
        s.Insert(Pictures(1), 2).Succeeds().Undo();
        // An insert can push on all that follows, sound included, so both ranges run from 2 to the
        // end of time even though only pictures are added.
        EXPECT_EQ(heard, std::vector(2, std::pair(rest, rest)));
    });
}

TEST_F(QueryAddItems, RefusesASequenceInsideItself)
{
    const auto nest = [](const ISequenceRef& inSequence) {
        return ItemsOf(MasterClipFactory::CreateMasterClip(inSequence, nullptr));
    };
    // Makes a new sequence that holds the given items, so that nesting can be built up in levels.
    const auto around = [](const ITrackItemSelectionRef& inItems,
                           MF::AudioChannelType inChannels = MF::kAudioChannelType_Stereo) {
        const ISequenceRef outer =
            CreateSequence(kelmediatypes::kFrameRate_Video30, kelmediatypes::kFrameRate_Audio48000, inChannels);
        Execute(ISequenceEditorRef(outer)->CreateAddItemsActionWithoutTargets(inItems, {}, 0, 0, false, false, false,
                                                                              kMediaType_Video));
        return outer;
    };
    // The media only names the sequence by its ID, without holding it as a nested clip.
    const auto madeFrom = [](const ISequenceRef& inSequence) {
        return ItemsOf(
            MasterClipFactory::CreateMasterClip({MakeMedia({.madeFromSequence = inSequence->GetUniqueID()})}, {}));
    };
    Run([&] {
        const ISequenceRef target = s.Filled(1, 1).GetStage().GetSequence();
        const ISequenceRef stranger = around(stage.Build({}));
        EXPECT_EQ(QueryAdd(nest(stranger)), kSequenceResult_Ok);
        EXPECT_EQ(QueryAdd(madeFrom(stranger)), kSequenceResult_Ok);
        // Three ways back to the target: directly, through another sequence, and through media
        // made from it. Without the check each of them is accepted, so it is the check alone that
        // refuses.
        for (const ITrackItemSelectionRef& items : {nest(target), nest(around(nest(target))), madeFrom(target)}) {
            EXPECT_EQ(QueryAdd(items), kSequenceResult_RecursiveNesting);
            EXPECT_EQ(QueryAdd(items, false), kSequenceResult_Ok);
        }
        EXPECT_EQ(QueryAdd(nest(around(stage.Build({}), MF::kAudioChannelType_16))), kSequenceResult_InvalidSelection);
    });
}

TEST_F(QueryAddItems, AnswersForASequenceWithoutTrackGroups)
{
    // Made without the stage, since this sequence must have no track groups.
    const ISequenceEditorRef editor = Sequence::Create(u"Bare", false);
    EXPECT_EQ(editor->QueryAddItems(stage.Build({}), {}, 0, 0, false, false, kMediaType_Video, true, nullptr, nullptr),
              kSequenceResult_TracksMissing);
}

} // namespace
} // namespace BE::Test
