/*
 * Checks the clip, gap, feedback and transition items of a track: their place, media points,
 * speed, settings, copies and stored form. One fixture lays clips with Put and changes them by
 * actions that Do carries out and mDocument undoes and redoes; the other holds a single transition
 * made from a test plugin. Places and points are compared as short texts such as "0..3", in
 * seconds. The storage tests write an item to a tree, in some cases alter the version of a record,
 * and read it back in two ways, with FinishLoad where the load support has a part in the result.
 */
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Marker/MarkerFactory.h"
#include "BE/Sequence/ITrackItemGroup.h"
#include "Component/VideoFilterComponent.h"
#include "Sequence/EmptyTrackItem.h"
#include "Sequence/FeedbackTrackItem.h"
#include "Sequence/TrackTest.h"
#include "Sequence/VideoTransitionTrackItem.h"
#include "Support/VideoEffects.h"

namespace BE::Test {
namespace {

using kelmediatypes::PixelAspectRatio;
using testing::ElementsAre;

// These points are in the time of the media, so they depend on the speed while the item's place in
// the track does not: 10 s at speed 2 from 4 on read "4..24".
std::string NativePoints(const ClipTrackItemRef& inItem)
{
    return Text(inItem->GetClip()->GetNativeInPoint(), inItem->GetClip()->GetNativeOutPoint());
}

struct ClipTrackItemTests : TrackTest {
    // Appends by an action, so the effect is a step in the undo history like the edits under test.
    // The filter has one float parameter, which the keyframe tests reach as param 0 of component
    // 0.
    ORX::InterfaceRef<TestFilter> AddEffect(const ClipTrackItemRef& inItem)
    {
        const auto filter = ORX::NewInstance<TestFilter>("KT.Blur", std::vector{Define(1.0f)});
        Do(IComponentChainEditorRef(inItem->GetComponentChain())
               ->CreateAppendAction(VideoFilterComponent::CreateFromFilter(filter)));
        return filter;
    }
};

TEST_F(ClipTrackItemTests, FactoryMakesItAsLongAsItsClip)
{
    // The clip begins 5 s into its media, which must not show in the item's place: it runs from 0
    // for the clip's 3 s.
    const IChildClipRef child = Clip('A', 0, 3, 5)->GetChildClip();
    const ITrackItemRef item(TrackItemFactory::CreateClipTrackItem(child, {}, nullptr, 2));
    EXPECT_EQ(Text(item->GetStart(), item->GetEnd()), "0..3");
    EXPECT_EQ(item->GetTrackIndex(), 2u);
    // A clip without length gives null and no exception, so the result has to be checked.
    EXPECT_EQ(TrackItemFactory::CreateClipTrackItem(Clip('A', 0, 0)->GetChildClip(), {}, nullptr, 0), nullptr);
}

TEST_F(ClipTrackItemTests, SpeedKeepsTheLengthAndTrimsMoveThePointsByIt)
{
    const ClipTrackItemRef item = Put('A', 10, 20, 4);
    // All four actions are made before the first is done, yet each expects the state its
    // forerunners left. So the points must be worked out when an action is done, not when it is
    // made: at speed 2 the trim from 10 to 11 moves the in point from 4 to 6, and the 12 s up to
    // 23 end at 6 + 24 = 30. At speed 0.5 the same 12 s use 6 s of media.
    const std::pair<IActionRef, const char*> edits[] = {
        {item->CreateSetPlaybackSpeedAction(2), "10..20 plays 4..24"},
        {ClipTrackItem::CreateTrimStartAction(item, At(11)), "11..20 plays 6..24"},
        {ClipTrackItem::CreateTrimEndAction(item, At(23)), "11..23 plays 6..30"},
        {item->CreateSetPlaybackSpeedAction(0.5), "11..23 plays 6..12"},
    };
    const auto state = [&] { return Text(item->GetStart(), item->GetEnd()) + " plays " + NativePoints(item); };
    // The redo at the end of each round leaves the edit in force, since the next one builds on it.
    for (const auto& [edit, expected] : edits) {
        const std::string before = state();
        Do(edit);
        EXPECT_EQ(state(), expected);
        mDocument->Undo();
        EXPECT_EQ(state(), before);
        mDocument->Redo();
    }
    // At speed 0.5 the in point of 6 lies 12 s behind the start of the media, which falls at 11 -
    // 12 = -1. The 100 s of media then last 200 s and end at 199.
    EXPECT_EQ(item->GetMediaEndTime(), At(11 - 12 + 200));
    EXPECT_THROW(item->CreateSetEndAction(At(0)), ContractViolation);
    // A start at -1 would need the in point 6 - 12 * 0.5 = 0, which the media still has, so it is
    // not a lack of media that forbids this trim.
    EXPECT_THROW(ClipTrackItem::CreateTrimStartAction(item, At(-1)), ContractViolation);
}

TEST_F(ClipTrackItemTests, MovesByItsStartAndThenItsEnd)
{
    const ClipTrackItemRef item = Put('A', 0, 10);
    const auto changed = Overhear<TrackChangedMessage>(mTrack);
    const IActionRef setStart = item->CreateSetStartAction(At(20));
    // Setting the start moves the whole item and keeps its length. Expect leaves the edit undone,
    // which is why setStart can be used again in the composed action.
    Expect(setStart, "20 A 30");
    Expect(ComposeActions({setStart, item->CreateSetEndAction(At(30))}), "20 A 30");
    // Each message covers the old place 0..10 and the new one 20..30 in one range, so a listener
    // that redraws the range misses neither.
    EXPECT_THAT(*changed, testing::Each("0..30"));
}

TEST_F(ClipTrackItemTests, SpeedDoesNotOutrunTheMedia)
{
    const ClipTrackItemRef item = Put('A', 0, 25);
    // An item of 25 s over 100 s of media can play at 100 / 25 = 4 at most. A higher wish is cut
    // to that without an error.
    Do(item->CreateSetPlaybackSpeedAction(10));
    EXPECT_EQ(item->GetClip()->GetPlaybackSpeed(), 4);
    EXPECT_EQ(NativePoints(item), "0..100");

    const ClipTrackItemRef later = Put('A', 30, 35, 80); // what lies in front of it is no media that it could use
    // From the in point at 80 there are 20 s of media left for an item of 5 s, so the limit is 20
    // / 5 = 4. The wish for 9 is cut to it, and the others are taken as they are.
    for (const auto& [wish, speed] :
         {std::pair(2.0, 2.0), std::pair(0.5, 0.5), std::pair(1.0, 1.0), std::pair(9.0, 4.0)}) {
        Do(later->CreateSetPlaybackSpeedAction(wish));
        EXPECT_DOUBLE_EQ(later->GetClip()->GetPlaybackSpeed(), speed);
    }
}

// Late in its media, since the slower the clip the later in its own time that lies.
TEST_F(ClipTrackItemTests, SpeedHasAFloorWhereTimesEnd)
{
    const ClipTrackItemRef item = Put('A', 0, 4, 90);
    // At this speed 4 s would use 4 millionths of a second of media. The test names no lowest
    // speed but asks for what must hold there: the in point stays before the out point, and the
    // clip still lasts 4 s.
    Do(item->CreateSetPlaybackSpeedAction(1e-6));
    EXPECT_LT(item->GetClip()->GetNativeInPoint(), item->GetClip()->GetNativeOutPoint());
    EXPECT_NEAR(item->GetClip()->GetDuration().ToSeconds(), 4, 1e-6);
}

TEST_F(ClipTrackItemTests, NewChildClipTakesOverMarkersAndUse)
{
    const ClipTrackItemRef item = Put('A', 0, 4);
    const IClipRef old = item->GetClip();
    const IMarkersRef markers = IMarkerOwnerRef(old)->GetMarkers();
    Do(markers->CreateAddMarkerAction(MarkerFactory::CreateMarker(u"Look", At(1), {}, 1, At(100), u"")));
    const IChildClipRef child = Clip('B', 0, 4)->GetChildClip();
    Expect(item->CreateSetChildClipAction(child), "0 B 4");
    // Expect has undone the edit, so the old clip must be back in use here. After the redo the two
    // change places, and at neither point are both in use.
    EXPECT_TRUE(old->IsInUse() && !child->GetClip()->IsInUse());
    mDocument->Redo();
    EXPECT_TRUE(!old->IsInUse() && child->GetClip()->IsInUse());
    // The marker was added to the old clip and has to turn up at the same time on the new one.
    EXPECT_TRUE(IMarkerOwnerRef(child->GetClip())->GetMarkers()->GetMarkerAtTime(At(1)));
}

TEST_F(ClipTrackItemTests, ReplacedMasterClipMovesPointsAndKeyframes)
{
    const ClipTrackItemRef item = Put('A', 0, 4, 1);
    AddEffect(item);
    const IComponentParamRef param = item->GetComponentChain()->GetComponent(0)->GetParam(0);
    MF::Keyframe<float> keyframe;
    keyframe.SetPosition(At(2));
    Do(IComponentParamEditorRef(param)->CreateSetTimeVaryingAction(true));
    Do(IComponentParamEditorRef(param)->CreateAddKeyframeAction(keyframe));

    IClipTrackItem::StreamMap streams;
    // The offset of 3 s moves the in point from 1 to 4 and the keyframe from 2 to 5. Both must
    // move alike, or the keyframe would lose its distance of 1 s from the head of the item.
    EXPECT_EQ(item->ReplaceMasterClip(MasterClipOf('B'), At(3), At(100), true, streams), 0);
    EXPECT_EQ(Draw(), "0 B@4 4");
    EXPECT_TRUE(param->HasKeyframeAt(At(5)));
}

TEST_F(ClipTrackItemTests, TrimmedHeadLeavesEveryFrameInItsPlace)
{
    const ClipTrackItemRef item = Put('A', 0, 4);
    // An uneven speed brings rounding into play: the trimmed in point and the mapping from it must
    // still hit the same tick. Hence the exact comparison and the 300 in points to start from.
    Do(item->GetClip()->CreateSetPlaybackSpeedAction(1.37));
    for (int frame = 1; frame <= 300; ++frame) {
        // Set on the clip directly and not by an action, so the undo at the end of the round takes
        // back just the trim. The next round overwrites the point.
        IClipPrivateRef(item->GetClip())->SetNativeInPoint(TickTime(frame, kFrameRate_VideoPAL));
        const TickTime source = item->GetClip()->GetTimeTransform()->MapTime(At(1), false);
        Do(ClipTrackItem::CreateTrimStartAction(item, At(1)));
        ASSERT_EQ(item->GetClip()->GetTimeTransform()->MapTime(At(0), false), source) << frame;
        mDocument->Undo();
    }
}

TEST_F(ClipTrackItemTests, PastedKeyframesStayWithTheirFrames)
{
    // The speed is set by a keyframe of the time remapping, not by the playback speed: position
    // 100 gets the value 100 * inSpeed. The keyframe is updated and not added, so one at 100 has
    // to exist already.
    const auto put = [&](double inStart, double inSpeed, bool inIsBackwards) {
        const ClipTrackItemRef item = Put('A', inStart, inStart + 10);
        if (inSpeed != 1) {
            MF::Keyframe<double> end;
            end.SetPosition(At(100));
            end.SetValue(100 * inSpeed);
            end.SetTemporalInterpolationMode(MF::kInterpolation_Time);
            Do(IComponentParamEditorRef(item->GetClip()->GetTimeRemapping()->GetSpeedParam())
                   ->CreateUpdateKeyframeAction(end, false));
        }
        if (inIsBackwards) Do(item->GetClip()->CreateSetPlayBackwardsAction(true));
        return item;
    };
    const ClipTrackItemRef slow = put(0, 0.5, false);
    AddEffect(slow);
    const IComponentParamRef rise = slow->GetComponentChain()->GetComponent(0)->GetParam(0);
    Do(IComponentParamEditorRef(rise)->CreateSetTimeVaryingAction(true));
    for (const double second : {2, 4}) {
        MF::Keyframe<float> keyframe;
        keyframe.SetPosition(At(second));
        Do(IComponentParamEditorRef(rise)->CreateAddKeyframeAction(keyframe));
    }

    // The keyframes at 2 and 4 belong to the frames that a clip of speed 1 shows at 4 and 8. With
    // the same remapping they stay at 2 and 4, and backwards over 10 s they land at 10 - 8 = 2 and
    // 10 - 4 = 6, in reversed order.
    const struct {
        ClipTrackItemRef target;
        double first, last;
    } cases[] = {{put(10, 0.5, false), 2, 4}, {put(20, 1, false), 4, 8}, {put(30, 1, true), 2, 6}};
    for (const auto& [target, first, last] : cases) {
        const IComponentChainRef chain = target->GetComponentChain();
        // Both time transforms are needed: one leads from a keyframe to its frame, the other from
        // that frame to the time in the target.
        Do(IComponentChainEditorRef(chain)->CreatePasteAttributesAction(
            slow->GetComponentChain(), slow->GetClip()->GetTimeTransform(), target->GetClip()->GetTimeTransform(),
            mSequence, target));
        std::vector<TickTime> times;
        chain->GetComponent(0)->GetParam(0)->GetKeyframeTimes(kTime_Min, kTime_Max, times);
        ASSERT_EQ(times.size(), 2u);
        EXPECT_NEAR(times[0].ToSeconds(), first, 1e-3);
        EXPECT_NEAR(times[1].ToSeconds(), last, 1e-3);
    }
}

TEST_F(ClipTrackItemTests, Copies)
{
    const ClipTrackItemRef item = Put('A', 2, 4);
    const TransitionTrackItemRef fade = Join(item, nullptr, 3, 4);
    AddEffect(item);
    Do(item->CreateSetMutedAction(true));
    // Clone keeps master clip and effects, CloneDetached drops the master clip, and
    // CloneDetachedWithNewChain starts with an empty chain as well.
    const struct {
        ClipTrackItemRef copy;
        bool hasMasterClip;
        std::size_t effects;
    } cases[] = {{ClipTrackItemRef(item->Clone()), true, 1},
                 {ClipTrackItemRef(item->CloneDetached()), false, 1},
                 {ClipTrackItemRef(item->CloneDetachedWithNewChain()), false, 0}};
    for (const auto& [copy, hasMasterClip, effects] : cases) {
        EXPECT_EQ(Text(copy->GetStart(), copy->GetEnd()), "2..4");
        // A copy lies in no track, yet it names the same transition as the original, which is not
        // copied along.
        EXPECT_TRUE(copy->IsMuted() && !copy->IsInTrack() && copy->GetTail() == fade);
        EXPECT_NE(copy->GetClip(), item->GetClip());
        EXPECT_EQ(bool(copy->GetChildClip()->GetMasterClip()), hasMasterClip);
        ASSERT_EQ(copy->GetComponentChain()->GetComponentCount(), effects);
        if (effects == 0) continue;
        // The copied effect has to name the copy as its item, not the one it was copied from.
        EXPECT_EQ(VideoFilterComponentRef(copy->GetComponentChain()->GetComponent(0))->GetClipTrackItem(), copy);
    }
}

TEST_F(ClipTrackItemTests, TellsOfItsClipItsEffectsAndItsTransitions)
{
    const ClipTrackItemRef item = Put('A', 2, 4);
    const VideoTransitionTrackItemRef fade(Join(item, nullptr, 3, 4));
    const auto changed = Overhear<TrackItemChangedMessage>(item);
    Do(item->GetClip()->CreateSetPlayBackwardsAction(true));
    AddEffect(item);
    Do(fade->CreateSetReverseAction(true));
    // One message for each of the three edits, though none of them is an edit of the item itself:
    // the item passes on what its clip, its chain and its transition report.
    EXPECT_EQ(changed->size(), 3u);

    // On its way from one end to the other.
    item->SetHeadTransition(fade);
    // For a moment the fade is held at both ends. Letting go of the tail must not end the
    // listening that the head still needs, and holding it twice must not double the messages,
    // hence exactly one below.
    item->SetTailTransition(nullptr);
    changed->clear();
    Do(fade->CreateSetReverseAction(false));
    EXPECT_EQ(changed->size(), 1u);
}

TEST_F(ClipTrackItemTests, FollowsTheFormatOfItsClipAgainAfterUndo)
{
    const VideoClipTrackItemRef item = Put('A', 0, 4);
    // The stored form is compared again at the end because equal getters would not be enough:
    // after undo the item must follow its clip again, not hold a value of its own that happens to
    // be the same.
    const std::string document = Print(*Write(item));
    EXPECT_EQ(item->GetFrameRect(), VideoFormat().frameRect);
    EXPECT_EQ(item->GetFieldType(), kFieldType);
    CheckSetAction(*item, &VideoClipTrackItem::CreateSetFrameRectAction, &VideoClipTrackItem::GetFrameRect, kFrameRect);
    CheckSetAction(*item, &VideoClipTrackItem::CreateSetPixelAspectRatioAction,
                   &VideoClipTrackItem::GetPixelAspectRatio, PixelAspectRatio(4, 3));
    EXPECT_EQ(Print(*Write(item)), document);
}

TEST_F(ClipTrackItemTests, OnlyOldRatiosAreCorrected)
{
    constexpr PixelAspectRatio kOld{648, 720};
    const VideoClipTrackItemRef item = Put('A', 0, 4);
    item->SetPixelAspectRatio(kOld);
    mLoadSupport->correctsRatios = true;
    const auto tree = Write(item);
    // The same ratio is kept in a record of version 5 and corrected in one of version 4, so the
    // version decides and not the value alone.
    for (const ORX::UInt32 version : {5, 4}) {
        RecordOf(*tree, 1).version = version;
        for (const VideoClipTrackItemRef& read : ReadBothWays<VideoClipTrackItem>(*tree)) {
            FinishLoad(read);
            EXPECT_EQ(read->GetPixelAspectRatio() == kOld, version == 5);
        }
    }
    // One for each way of reading the version 4 record.
    EXPECT_EQ(mLoadSupport->status->correctedRatios, 2);
}

TEST_F(ClipTrackItemTests, FeedbackStandsForItsItem)
{
    const ClipTrackItemRef item = Put('A', 10, 20, 3);
    // The checks run on a clone, so what a feedback item knows of its source has to survive
    // copying too.
    const FeedbackTrackItemRef ofClip(FeedbackTrackItem::CreateFromItem(item)->Clone());
    EXPECT_EQ(ofClip->GetType(), kTrackItemType_Feedback);
    EXPECT_EQ(ofClip->GetSourceItem(), item);
    EXPECT_EQ(Text(ofClip->GetStart(), ofClip->GetEnd()), "10..20");
    EXPECT_EQ(Text(ofClip->GetInPoint(), ofClip->GetOutPoint()), "3..13");

    const FeedbackTrackItemRef ofFade(FeedbackTrackItem::CreateFromItem(Join(item, nullptr, 18, 20))->Clone());
    EXPECT_EQ(ofFade->GetFeedbackType(), kTrackItemType_Transition);
    // The fade runs from 18 to 20 and the cut is the item's end at 20, so the way from the start
    // of the fade to the cut is 2 s.
    EXPECT_EQ(ofFade->GetAlignment(), At(2));
    EXPECT_THROW(TrackItemFactory::CreateFeedbackTrackItem(ofClip), ContractViolation);
}

TEST_F(ClipTrackItemTests, AStoredGapIsStillOneOfItsTrack)
{
    Put('A', 10, 20);
    // The first gap is the one the track has in front of the clip at 10. The second is made
    // without a track, so its media type and track index can come from nowhere but its own record.
    for (const ITrackItemRef& gap : {mTrack->GetItemAt(kTrackItemType_Clip, At(0)),
                                     ITrackItemRef(EmptyTrackItem::Create(At(1), At(2), kMediaType_Audio, 3))})
        for (const auto& read : ReadBothWays<TrackItem>(*Write(gap)))
            EXPECT_EQ(TrackItemInfo(read), TrackItemInfo(gap));
}

struct TransitionTrackItemTests : TrackTest {
    using Item = VideoTransitionTrackItem;
    using Settings = TrackItemFactory::OfflineVideoTransitionData;

