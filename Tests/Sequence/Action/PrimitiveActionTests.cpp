/*
 * Runs small edit actions, alone or composed, on short tracks and compares the outcome with a
 * drawing, a lock state or the messages heard. Put and Join fill the fixture's current track
 * mTrack, Do performs an action, and Overhear gathers messages from then on. In a drawing numbers
 * are times, B@11 is B entered at 11 in its media, and 9<11>13 is a transition from 9 to 13 over a
 * cut at 11.
 */
#include "BE/Sequence/IAudioTrack.h"
#include "BE/Video/VideoSegmentMessages.h"
#include "Sequence/Action/ClipItemActions.h"
#include "Sequence/Action/NotificationActions.h"
#include "Sequence/Action/TrackStateActions.h"
#include "Sequence/Action/TransitionItemActions.h"
#include "Sequence/TrackItemGroup.h"
#include "Sequence/TrackTest.h"

namespace BE::Test {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct PrimitiveActionTests : TrackTest {
    static ITrackItemGroupRef GroupOf(const std::vector<ITrackItemRef>& inItems)
    {
        const auto group = ORX::NewInstance<TrackItemGroup>();
        group->AddItems(inItems);
        return group;
    }
};

TEST_F(PrimitiveActionTests, TransitionsFollowTheEndsOfTheirClip)
{
    const ClipTrackItemRef a = Put('A', 0, 10), b = Put('B', 10, 20, 10), c = Put('C', 20, 30, 20);
    Join(a, b, 8, 12);
    Join(b, c, 17, 20);
    // Both trims come before the fit, which goes by the new ends of b. inFavored names the end of
    // b whose transition wins when the two collide.
    const auto roll = [&](const ClipTrackItemRef& inLeft, const ClipTrackItemRef& inRight, double inTo,
                          SequenceTrimType inFavored) {
        return ComposeActions({ClipTrackItem::CreateTrimEndAction(inLeft, At(inTo)),
                               ClipTrackItem::CreateTrimStartAction(inRight, At(inTo)),
                               CreateAction(TrackItemFixTransitionsAction{mSequence, b, inFavored})});
    };
    Expect(roll(a, b, 11, kSequenceTrimType_Head), "0 A 9<11>13 B@11 17<20>20 C@20 30");
    // Moved along whole, the transition would begin at -1, so it is cut off at the start of A and
    // keeps 2 after the cut.
    Expect(roll(a, b, 1, kSequenceTrimType_Head), "0 A 0<1>3 B@1 17<20>20 C@20 30");
    // The transitions now want 14..18 and 17..20. The favored head keeps its 18, and the tail
    // gives up 17..18.
    Expect(roll(a, b, 16, kSequenceTrimType_Head), "0 A 14<16>18 B@16 18<20>20 C@20 30");
    Expect(roll(a, b, 16, kSequenceTrimType_Tail), "0 A 14<16>17 B@16 17<20>20 C@20 30");
    // The head would reach 21, stops at the end of B and leaves the tail transition no room, so
    // that one disappears.
    Expect(roll(a, b, 19, kSequenceTrimType_Head), "0 A 17<19>20 B@19 20 C@20 30");
    Expect(roll(b, c, 11, kSequenceTrimType_Tail), "0 A 8<10>10 B@10 10<11>11 C@11 30");
}

TEST_F(PrimitiveActionTests, FadeThatIsPushedOutLeavesWithoutTies)
{
    const ClipTrackItemRef a = Put('A', 2, 10);
    const TransitionTrackItemRef head = Join(nullptr, a, 2, 4);
    Join(a, nullptr, 7, 10);
    const auto changed = Overhear<TrackChangedMessage>(mTrack);
    // The trimmed clip is 2 long. The favored tail fade, 3 long before, shrinks to 2..4 and crowds
    // out the head fade.
    Do(ComposeActions({ClipTrackItem::CreateTrimEndAction(a, At(4)),
                       CreateAction(TrackItemFixTransitionsAction{mSequence, a, kSequenceTrimType_Tail})}));
    EXPECT_EQ(Draw(), "2 A 2<4");
    EXPECT_FALSE(head->HasIncomingClip() || head->IsInTrack());
    EXPECT_THAT(*changed, ElementsAre("2..10"));
}

TEST_F(PrimitiveActionTests, SliverOfASlowClipKeepsItsPointsApart)
{
    const ClipTrackItemRef a = Put('A', 0, 10, 2);
    const IClipRef clip = a->GetClip();
    Do(clip->CreateSetPlaybackSpeedAction(0.01));
    Do(clip->CreateSetOutPointAction(clip->GetInPoint() + a->GetDuration()));
    // At a speed of 0.01, 7 ticks on the track cover 0.07 ticks of media, so plain rounding could
    // make both points equal.
    Do(ClipTrackItem::CreateTrimEndAction(a, TickTime::TicksToTime(7)));
    EXPECT_LT(clip->GetNativeInPoint(), clip->GetNativeOutPoint());
}

TEST_F(PrimitiveActionTests, LocksOfManyTracks)
{
    const ClipTrackItemRef clip = Put('A', 0, 4);
    // Later calls of Put and Join land on the appended track, while first keeps the old one.
    const ClipTrackRef first = std::exchange(mTrack, AppendTrack());
    const TransitionTrackItemRef fade = Join(Put('B', 0, 4), nullptr, 3, 4);
    Do(SequenceLockUnselectedTracksAction{mSequence, GroupOf({clip, fade})});
    // The fade is in the group, yet its track gets locked: a transition does not count as
    // selecting its track.
    EXPECT_TRUE(!first->IsLocked() && mTrack->IsLocked());
    Do(SequenceSyncLockSelectedTracksAction{mSequence, {1}, {}, false});
    EXPECT_TRUE(first->IsSyncLocked() && !mTrack->IsSyncLocked());
    // Index 0 is valid and 2 is not. The throw must come before track 0 is switched.
    EXPECT_THROW(Do(SequenceSyncLockSelectedTracksAction{mSequence, {0, 2}, {}, false}), exInvalidTrackIndex);
    EXPECT_TRUE(first->IsSyncLocked());
}

TEST_F(PrimitiveActionTests, LockStopsARecordingAndOnlyUndoArmsItAgain)
{
    const IAudioTrackRef audio(
        TrackFactory::CreateAudioClipTrack(MF::kAudioChannelType_Mono, kelmediatypes::kFrameRate_Audio48000, nullptr));
    audio->SetRecordEnabled(true);
    for (const bool isLocked : {true, false}) {
        Do(ITrackRef(audio)->CreateSetLockedAction(isLocked));
        EXPECT_FALSE(audio->IsRecordEnabled());
    }
    mDocument->Undo();
    mDocument->Undo();
    EXPECT_TRUE(audio->IsRecordEnabled());
}

TEST_F(PrimitiveActionTests, Announcements)
{
    const ClipTrackItemRef clip = Put('A', 0, 4), unlinked = Put('B', 8, 9);
    const ClipTrackRef first = std::exchange(mTrack, AppendTrack());
    Do(mSequence->CreateLinkItemsAction(GroupOf({clip, Put('C', 1, 3)})));

    const auto ofFirst = Overhear<TrackInfoChangedMessage>(first), ofSecond = Overhear<TrackInfoChangedMessage>(mTrack);
    // C is not in the group but hears of the change through its link to A. B has no link and
    // causes no message.
    Do(TrackInfoChangedFromLinksAction{mSequence, GroupOf({clip, unlinked})});
    EXPECT_THAT(*ofFirst, ElementsAre("0..4"));
    EXPECT_THAT(*ofSecond, ElementsAre("1..3"));

    const auto changed = Overhear<TrackGroupChangedMessage>(mGroup),
               segments = Overhear<SegmentsChangedMessage>(mGroup);
    Do(SequenceChangedAction{mSequence, At(1), At(2), false, true});
    EXPECT_THAT(*changed, IsEmpty());
    Do(SequenceChangedAction{mSequence, At(1), At(2), true, true});
    mDocument->Undo();
    // Do and undo send one message each. Nothing was cleared since the first
    // SequenceChangedAction, so this also shows that it sent no segment message.
    for (const auto& heard : {changed, segments}) EXPECT_THAT(*heard, ElementsAre("1..2", "1..2"));
    EXPECT_THROW((TrackChangedAction{mTrack, At(1), At(1)}), ContractViolation);
}

} // namespace
} // namespace BE::Test
