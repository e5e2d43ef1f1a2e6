/*
 * Checks the editor's answers about edits that are not made yet: whether a ripple delete or a
 * track range is allowed, how far each stretch would close up, which video track could take a new
 * clip in place of the selected ones, and which clips a trim selection comes down to. Helpers ask
 * by item names and turn the answers into text or seconds. Within a test the lifts, locks and
 * undos add up, so the order of the expectations matters.
 */
#include "Sequence/SceneTest.h"

namespace BE::Test {
namespace {

using RemovalQueries = SceneTest;
using EditPoints = SceneTest;

std::string AskRipple(Scene& s, std::string_view inItems, bool inCheckRipple = true)
{
    return ToText(s.GetStage().GetEditor()->QueryRippleDelete(s.GetStage().Pick(inItems), inCheckRipple));
}

std::string AskRange(Scene& s, double inStart, double inEnd)
{
    return ToText(s.GetStage().GetEditor()->QueryTrackRange(kMediaType_Video, 0, TickTime(inStart), TickTime(inEnd)));
}

using Offsets = std::vector<std::pair<double, double>>;
Offsets AskOffsets(Scene& s, std::string_view inItems)
{
    std::vector<std::pair<TickTime, TickTime>> times;
    s.GetStage().GetEditor()->GetRippleDeleteOffsets(s.GetStage().Pick(inItems), times);
    Offsets offsets;
    for (const auto& [start, offset] : times) offsets.emplace_back(start.ToSeconds(), offset.ToSeconds());
    return offsets;
}

std::pair<ORX::SInt64, bool> AskFreeTrack(Scene& s, std::string_view inItems)
{
    bool isAudioFree = true;
    const ORX::SInt64 track = s.GetStage().GetEditor()->FindFreeVideoTrack(s.GetStage().Pick(inItems), isAudioFree);
    return {track, isAudioFree};
}

TEST_F(RemovalQueries, ARippleDeleteNeedsOneStretchWithRoomOnEveryUnlockedTrack)
{
    Run([&] {
        s.Trio(1, 2, 1);
        EXPECT_EQ(AskRipple(s, ""), "InvalidSelection");
        EXPECT_EQ(AskRipple(s, "B"), "Ok");
        // The sound of B still fills the time that would close. Without the ripple check that does
        // not matter, and once a0 is locked it no longer counts.
        EXPECT_EQ(AskRipple(s, "v: B"), "NoRipple");
        EXPECT_EQ(AskRipple(s, "v: B", false), "Ok");
        EXPECT_EQ(AskRipple(s, "v: C"), "Ok"); // the sound has a hole there
        EXPECT_EQ(AskRipple(s, "A; v: E"), "Ok");
        s.Lock("a0");
        EXPECT_EQ(AskRipple(s, "v: B"), "Ok");
        EXPECT_EQ(AskRipple(s, "a: B", false), "LockedObject");
    });
}

TEST_F(RemovalQueries, AClipThatGoesIsInTheWayOfNothing)
{
    Run([&] {
        s.Filled(1, 2, 2).LiftTrack("a0", 2, 3).Gives("a0: 0 A 2 - 3 B@1 4");
        EXPECT_EQ(AskRipple(s, "v: B"), "Ok");
        // The sound has a gap from 2 to 3, so one second closes: the rest of B moves from 3 to 2.
        s.Select("v: B").Remove({.ripple = true}).Gives("v0: 0 A 2; a0: 0 A 2 B@1 3");
    });
}

TEST_F(RemovalQueries, ARangeIsJudgedByTheRoomThatIsThereAlready)
{
    Run([&] {
        s.Trio(1, 2, 1);
        EXPECT_EQ(AskRange(s, 1, 2), "NoRipple");
        EXPECT_EQ(AskRange(s, 2, 3), "Ok");
        EXPECT_EQ(AskRange(s, 8, 9), "Ok");
        EXPECT_EQ(AskRange(s.Lock("v0"), 2, 3), "LockedObject");
    });
}

TEST_F(RemovalQueries, OffsetsCountWhatIsSelectedAndTheFirstGapOfEachTrack)
{
    Run([&] {
        s.Filled(1, 3, 4);
        // The clips are 4 seconds long, so A starts at 0 and C at 8. Each stretch gets its own
        // length as offset; the second is not the sum of both.
        EXPECT_EQ(AskOffsets(s, "A C"), (Offsets{{0, -4}, {8, -4}}));
        EXPECT_EQ(AskOffsets(s, "v: B"), (Offsets{{4, 0}}));
        // All of the first gap counts, and nothing of the second.
        s.LiftTrack("a0", 3, 4.5).Succeeds().LiftTrack("a0", 6, 7).Succeeds().Lock("a0");
        // The picture of B would allow 4 seconds, but the first gap on a0, from 3 to 4.5, allows
        // 1.5, and the lock on a0 does not lift that limit.
        EXPECT_EQ(AskOffsets(s, "v: B"), (Offsets{{4, -1.5}}));
    });
}

TEST_F(RemovalQueries, TheFreeTrackKeepsWhatLiesOverWhat)
{
    Run([&] {
        // v3: G H
        // v2: E F
        // v1: C D
        // v0: A B
        s.Filled(4, 2);
        // A track fits if nothing unselected is left on it in the time of the selection. For A and
        // D that time is 0 to 2; B stays on v0, C on v1, and v2 and v3 are full, so the answer is
        // 4. With no picture selected it is -1.
        const struct {
            const char* items;
            ORX::SInt64 track;
            bool isAudioFree;
        } cases[] = {
            {"", -1, true},           {"a: A B", -1, true},       {"C D", 1, true},
            {"A C", 0, false},        {"v: A C D", 1, false},     {"v: A D", 4, false},
            {"v: A B E F", 0, false}, {"v: A C E F G", 2, false}, {"v: C D; a: C", 1, false},
        };
        for (const auto& [items, track, isAudioFree] : cases)
            EXPECT_EQ(AskFreeTrack(s, items), std::pair(track, isAudioFree)) << items;

        // v2:   F
        // v1: C D        C has to stay over the new clip, and D under it.
        // v0: A
        s.Lift(1, 2, "v0").Succeeds().Lift(0, 1, "v2").Succeeds();
        EXPECT_EQ(AskFreeTrack(s, "v: A F").first, 4);
        // Without D nothing has to lie under F, so the track of A will do. With D back and C gone
        // instead, the new clip must stay over D, which leaves v2.
        EXPECT_EQ(AskFreeTrack(s.Lift(1, 2, "v1").Succeeds(), "v: A F").first, 0);
        EXPECT_EQ(AskFreeTrack(s.Undo().Lift(0, 1, "v1").Succeeds(), "v: A F").first, 2);

        // With no track free among its own, the first empty one above them is taken.
        s.Undo().Undo().Undo().Lift(0, 2, "v3").Succeeds();
        EXPECT_EQ(AskFreeTrack(s, "v: A D").first, 3);
        EXPECT_FALSE(AskFreeTrack(s.Lock("a1"), "C D").second);

        // E ends where the rest of C begins, and so need not stay over it.
        s.Lift(0.25, 2, "v0").Succeeds().Lift(0, 0.5, "v1").Succeeds();
        s.Lift(0, 0.25, "v2").Succeeds().Lift(0.5, 2, "v2").Succeeds();
        EXPECT_EQ(AskFreeTrack(s, "v: A E; a: C").first, 0);
    });
}

TEST_F(EditPoints, AreTheOutermostSelectedClipsOfUnlockedTracks)
{
    Run([&] {
        s.Filled(2, 3).Lock("a0");
        const auto normalize = [&](SequenceTrimType inSide) {
            return ITrackItemGroupRef(stage.GetEditor()->NormalizeTrimSelection(stage.Pick("A C; a: E"), inSide));
        };
        // a0 is locked, so the sounds of A and C drop out. E is the one clip picked on a1 and thus
        // both the first and the last there.
        stage.Expect(normalize(kSequenceTrimType_Head), "v0: 0 A 1; a1: 1 E 2");
        stage.Expect(normalize(kSequenceTrimType_Tail), "v0: 2 C 3; a1: 1 E 2");
    });
}

} // namespace
} // namespace BE::Test