    // Gathers the settings into one value, so that whole items can be compared at once.
    static Settings SettingsOf(const VideoTransitionTrackItemRef& inItem)
    {
        Settings settings;
        inItem->GetOfflineVideoTransitionData(settings);
        return settings;
    }

    // Members are initialised in the order of their declaration and mItem is built from mPlugin,
    // so the plugin has to stay first.
    const TestTransitionRef mPlugin = ORX::NewInstance<TestTransition>();
    const VideoTransitionTrackItemRef mItem{TrackItemFactory::CreateTransitionTrackItem(mPlugin, At(2), 0.25f)};
};

TEST_F(TransitionTrackItemTests, TakesWhatItsPluginKnows)
{
    EXPECT_EQ(mItem->GetMatchName(), Key("KT.Wipe"));
    // The fraction 0.25 of a length of 2 s.
    EXPECT_EQ(mItem->GetAlignment(), At(0.5));
    EXPECT_EQ(mItem->GetAlignmentFraction(), 0.25f);
    EXPECT_EQ(mItem->GetDirection(), mPlugin->GetDirections());
    EXPECT_EQ(mItem->GetPrivateData(), mPlugin->GetPrivateData());
    // The plugin can be set once: an item that has one refuses the call even for the same plugin.
    EXPECT_THROW(mItem->SetTransition(mPlugin), ContractViolation);
    EXPECT_THROW(TrackItemFactory::CreateTransitionTrackItem(mPlugin, At(2), 1.5f), ContractViolation);
    EXPECT_THROW(TrackItemFactory::CreateTransitionTrackItem(Key("X"), At(2), 0, kMediaType_Any),
                 ORX::NullInterfaceException);
}

TEST_F(TransitionTrackItemTests, Settings)
{
    const Item::Point point{0.25f, 2};
    // The start and end percents are left to PercentsPushEachOther, since setting one of them may
    // move the other.
    CheckSetAction(*mItem, &Item::CreateSetStartPositionAction, &Item::GetStartPosition, point);
    CheckSetAction(*mItem, &Item::CreateSetEndPositionAction, &Item::GetEndPosition, point);
    CheckSetAction(*mItem, &Item::CreateSetCenterPositionAction, &Item::GetCenterPosition, point);
    CheckSetAction(*mItem, &Item::CreateSetBorderWidthAction, &Item::GetBorderWidth, 2.0f);
    CheckSetAction(*mItem, &Item::CreateSetBorderColorAction, &Item::GetBorderColor, ORX::ParamColor{0x123456});
    CheckSetAction(*mItem, &Item::CreateSetSwitchSourcesAction, &Item::GetSwitchSources, true);
    CheckSetAction(*mItem, &Item::CreateSetReverseAction, &Item::GetReverse, true);
    CheckSetAction(*mItem, &Item::CreateSetDirectionAction, &Item::GetDirection, Item::Directions{8});
    CheckSetAction(*mItem, &Item::CreateSetAntiAliasQualityAction, &Item::GetAntiAliasQuality, 3);
    CheckSetAction(*mItem, &Item::CreateSetPrivateDataAction, &Item::GetPrivateData, MF::BinaryData{1});
}

TEST_F(TransitionTrackItemTests, PercentsPushEachOther)
{
    const auto percents = [&] { return std::pair(mItem->GetStartPercent(), mItem->GetEndPercent()); };
    // From 0 and 0.5 a start of 0.75 would pass the end, so the end goes along to 0.75. An end of
    // 0.25 then pulls the start back to 0.25.
    Do(mItem->CreateSetEndPercentAction(0.5f));
    Do(mItem->CreateSetStartPercentAction(0.75f));
    EXPECT_EQ(percents(), std::pair(0.75f, 0.75f));
    Do(mItem->CreateSetEndPercentAction(0.25f));
    EXPECT_EQ(percents(), std::pair(0.25f, 0.25f));
    // Two undos lead back to 0 and 0.5, so each action must restore the percent it pushed as well
    // as the one it set.
    mDocument->Undo();
    mDocument->Undo();
    // NaN is neither below 0 nor above 1, so a check that asks whether a value lies outside the
    // range would let it pass. The check has to ask whether it lies inside.
    for (const float wrong : {1.5f, -0.1f, std::nanf("")})
        EXPECT_THROW(Do(mItem->CreateSetStartPercentAction(wrong)), ContractViolation);
    EXPECT_EQ(percents(), std::pair(0.0f, 0.5f));
}

TEST_F(TransitionTrackItemTests, SettingsSurviveCopyAndFile)
{
    Settings settings{{1, 2}, {3, 4}, {5, 6}, 0.25f, 0.75f, 7, {0x010203}, true, true, {128, 3}, 2, {42}};
    const VideoTransitionTrackItemRef item(TrackItemFactory::CreateTransitionTrackItem(mPlugin, settings, At(2), 0));
    // The plugin's private data takes the place of the {42} passed in, so the expected value
    // follows.
    settings.privateData = mPlugin->GetPrivateData();
    const VideoTransitionTrackItemRef copy(item->Clone());
    EXPECT_EQ(SettingsOf(copy), settings);
    // The copy has a plugin object of its own and does not share that of the original.
    EXPECT_TRUE(copy->GetTransition() && copy->GetTransition() != mPlugin);

    // The file keeps directions as single bits, lowest first: 128 and 3 come back as 1, 2 and 128,
    // since 3 is 1 + 2. A copy in memory keeps the list as it was given.
    settings.direction = {1, 2, 128};
    const auto tree = Write(item);
    for (const auto& read : ReadBothWays<Item>(*tree)) EXPECT_EQ(SettingsOf(read), settings);
    // From a record of version 4 the end position is not taken and has its default. Version 3 is
    // refused altogether.
    RecordOf(*tree, 1).version = 4;
    EXPECT_EQ(VideoTransitionTrackItemRef(Read(*tree))->GetEndPosition(), Settings().endPosition);
    RecordOf(*tree, 1).version = 3;
    EXPECT_THROW(Read(*tree), exIncomingObjectVersionTooOld);
}

TEST_F(TransitionTrackItemTests, LoadFindsPluginAndSequence)
{
    const ISequenceRef sequence = AddNumberedSequence(mProject, 5);
    Do(mItem->CreateSetTransitionSequenceAction(sequence));
    // The plugin learns of the sequence when the action is done. A load makes a new plugin object,
    // which has to be told again.
    EXPECT_EQ(mPlugin->sequence, sequence.Get());
    mPlugin->SetDependency(u"Mask", u"/nowhere/mask");
    for (const auto& read : ReadBothWays<Item>(*Write(mItem))) {
        FinishLoad(read);
        EXPECT_EQ(TestTransitionRef(read->GetTransition())->sequence, sequence.Get());
    }
    // A dependency that is not found does not stop the load. It is logged once for each of the two
    // readings.
    EXPECT_THAT(mLoadSupport->status->lines, ElementsAre("Wipe needs Mask", "Wipe needs Mask"));
}

TEST_F(TransitionTrackItemTests, MissingPluginIsLoggedAndNothingIsLost)
{
    mPlugin->SetDependency(u"Mask", u"/nowhere/mask");
    const auto tree = Write(mItem);
    for (const auto& read : ReadBothWays<Item>(*tree)) {
        // A new load support for each reading keeps the log to one line. With this one the plugin
        // is not found, and its dependency is not mentioned either.
        mLoadSupport = ORX::NewInstance<HostLoadSupport>();
        FinishLoad(read);
        EXPECT_THAT(mLoadSupport->status->lines, ElementsAre("Holidays: 200C015E KT.Wipe"));
        // A clone is written and not the item itself, so the data of the missing plugin must
        // survive a copy as well as a save.
        EXPECT_EQ(Print(*Write(read->Clone())), Print(*tree));
    }
}

} // namespace
} // namespace BE::Test
