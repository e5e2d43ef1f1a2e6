/*
 * Checks groups of clips and transitions: how they are searched, filtered, measured and moved, and
 * what an empty group answers. The fixture offers an empty group and a maker of loose clips; tests
 * that need tracks or transitions lay out a sequence with Pairs and LayTransition and pick items
 * from it by name. Many results are compared as printed text that lists each track with its
 * starts, names and ends. A feedback group, whose items stand for others, is tested beside the
 * plain one.
 */
#include "Sequence/FeedbackGroup.h"
#include "Sequence/SceneTest.h"

namespace BE::Test {
namespace {

using kelcore::config::Error;
using testing::ElementsAre;

struct ItemGroups : SceneTest {
    // A video clip on no track.
    ITrackItemRef Clip(double inStart, double inEnd, ORX::UInt64 inTrack = 0)
    {
        const TrackItemRef item(
            TrackItemGroupRef(stage.Make({.duration = inEnd - inStart, .hasAudio = false}))->GetFirstTrackItem());
        item->Shift(TickTime(inStart));
        item->SetTrackIndex(inTrack);
        return item;
    }
    const TrackItemGroupRef group = ORX::NewInstance<TrackItemGroup>();
};

TEST_F(ItemGroups, FindByPlaceAndRemoveByIdentity)
{
    const ITrackItemRef first = Clip(1, 2), second = Clip(1, 3), early = Clip(0, 1, 2);
    for (const ITrackItemRef& item : {first, second, early}) group->AddItem(item);
    // Start time outranks the track: early was added last and lies on track 2, yet it comes first
    // because it starts at 0.
    EXPECT_THAT(group->GetTrackItems(), ElementsAre(early, first, second));
    // A clone is looked up by place, not by identity. first and second both start at 1 on track 0,
    // so first answers, though their ends differ.
    EXPECT_EQ(group->FindItem(second->Clone()), first);
    EXPECT_EQ(group->FindItem(kTrackItemType_Clip, kMediaType_Video, 2, TickTime()), early);
    EXPECT_FALSE(group->FindItem(kTrackItemType_Clip, kMediaType_Audio, 2, TickTime()));
    for (const double start : {0.5, 4.0}) EXPECT_THROW(group->RemoveItem(Clip(start, 5)), Error);

    // first has the same place and stands before it, so this would take the wrong one if removal
    // went by place alone.
    group->RemoveItem(second);
    // early now starts at 9 but still stands at the front, so a search that relies on the order
    // would miss it.
    TrackItemRef(early)->Shift(TickTime(9.0)); // and the group is not sorted
    group->RemoveItem(early);
    EXPECT_THAT(group->GetTrackItems(), ElementsAre(first));
    group->RemoveItem(first->Clone());
    EXPECT_EQ(group->GetItemCount(), 0u);
    EXPECT_EQ(group->GetEnd(), TickTime());
    EXPECT_THROW(group->GetStart(), Error);
    EXPECT_THROW(group->GetMinTrackIndex(), Error);
}

TEST_F(ItemGroups, AnswerByTypeMediaAndTrack)
{
    Pairs(3, 2, 2);
    LayTransition(sequence, Item("v: C"), Item("v: D"));
    const TrackItemGroupRef items = Items("v: C C.tail D F; a: A D");
    const auto ask = [&](const auto& inAsk) {
        // The list starts with one empty reference, so a getter that appends instead of replacing
        // would pass it on to AddItems.
        TrackItemGroup::Items answer{nullptr};
        inAsk(answer);
        group->RemoveAllItems();
        group->AddItems(answer);
        return Text(group);
    };
    EXPECT_EQ(ask([&](auto& out) { items->GetItemsOnTrack(kMediaType_Video, 1, out); }), "v1: 0 C 1.5<2>2.5 D 4");
    EXPECT_EQ(ask([&](auto& out) { items->GetItemsOnTrack(kTrackItemType_Clip, kMediaType_Video, 1, out); }),
              "v1: 0 C 2 D 4");
    EXPECT_EQ(ask([&](auto& out) { items->GetItemsOfType(kTrackItemType_Clip, kMediaType_Video, out); }),
              "v1: 0 C 2 D 4; v2: 2 F 4");
    EXPECT_EQ(ask([&](auto& out) { items->GetItemsOfType(kTrackItemType_Transition, out); }), "v1: 1.5<2>2.5");
    EXPECT_EQ(ask([&](auto& out) { items->GetItemsOfMediaType(kMediaType_Audio, out); }), "a0: 0 A 2; a1: 2 D 4");
    EXPECT_EQ(items->GetMinTrackIndex(kMediaType_Video), 1u);
    EXPECT_EQ(items->GetMaxTrackIndex(kMediaType_Audio), 1u);
    EXPECT_TRUE(items->ContainsTrack(2, kMediaType_Any));
    EXPECT_FALSE(items->ContainsTrack(2, kMediaType_Audio));
    EXPECT_EQ(items->FindTransitionOutgoingItem(Item("v: C.tail")), Item("v: C"));
    EXPECT_EQ(items->FindTransitionIncomingItem(Item("v: C.tail")), Item("v: D"));
    EXPECT_FALSE(Items("v: B D; a: C")->FindTransitionOutgoingItem(Item("v: C.tail")));
}

TEST_F(ItemGroups, DetachTheTransitionsThatReachOut)
{
    Pairs(1, 1, 4);
    LayTransition(sequence, nullptr, Item("v: A"));
    LayTransition(sequence, Item("v: A"), nullptr);
    const TrackItemGroupRef items = Items("v: A A.head A.tail");
    // The head runs from 0 to 0.5, outside 1 to 4, so it goes. The tail, 3.5 to 4, stays, as a
    // shared end counts as inside. A itself starts before the range and stays too.
    items->DetachTransitionsOutside(TickTime(1.0), TickTime(4.0));
    EXPECT_EQ(Text(items), "v0: 0 A 3.5<4");
    EXPECT_FALSE(ClipTrackItemRef(Item("v: A"))->GetHead());
}

TEST_F(ItemGroups, CoverageIsCutAtEveryEdge)
{
    group->AddItems({Clip(0, 10), Clip(2, 4, 1), Clip(4, 5, 1), Clip(12, 13), Clip(0, 20, 3)});
    std::vector<CoverageRange> ranges;
    group->GetCoverage([](const ITrackItemRef& item) { return item->GetTrackIndex() != 3; }, ranges);
    const auto range = [](double start, double end, ORX::UInt32 count) {
        return CoverageRange{TickTime(start), TickTime(end), count};
    };
    // The edge at 4 cuts the stretch although two items cover either side of it, and the uncovered
    // time from 10 to 12 has no entry.
    EXPECT_THAT(ranges, ElementsAre(range(0, 2, 1), range(2, 4, 2), range(4, 5, 2), range(5, 10, 1), range(12, 13, 1)));
}

TEST_F(ItemGroups, NameThePiecesThatACutLeaves)
{
    // The clip to cut runs from 1 to 10 on track 0. Covers at 3 to 5 and 7 to 8 leave pieces from
    // 1, 5 and 8, and without includeFirst the one from 1 is left out. Covers that touch leave no
    // piece between them, and 3 to 4 inside 2 to 8 adds none.
    const struct {
        std::vector<std::pair<double, double>> covers;
        bool includeFirst;
        std::vector<double> starts;
    } kCases[] = {
        {{{3, 5}, {7, 8}}, false, {5, 8}}, {{{3, 5}, {7, 8}}, true, {1, 5, 8}},      {{}, false, {}},
        {{{3, 5}, {5, 7}}, true, {1, 7}},  {{{0, 2}, {9, 12}, {14, 15}}, true, {2}}, {{{0, 12}}, true, {}},
        {{{2, 8}, {3, 4}}, false, {8}},
    };
    for (const auto& each : kCases) {
        group->RemoveAllItems();
        // This clip spans the whole cut but lies on track 1, so it must not count as a cover.
        group->AddItem(Clip(0, 20, 1));
        for (const auto& [start, end] : each.covers) group->AddItem(Clip(start, end));
        TrackItemInfos pieces;
        GetCutRegroupingInfo(group, Clip(1, 10), each.includeFirst, pieces);
        std::vector<double> starts;
        for (const TrackItemInfo& piece : pieces) starts.push_back(piece.start.ToSeconds());
        EXPECT_EQ(starts, each.starts) << &each - kCases;
    }
}

TEST(TrackItemInfos, OneForEachTrack)
{
    TrackItemInfoSet set;
    const auto insert = [&](double inStart, bool inKeepEarliest) {
        InsertTrackItemInfo(set, {kTrackItemType_Clip, kMediaType_Video, 0, TickTime(inStart)}, inKeepEarliest);
        // Reading the first element relies on video sorting before audio: the audio entry starts
        // at 0 and would otherwise be returned instead of 5.
        return set.begin()->start.ToSeconds();
    };
    InsertTrackItemInfo(set, {kTrackItemType_Clip, kMediaType_Audio, 0, TickTime()}, true);
    EXPECT_EQ(insert(5, true), 5);
    EXPECT_EQ(insert(7, true), 5);
    EXPECT_EQ(insert(3, true), 3);
    EXPECT_EQ(insert(7, false), 7);
    EXPECT_EQ(set.size(), 2u);
}

TEST_F(ItemGroups, FeedbackIsKnownByWhatItStandsFor)
{
    Pairs(1, 1, 2);
    LayTransition(sequence, nullptr, Item("v: A"));
    const auto feedbackOf = [&](const char* inName) {
        return ITrackItemRef(TrackItemFactory::CreateFeedbackTrackItem(Item(inName)));
    };
    const ITrackItemRef sound = feedbackOf("a: A"), fade = feedbackOf("v: A.head"), picture = feedbackOf("v: A");
    const FeedbackGroupRef feedback = FeedbackGroup::Create();
    for (const ITrackItemRef& item : {sound, fade, picture}) feedback->AddItem(item);
    EXPECT_THAT(feedback->GetTrackItems(), ElementsAre(picture, fade, sound));
    EXPECT_EQ(Text(feedback), "v0: 0>0.5 # 2; a0: 0 # 2");
    EXPECT_EQ(feedback->FindItem(kTrackItemType_Transition, kMediaType_Video, 0, TickTime()), fade);
    EXPECT_THROW(feedback->AddItem(feedbackOf("v: A")), Error);
    EXPECT_THROW(feedback->AddItem(Item("v: A")), Error);
    feedback->RemoveItem(feedbackOf("v: A.head"));
    EXPECT_FALSE(feedback->ContainsItemType(kTrackItemType_Transition));
    EXPECT_TRUE(feedback->ContainsItemType(kTrackItemType_Clip));
}

TEST_F(ItemGroups, MoveInOneStepAndEachItemOnce)
{
    const ITrackItemRef x = Clip(1, 2), y = Clip(1, 3, 1);
    group->AddItems({x, x, y});
    const IExecutorRef executor = stage.GetExecutor();
    executor->ExecuteAction(
        ComposeActions({CreateAction(GroupApplyTrackIndexMapAction{group, kMediaType_Video, {{TrackItemInfo(x), 2}}}),
                        CreateAction(GroupApplyOffsetAction{group, TickTime(-1.0)})}));
    // x is in the group twice but moves once, from 1 to 0 and not to -1. y is on track 1, which
    // the map does not name, so it shifts in time and keeps its track.
    EXPECT_EQ(Text(group), "v1: 0 Y 2; v2: 0 X 1 - 0 X 1");
    EXPECT_THROW(executor->ExecuteAction(CreateAction(GroupApplyOffsetAction{group, TickTime(-0.5)})), Error);
    // Takes back tracks and times together, as the two actions were composed into one; the refused
    // action left nothing to undo.
    executor->Undo();
    group->Sort();
    EXPECT_EQ(Text(group), "v0: 1 X 2 - 1 X 2; v1: 1 Y 3");
}

} // namespace
} // namespace BE::Test
