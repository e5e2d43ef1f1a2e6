#include "BE/Component/IComponentParamEditor.h"
#include "BE/Core/Exceptions.h"
#include "Component/VideoFilterComponent.h"
#include "Sequence/Action/ClipTrackActions.h"
#include "Sequence/Action/NotificationActions.h"
#include "Sequence/TrackTest.h"
#include "Support/VideoEffects.h"

namespace BE::Test {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Gaps are in brackets.
std::string Spans(const std::vector<ITrackItemRef>& inItems)
{
    std::string text;
    for (const ITrackItemRef& item : inItems) {
        const std::string span = Text(item->GetStart(), item->GetEnd());
        text += (text.empty() ? "" : " ") + (item->GetType() == kTrackItemType_Empty ? '(' + span + ')' : span);
    }
    return text;
}

struct ClipTrackTests : TrackTest {};

struct ClipTrackQueryTests : TrackTest {
    const ClipTrackItemRef mFirst = Put('A', 10, 20), mSecond = Put('B', 30, 40);
};

TEST_F(ClipTrackQueryTests, ItemOrWholeGapAtATimeAndItsNeighbours)
{
    const struct {
        double time;
        const char* aroundIt;
    } kCases[] = {
        {0, "(40..max) (0..10) 10..20"}, {10, "(0..10) 10..20 (20..30)"}, {19, "(0..10) 10..20 (20..30)"},
        {20, "10..20 (20..30) 30..40"},  {29, "10..20 (20..30) 30..40"},  {30, "(20..30) 30..40 (40..max)"},
    };
    for (const auto& [time, aroundIt] : kCases) {
        const ITrackItemRef item = mTrack->GetItemAt(kTrackItemType_Clip, At(time));
        EXPECT_EQ(Spans({mTrack->GetPreviousItem(kTrackItemType_Clip, item), item,
                         mTrack->GetNextItem(kTrackItemType_Clip, item)}),
                  aroundIt);
        EXPECT_EQ(item->GetMediaType(), kMediaType_Video);
    }

    const ITrackItemRef last = mTrack->GetItemAt(kTrackItemType_Clip, At(40));
    EXPECT_EQ(Spans({last, mTrack->GetItemAt(kTrackItemType_Transition, At(15))}), "(40..max) (0..max)");
    EXPECT_THROW(mTrack->GetNextItem(kTrackItemType_Clip, last), ContractViolation);
    EXPECT_THROW(mTrack->GetNextItem(kTrackItemType_Transition, mFirst), ContractViolation);
    EXPECT_THROW(mTrack->GetItemAt(kTrackItemType_Empty, At(0)), ContractViolation);
    EXPECT_THROW(mTrack->GetItemAt(kTrackItemType_Clip, At(-1)), exInvalidTime);
    EXPECT_EQ(AppendTrack()->GetItemAt(kTrackItemType_Clip, At(0))->GetTrackIndex(), 1u);
}

TEST_F(ClipTrackQueryTests, Ranges)
{
    const struct {
        double start, end;
        const char* items;
        bool isFree;
    } kCases[] = {
        {0, 10, "(0..10)", true},
        {10, 10, "10..20", false},
        {15, 20, "10..20", false},
        {15, 35, "10..20 (20..30) 30..40", false},
        {19, 21, "10..20 (20..30)", false},
        {20, 20, "(20..30)", true},
        {20, 30, "(20..30)", true},
        {25, 31, "(20..30) 30..40", false},
        {35, 50, "30..40 (40..max)", false},
        {40, 100, "(40..max)", true},
    };
    std::vector<ITrackItemRef> items;
    for (const auto& [start, end, expected, isFree] : kCases) {
        mTrack->GetItemsInRange(kTrackItemType_Clip, At(start), At(end), items);
        EXPECT_EQ(Spans(items), expected);
        EXPECT_EQ(mTrack->IsRangeFree(kTrackItemType_Clip, At(start), At(end)), isFree) << expected;
    }
    mTrack->GetItems(kTrackItemType_Clip, items);
    EXPECT_EQ(Spans(items), "(0..10) 10..20 (20..30) 30..40 (40..max)");
    mTrack->GetItemsInRangeWithGaps(kTrackItemType_Clip, At(10), At(50), items);
    EXPECT_EQ(Spans(items), "10..20 (10..40) 30..40 (40..max)");
    EXPECT_THROW(mTrack->GetItemsInRange(kTrackItemType_Clip, At(2), At(1), items), exInvalidTimeRange);
    EXPECT_THROW(mTrack->IsRangeFree(kTrackItemType_Clip, At(-1), At(1)), exInvalidTimeRange);
}

TEST_F(ClipTrackQueryTests, OneItemForEachStart)
{
    const ClipTrackItemRef rival = Clip('C', 10, 12);
    EXPECT_THROW(mTrack->AddItem(rival), ContractViolation);
    EXPECT_FALSE(rival->IsInTrack());
    EXPECT_EQ(mTrack->GetItemCount(kTrackItemType_Clip), 2u);
}

TEST_F(ClipTrackQueryTests, ItemIsRemovedByIdentityWhileTheOrderIsWrong)
{
    for (const double start : {30.0, 50.0}) {
        mFirst->SetStart(At(start));
        mTrack->RemoveItem(mSecond);
        EXPECT_THAT(Items(), ElementsAre(mFirst));
        EXPECT_FALSE(mSecond->IsInTrack());
        mFirst->SetStart(At(10));
        mTrack->AddItem(mSecond);
    }
}

TEST_F(ClipTrackQueryTests, RemovingWhatItDoesNotHoldIsNoEdit)
{
    const std::string picture = Draw();
    Expect(ClipTrackRemoveItemAction{mTrack, Clip('C', 22, 24)}, picture);
    Expect(ClipTrackRemoveItemAction{mTrack, mFirst->Clone()}, picture);
    const IActionRef remove = ClipTrack::CreateRemoveItemAction(mTrack, mFirst);
    Expect(ComposeActions({remove, ClipTrack::CreateRemoveItemAction(mTrack, mFirst)}), "30 B 40");
}

TEST_F(ClipTrackTests, ClipTakesItsTransitionsWithItAndIsInUseOnlyWhileItIsThere)
{
    const ClipTrackItemRef a = Put('A', 0, 4), b = Put('B', 4, 8), c = Put('C', 8, 12);
    Join(a, b, 3, 5);
    const TransitionTrackItemRef tail = Join(b, c, 8, 9);
    Join(c, nullptr, 11, 12);
    Expect(ClipTrackRemoveItemAction{mTrack, tail}, "0 A 3<4>5 B 8 C 11<12");
    Expect(ClipTrackRemoveItemAction{mTrack, b}, "0 A 4 - 8 C 11<12");
    Expect(ClipTrackRemoveAllItemsAction{mTrack}, "-");

    EXPECT_TRUE(b->GetClip()->IsInUse());
    Do(ClipTrackRemoveItemAction{mTrack, b});
    EXPECT_FALSE(b->GetClip()->IsInUse());
    EXPECT_EQ(b->GetRoot(), nullptr);
}

TEST_F(ClipTrackTests, ClipThatComesGetsASpeedCurveOverItsWholeSource)
{
    const ClipTrackItemRef item = Clip('A', 0, 4), other = Put('B', 10, 14);
    Do(item->GetClip()->CreateSetPlaybackSpeedAction(2));
    const ITimeRemappingRef curve = item->GetClip()->GetTimeRemapping();
    for (const IActionRef& edit :
         {ClipTrack::CreateAddItemAction(mTrack, item), other->CreateSetChildClipAction(item->GetChildClip())}) {
        Do(edit);
        EXPECT_EQ(curve->GetRemappedEnd(), At(100));
        EXPECT_TRUE(curve->IsIdentity());
        mDocument->Undo();
        EXPECT_TRUE(curve->GetSpeedParam()->HasNoKeyframes());
    }
}

TEST_F(ClipTrackTests, ClipThatComesBackHasASpeedCurveOverAllThatItsSourceHasGrown)
{
    Put('A', 10, 14);
    const ClipTrackItemRef item = Put('A', 0, 4);
    const TestMediaInfoRef info = InfoOf(IMediaContentRef(item->GetClip()->GetContent())->GetMedia());
    const auto growTo = [&](double inSeconds) {
        info->file.duration = At(inSeconds);
        info->Announce(Deprecated::MediaInfoChangedMessage());
    };
    growTo(120);
    mDocument->Undo();
    growTo(130);
    mDocument->Redo();
    EXPECT_EQ(item->GetClip()->GetTimeRemapping()->GetRemappedEnd(), At(130));
}

TEST_F(ClipTrackTests, ClipThatComesPlaysTheRampsThatItHas)
{
    const ClipTrackItemRef other = Put('B', 10, 14);
    for (const bool isExchange : {false, true}) {
        const ClipTrackItemRef item = Clip('A', 0, 4);
        const ITimeRemappingRef curve = item->GetClip()->GetTimeRemapping();
        curve->InitDefaultKeyframes(At(100));
        MF::Keyframe<double> keyframe;
        keyframe.SetPosition(At(20));
        keyframe.SetValue(40);
        keyframe.SetTemporalInterpolationMode(MF::kInterpolation_Time);
        Do(IComponentParamEditorRef(curve->GetSpeedParam())->CreateAddKeyframeAction(keyframe));
        Do(isExchange ? other->CreateSetChildClipAction(item->GetChildClip())
                      : ClipTrack::CreateAddItemAction(mTrack, item));
        EXPECT_NEAR(item->GetClip()->GetTimeTransform()->MapTime(At(2), false).ToSeconds(), 4, 1e-3);
    }
}

TEST_F(ClipTrackTests, RangeEdits)
{
    const ClipTrackItemRef a = Put('A', 0, 10), b = Put('B', 10, 20), c = Put('C', 24, 30);
    Join(nullptr, a, 0, 2);
    Join(a, b, 8, 12);
    Join(b, nullptr, 17, 20);
    Join(nullptr, c, 24, 27);
    const std::string same = "0>2 A 8<10>12 B 17<20 - 24>27 C 30";
    ASSERT_EQ(Draw(), same);

    const auto razor = [&](double t) { return mTrack->CreateRazorAction(At(t)); };
    const auto lift = [&](double s, double e) { return mTrack->CreateLiftAction(At(s), At(e)); };
    const auto ripple = [&](double t, double by, bool strict) {
        return mTrack->CreateRippleAction(At(t), At(by), strict);
    };
    const std::pair<IActionRef, std::string> cases[] = {
        {razor(10), same},
        {razor(22), same},
        {razor(5), "0>2 A 5 A@5 8<10>12 B 17<20 - 24>27 C 30"},
        {razor(1), "0>1 A 1 A@1 8<10>12 B 17<20 - 24>27 C 30"},
        {razor(9), "0>2 A 9 A@9 9<10>12 B 17<20 - 24>27 C 30"},
        {razor(11), "0>2 A 8<10>11 B 11 B@1 17<20 - 24>27 C 30"},
        {lift(21, 23), same},
        {lift(11, 18), "0>2 A 8<10>11 B 11 - 18 B@8 18<20 - 24>27 C 30"},
        {lift(9, 11), "0>2 A 9 - 11 B@1 17<20 - 24>27 C 30"},
        {lift(1, 18), "0>1 A 1 - 18 B@8 18<20 - 24>27 C 30"},
        {lift(10, 20), "0>2 A 10 - 24>27 C 30"},
        {lift(19, 25), "0>2 A 8<10>12 B 17<19 - 25>27 C@1 30"},
        {lift(17, 27), "0>2 A 8<10>12 B 17 - 27 C@3 30"},
        {lift(0, 99), "-"},
        {ripple(0, 1, kRipple_FromPosition), "1>3 A 9<11>13 B 18<21 - 25>28 C 31"},
        {ripple(0, 1, kRipple_AfterPosition), "0>2 A 10 - 11 B 18<21 - 25>28 C 31"},
        {ripple(10, 1, kRipple_FromPosition), "0>2 A 10 - 11 B 18<21 - 25>28 C 31"},
        {ripple(10, -3, kRipple_AfterPosition), "0>2 A 8<10>12 B 17<20 - 21>24 C 27"},
        {ripple(24, 5, kRipple_AfterPosition), same},
        {mTrack->CreateInsertAction(At(5), At(7)), "0>2 A 5 - 7 A@5 10<12>14 B 19<22 - 26>29 C 32"},
        {ClipTrack::CreateOverwriteItemAction(mTrack, Clip('X', 9, 25)), "0>2 A 9 X 25>27 C@1 30"},
    };
    for (const auto& [edit, picture] : cases) Expect(edit, picture);

    EXPECT_THROW(Do(ripple(0, -1, kRipple_FromPosition)), ContractViolation);
    Do(mTrack->CreateSetLockedAction(true));
    for (const auto& [edit, picture] : cases) EXPECT_THROW(Do(edit), ContractViolation) << picture;
    EXPECT_EQ(Draw(), same);
}

TEST_F(ClipTrackTests, EditTellsItsRangeOnceOnDoAndOnUndo)
{
    Put('A', 2, 4);
    const ClipTrackItemRef b = Put('B', 4, 8);
    Put('C', 8, 9);
    const auto changed = Overhear<TrackChangedMessage>(mTrack), info = Overhear<TrackInfoChangedMessage>(mTrack);
    const auto ofGroup = Overhear<TrackGroupChangedMessage>(mGroup);
    const struct {
        IActionRef edit;
        const char *changed, *info;
    } cases[] = {
        {ClipTrack::CreateAddItemAction(mTrack, Clip('X', 12, 13)), "12..13", "12..13"},
        {mTrack->CreateRazorAction(At(5)), "4..8", "4..8"},
        {mTrack->CreateLiftAction(At(3), At(5)), "2..8", "0..max"},
        {mTrack->CreateRippleAction(At(8), At(2), kRipple_FromPosition), "8..max", "8..max"},
        {b->CreateSetMutedAction(true), "4..8", "4..8"},
        {mTrack->CreateSetMutedAction(true), "0..9", "0..9"},
    };
    for (const auto& each : cases) {
        Do(each.edit);
        mDocument->Undo();
        EXPECT_THAT(std::exchange(*changed, {}), ElementsAre(each.changed, each.changed));
        EXPECT_THAT(std::exchange(*ofGroup, {}), ElementsAre(each.changed, each.changed));
        EXPECT_THAT(std::exchange(*info, {}), ElementsAre(each.info, each.info));
    }
}

TEST_F(ClipTrackTests, UndoOfARippleTakesBackWhatItMoved)
{
    Put('A', 20, 30);
    Put('B', 30, 40);
    Do(mTrack->CreateInsertAction(At(30), At(35)));
    mDocument->ExecuteActionWithoutUndo(ClipTrack::CreateAddItemAction(mTrack, Clip('C', 8, 18)), true, false);
    mDocument->Undo();
    EXPECT_EQ(Draw(), "8 C 18 - 20 A 30 B 40");
    mDocument->Redo();
    EXPECT_EQ(Draw(), "8 C 18 - 20 A 30 - 35 B 45");
}

TEST_F(ClipTrackTests, AClipThatLosesItsPartnerSaysSo)
{
    const ClipTrackItemRef a = Put('A', 0, 1), b = Put('B', 1, 2), c = Put('C', 2, 3), d = Put('D', 3, 4);
    const auto together = [](const ITrackItemRef& first, const ITrackItemRef& second) {
        const auto group = ORX::NewInstance<TrackItemGroup>();
        group->AddItems({first, second});
        return group;
    };
    Do(mSequence->CreateLinkItemsAction(together(a, b)));
    Do(mSequence->CreateLinkItemsAction(together(c, d)));
    Do(mSequence->CreateGroupItemsAction(together(c, d)));
    const auto ofB = Overhear<TrackItemLinkStatusChangedMessage>(b),
               ofD = Overhear<TrackItemLinkStatusChangedMessage>(d);
    const auto groupOfD = Overhear<TrackItemGroupStatusChangedMessage>(d);
    const auto info = Overhear<TrackInfoChangedMessage>(mTrack);

    Do(ComposeActions({mTrack->CreateLiftAction(At(0), At(1)), mTrack->CreateLiftAction(At(2), At(3)),
                       mSequence->CreateRemoveUnattachedAction()}));
    EXPECT_FALSE(b->IsLinked() || d->IsLinked() || d->IsGrouped());
    mDocument->Undo();
    for (const auto& heard : {ofB, ofD, groupOfD}) EXPECT_EQ(heard->size(), 2u);
    EXPECT_EQ(info->size(), 2u);
}

TEST_F(ClipTrackTests, HasOnePlace)
{
    EXPECT_THROW(Do(mGroup->CreateAppendClipTrackAction(mTrack)), ContractViolation);
    const SequenceRef other = NewSequence();
    EXPECT_THROW(Do(other->GetTrackGroup(kMediaType_Video)->CreateInsertClipTrackAction(mTrack, 0)), ContractViolation);
    EXPECT_EQ(mGroup->GetClipTrackCount(), 1u);
    Do(mGroup->CreateRemoveClipTrackAction(0));
    Do(mGroup->CreateAppendClipTrackAction(mTrack));
}

TEST_F(ClipTrackTests, RippleIsOneStepAndOnlyItemsWithListenersTell)
{
    struct Counter final : ITransaction {
        ORX_OBJECT(Counter, ITransaction)
    public:
        void AddAction(const IActionRef& inAction) override { inAction->Commit(this); }
        void AddUndoable(IUndoableRef) override { ++steps; }
        ORX::ORXUnknownRef GetSelfReference() override { return this; }
        int steps = 0;
    };
    for (int i = 0; i < 20; ++i) Put('A', i, i + 1);
    const IActionRef ripple = mTrack->CreateRippleAction(At(1), At(1), kRipple_FromPosition);
    const auto counter = ORX::NewInstance<Counter>();
    counter->AddAction(ripple);
    EXPECT_EQ(counter->steps, 2); // with the announcement

    const ClipTrackItemRef watched = mTrack->FindClipAt(At(5)), other = mTrack->FindClipAt(At(6));
    watched->GetStationName();
    const auto ofWatched = Overhear<TrackItemChangedMessage>(watched),
               ofOther = Overhear<TrackItemChangedMessage>(other);
    Do(ripple);
    mDocument->Undo();
    EXPECT_EQ(ofWatched->size(), 2u);
    EXPECT_THAT(*ofOther, IsEmpty());
}

TEST_F(ClipTrackTests, SwitchesTell)
{
    CheckSetAction(*mTrack, &Track::CreateSetLockedAction, &Track::IsLocked, true);
    CheckSetAction(*mTrack, &Track::CreateSetSyncLockedAction, &Track::IsSyncLocked, false);
    CheckSetAction(*mTrack, &Track::CreateSetMutedAction, &Track::IsMuted, true);
    const auto locked = Overhear<TrackLockChangedMessage>(mTrack), muted = Overhear<TrackMuteChangedMessage>(mTrack);
    const auto syncLocked = Overhear<TrackSyncLockChangedMessage>(mTrack);
    Do(ComposeActions({mTrack->CreateSetLockedAction(false), mTrack->CreateSetSyncLockedAction(true),
                       mTrack->CreateSetMutedAction(false)}));
    mDocument->Undo();
    for (const auto& heard : {locked, muted, syncLocked}) EXPECT_EQ(heard->size(), 2u);
}

TEST_F(ClipTrackTests, MediaLimitsOfATransition)
{
    const ClipTrackItemRef a = Put('A', 0, 10, 88), b = Put('B', 10, 20, 1);
    const TransitionTrackItemRef transition = Join(a, b, 9, 12), fade = Join(b, nullptr, 18, 20);
    EXPECT_EQ(Text(mTrack->GetIncomingMediaLimit(transition), mTrack->GetOutgoingMediaLimit(transition)), "9..12");
    EXPECT_FALSE(mTrack->TransitionExceedsMedia(transition));
    transition->SetEnd(At(12.5));
    EXPECT_TRUE(mTrack->TransitionExceedsMedia(transition));
    EXPECT_EQ(Text(mTrack->GetIncomingMediaLimit(fade), mTrack->GetOutgoingMediaLimit(fade)), "18..109");

    const auto endless = ORX::NewInstance<TestFilter>("KT.Clouds", std::vector<ParamDefinition>{});
    a->GetComponentChain()->AppendComponentPrimitive(VideoFilterComponent::CreateFromFilter(endless), true);
    EXPECT_EQ(mTrack->GetOutgoingMediaLimit(transition), kTime_Max);
}

TEST_F(ClipTrackTests, TransitionPlacement)
{
    // Between A at 2..10 and B at 10..16, at 25 frames a second. A has 3 s of media to spare, B 2 s.
    const struct {
        const char* what;
        double duration;
        float alignment;
        bool hasOutgoing, hasIncoming, limitsToMedia, hasFades;
        const char* expected;
    } kCases[] = {
        {"odd frames, centred", 1, 0.5f, true, true, false, false, "9.52..10.52 cut after 0.48"},
        {"even frames, centred", 2, 0.5f, true, true, false, false, "9..11 cut after 1"},
        {"between frames", 1, 0.25f, true, true, false, false, "9.76..10.76 cut after 0.24"},
        {"on a frame", 1, 0.48f, true, true, false, false, "9.52..10.52 cut after 0.48"},
        {"fade out", 2, 0.5f, true, false, true, false, "8..10 cut after 2"},
        {"fade in", 2, 0.5f, false, true, true, false, "10..12 cut after 0"},
        {"longer than the clips", 40, 0.5f, true, true, false, false, "2..16 cut after 8"},
        {"fade longer than the clip", 40, 0.5f, false, true, false, false, "10..16 cut after 0"},
        {"longer than the media", 40, 0.5f, true, true, true, false, "8..13 cut after 2"},
        {"no room beside the fades", 4, 0.5f, true, true, false, true, "10..11 cut after 0"},
    };
    const ClipTrackItemRef a = Put('A', 2, 10, 89), b = Put('B', 10, 16, 2);
    for (const auto& each : kCases) {
        if (each.hasFades) Join(nullptr, a, 2, 10), Join(b, nullptr, 11, 16);
        const TransitionTrackItemRef like(
            TrackItemFactory::CreateDummyTransitionTrackItem(kMediaType_Video, At(each.duration), each.alignment));
        TickTime start, end, alignment;
        ClipTrack::ComputeTransitionPlacement(like, each.hasOutgoing ? a : nullptr, each.hasIncoming ? b : nullptr,
                                              each.limitsToMedia, kFrameRate_VideoPAL, start, end, alignment);
        EXPECT_EQ(Text(start, end) + " cut after " + Text(alignment), each.expected) << each.what;
    }
}

TEST_F(ClipTrackTests, TransitionAfterACutBetweenFramesNeedsSpareMedia)
{
    const ClipTrackItemRef a = Put('A', 0, 9.97, 90.03), b = Put('B', 9.97, 16, 2);
    const TransitionTrackItemRef like(TrackItemFactory::CreateDummyTransitionTrackItem(kMediaType_Video, At(1), 0.0f));
    TickTime start, end, alignment;
    ClipTrack::ComputeTransitionPlacement(like, a, b, true, kFrameRate_VideoPAL, start, end, alignment);
    EXPECT_EQ(start, end);
}

TEST_F(ClipTrackTests, ComesBackWithItsItemsCountedOnceAndTransitionsShared)
{
    const ClipTrackItemRef a = Put('A', 0, 4);
    Join(a, Put('B', 4, 8, 2), 3, 5);
    Do(mTrack->CreateSetSyncLockedAction(false));
    const auto tree = Write(mTrack);
    for (const ClipTrackRef& track : ReadBothWays<ClipTrack>(*tree)) {
        EXPECT_EQ(Print(*Write(track)), Print(*tree));
        FinishLoad(track);
        EXPECT_EQ(Draw(track), "0 A 3<4>5 B@2 8");
        EXPECT_TRUE(track->IsInUse());
        EXPECT_FALSE(track->IsSyncLocked());

        ClipTrackItemRef first = track->FindClipAt(At(0));
        const TransitionTrackItemRef transition = first->GetTail();
        EXPECT_EQ(first->GetClip()->GetTimeRemapping()->GetRemappedEnd(), At(100));
        track->RemoveItem(first);
        EXPECT_FALSE(first->IsInTrack());
        first = nullptr;
        EXPECT_EQ(transition->GetParentCount(), 2u);
    }
}

TEST_F(ClipTrackTests, DamagedFileLosesOnlyWhatIsDamaged)
{
    Put('A', 0, 4), Put('B', 4, 8), Put('C', 8, 9), Put('D', 9, 10);
    const auto tree = Write(mTrack);
    int types = 0, starts = 0, counts = 0;
    ForEachValue(tree->root, [&](CompositeValue::Child& child) {
        if (child.key == Key("Type") && ++types == 2) child.value = std::string_view("2");
        if (child.key == Key("Start") && ++starts == 3) child.value = std::string_view("0");
        if (child.key == Key("TrackRefCount")) child.value = std::string_view(++counts == 1 ? "0" : "3");
    });
    for (const ClipTrackRef& track : ReadBothWays<ClipTrack>(*tree)) {
        EXPECT_EQ(Draw(track), "0 A 4 - 9 D 10");
        for (const double start : {0, 9}) {
            const ClipTrackItemRef item = track->FindClipAt(At(start));
            EXPECT_TRUE(item->IsInTrack());
            track->RemoveItem(item);
            EXPECT_FALSE(item->IsInTrack());
        }
    }
}

} // namespace
} // namespace BE::Test
