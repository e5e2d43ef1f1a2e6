#include "BE/Clip/MultiTimeTransform.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "Clip/ClipTest.h"
#include "Clip/TimeRemapping.h"
#include "Clip/VideoClip.h"
#include "Content/IContentPrivate.h"
#include "Support/TestCutlists.h"

namespace BE::Test {
namespace {

struct Clips : ClipTest {
    const MasterClipRef mMaster = Import({MakeMedia({.duration = 100_s})});
    const ClipRef mClip = VideoOf(mMaster);
};

MF::Keyframe<double> CurvePoint(double inSeconds, double inValue, ORX::UInt32 inMode = MF::kInterpolation_Time)
{
    MF::Keyframe<double> keyframe;
    keyframe.SetPosition(TickTime(inSeconds));
    keyframe.SetValue(inValue);
    keyframe.SetTemporalInterpolationMode(inMode);
    return keyframe;
}

ITimeRemappingRef MakeRemapping(std::initializer_list<MF::Keyframe<double>> inCurve)
{
    const ITimeRemappingRef remapping = TimeRemapping::Create();
    for (const auto& point : inCurve) IComponentParamPrivateRef(remapping->GetSpeedParam())->AddKeyframe(point, false);
    return remapping;
}

TEST_F(Clips, KeepTheirFramesAtAnySpeedAndInBothDirections)
{
    EXPECT_EQ(NativeRangeOf(mClip), Range(0_s, 100_s));
    Do(mClip->CreateSetInPointAction(10_s));
    Do(mClip->CreateSetOutPointAction(30_s));
    AddMarker(mClip, 20_s);
    for (const double speed : {1.0, 2.0, 0.37})
        for (const bool isBackwards : {true, false}) {
            SCOPED_TRACE(testing::Message() << speed << (isBackwards ? " backwards" : ""));
            Do(mClip->CreateSetPlaybackSpeedAction(speed));
            Do(mClip->CreateSetPlayBackwardsAction(isBackwards));
            const Range native = isBackwards ? Range(70_s, 90_s) : Range(10_s, 30_s);
            EXPECT_EQ(NativeRangeOf(mClip), native);
            EXPECT_EQ(mClip->GetInPoint(), native.first / speed);
            EXPECT_EQ(mClip->GetOutPoint(), native.second / speed);
            EXPECT_EQ(mClip->GetSourceDuration(), 100_s / speed);
            EXPECT_EQ(mClip->GetTimeTransform()->MapTime(0_s, false), isBackwards ? 30_s : 10_s);
            EXPECT_NEAR(mClip->GetTimeTransform()->MapTime(mClip->GetDuration(), false).ToSeconds(),
                        isBackwards ? 10 : 30, 1e-9);
            EXPECT_NEAR(MarkerTimeOf(mClip).ToSeconds(), (isBackwards ? 80 : 20) / speed, 1e-9);
        }
    EXPECT_THROW(mClip->CreateSetPlaybackSpeedAction(0.0), kelcore::config::Error);
}

TEST_F(Clips, UndoToTheTick)
{
    const VideoClipRef video(mClip);
    const TickTime odd = TickTime::TicksToTime(1'000'003), behindTheEnd = 130_s + odd;
    Do(mClip->CreateSetInPointAction(odd));
    Do(mClip->CreateSetOutPointAction(behindTheEnd));
    Do(video->CreateSetPosterFrameAction(odd));
    Do(mClip->CreateSetPlaybackSpeedAction(7.0));
    const std::string before = Print(*Write(mClip));
    for (const IActionRef& edit :
         {mClip->CreateSetInPointAction(-5_s), mClip->CreateClearInPointAction(), mClip->CreateSetOutPointAction(5_s),
          mClip->CreateClearOutPointAction(), mClip->CreateSetPlayBackwardsAction(true),
          mClip->CreateSetMaintainAudioPitchAction(true), mClip->CreateSetInUseAction(true),
          video->CreateSetPosterFrameAction(1_s)}) {
        Do(edit);
        const std::string after = Print(*Write(mClip));
        EXPECT_NE(after, before);
        EXPECT_GE(mClip->GetNativeInPoint(), 0_s);
        mDocument->Undo();
        mDocument->Redo();
        EXPECT_EQ(Print(*Write(mClip)), after);
        mDocument->Undo();
        EXPECT_EQ(Print(*Write(mClip)), before);
        EXPECT_EQ(mClip->GetTimeTransform()->MapTime(1_s, false), odd + 7_s);
    }
}

TEST_F(Clips, OffsetOnlyThePointsThatAreSet)
{
    mClip->SetOutPoint(30_s);
    mClip->OffsetNativeInOutPoints(5_s);
    EXPECT_FALSE(mClip->IsInPointSet());
    EXPECT_EQ(mClip->GetOutPoint(), 35_s);
}

TEST_F(Clips, PlayAnEditedSpeedCurveAtOnce)
{
    const ITimeRemappingRef remapping = mClip->GetTimeRemapping();
    remapping->InitDefaultKeyframes(100_s);
    const IClipRef copy = mClip->Clone();
    const IComponentParamEditorRef curve(remapping->GetSpeedParam());
    EXPECT_EQ(Count<MasterClipClipChangedMessage>([&] { Do(curve->CreateAddKeyframeAction(CurvePoint(10, 20))); }), 1);
    EXPECT_NEAR(mClip->GetTimeTransform()->MapTime(5_s, false).ToSeconds(), 10, 1e-3);
    EXPECT_TRUE(copy->GetTimeRemapping()->IsIdentity());
    mDocument->Undo();
    EXPECT_EQ(mClip->GetTimeTransform()->MapTime(5_s, false), 5_s);
}

TEST_F(Clips, FollowTheEndOfTheirSource)
{
    mClip->GetTimeRemapping()->InitDefaultKeyframes(100_s);
    Do(mClip->CreateSetPlayBackwardsAction(true));
    int curvesDrawn = 0;
    const TestNodeRef view = ORX::NewInstance<TestNode>();
    view->Add(INodePrivateRef(mClip->GetTimeRemapping()->GetSpeedParam()));
    view->onChildMessage = [&](const ORX::Message& message) {
        curvesDrawn += ORX::MessageAs<ParamChangedMessage>(message) != nullptr;
    };
    Do(mMaster->CreateSetBoundariesAction(0_s, 120_s));
    EXPECT_EQ(curvesDrawn, 1);
    EXPECT_EQ(mClip->GetTimeTransform()->MapTime(0_s, false), 120_s);
    EXPECT_EQ(mClip->GetTimeRemapping()->GetRemappedEnd(), 120_s);
    EXPECT_TRUE(mClip->GetTimeRemapping()->IsIdentity());
}

TEST_F(Clips, GetBackTheirSpeedCurveWhenTheirSourceShrinksAgain)
{
    const IComponentParamRef curve = mClip->GetTimeRemapping()->GetSpeedParam();
    mClip->GetTimeRemapping()->InitDefaultKeyframes(100_s);
    IComponentParamPrivateRef(curve)->SetUpperBound(MF::ParamValue<double>(100.0));
    const auto bend = [&](double inTime, double inSourceTime) {
        return IComponentParamEditorRef(curve)->CreateAddKeyframeAction(CurvePoint(inTime, inSourceTime));
    };
    std::vector<std::string> states{Print(*Write(mClip))};
    for (const IActionRef& edit : {bend(40, 80), mMaster->CreateSetBoundariesAction(0_s, 120_s), bend(130, 110),
                                   mMaster->CreateSetBoundariesAction(0_s, 150_s)}) {
        Do(edit);
        states.push_back(Print(*Write(mClip)));
    }
    EXPECT_EQ(mClip->GetTimeRemapping()->GetRemappedEnd(), 170_s);
    for (; states.size() > 1; mDocument->Undo()) {
        EXPECT_EQ(Print(*Write(mClip)), states.back());
        states.pop_back();
    }
    EXPECT_EQ(Print(*Write(mClip)), states.front());
}

TEST_F(Clips, FollowTheirSourceThoughTheirSpeedCurveEndsBeforeAllTimes)
{
    const IComponentParamPrivateRef curve(mClip->GetTimeRemapping()->GetSpeedParam());
    curve->SetLowerBound(MF::ParamValue<double>(kTime_Min.ToSeconds()));
    for (const auto& point : {CurvePoint(0, 0), CurvePoint(100, kTime_Min.ToSeconds())})
        curve->AddKeyframe(point, false);
    Do(mMaster->CreateSetBoundariesAction(0_s, 120_s));
    EXPECT_EQ(mClip->GetTimeRemapping()->GetRemappedEnd(), kTime_Max);
}

TEST_F(Clips, GetBackASpeedCurveThatHasNotSeenTheirSourceYet)
{
    Do(IComponentParamEditorRef(mClip->GetTimeRemapping()->GetSpeedParam())
           ->CreateAddKeyframeAction(CurvePoint(2, 10)));
    const std::string before = Print(*Write(mClip));
    Do(mMaster->CreateSetBoundariesAction(0_s, 50_s));
    EXPECT_EQ(mClip->GetTimeRemapping()->GetRemappedEnd(), 42_s);
    mDocument->Undo();
    EXPECT_EQ(Print(*Write(mClip)), before);
}

// As it does where it holds a frame or turns back.
TEST_F(Clips, LeaveACurveThatEndsEarlyAloneUnlessTheirSourceGrows)
{
    const IComponentParamPrivateRef curve(mClip->GetTimeRemapping()->GetSpeedParam());
    curve->SetUpperBound(MF::ParamValue<double>(100.0));
    for (const auto& point : {CurvePoint(0, 0), CurvePoint(50, 50), CurvePoint(60, 50)})
        curve->AddKeyframe(point, false);
    Do(mMaster->CreateSetBoundariesAction(0_s, 90_s));
    EXPECT_EQ(mClip->GetTimeRemapping()->GetRemappedEnd(), 60_s);
    mDocument->Undo();
    EXPECT_EQ(mClip->GetTimeRemapping()->GetRemappedEnd(), 60_s);
}

TEST_F(Clips, ShowTheSameFramesOnRedoThoughTheirSourceHasGrown)
{
    IContentPrivateRef(mClip->GetContent())->SetOriginalDuration(60_s);
    mClip->SetInPoint(10_s);
    mClip->SetOutPoint(30_s);
    Do(mClip->CreateSetPlayBackwardsAction(true));
    mDocument->Undo();
    IContentPrivateRef(mClip->GetContent())->SetOriginalDuration(100_s);
    mDocument->Redo();
    EXPECT_EQ(mClip->GetTimeTransform()->MapTime(0_s, false), 30_s);
    mClip->SetInPoint(80_s);
    Do(mClip->CreateSetInPointAction(75_s));
    IContentPrivateRef(mClip->GetContent())->SetOriginalDuration(110_s);
    mDocument->Undo();
    EXPECT_EQ(mClip->GetTimeTransform()->MapTime(0_s, false), 20_s);
    mDocument->Redo();
    EXPECT_EQ(mClip->GetTimeTransform()->MapTime(0_s, false), 25_s);
}

TEST_F(Clips, ShowTheSameFramesWhenTheirFileHasGrownSinceAnEditOfTheirSpeedCurve)
{
    const auto grow = [info = InfoOf(MasterClipUtils::GetDeprecatedMedia(mMaster))] {
        info->file.duration += 20_s;
        info->Announce(Deprecated::MediaInfoChangedMessage());
    };
    const auto getFirstShown = [&] { return mClip->GetTimeTransform()->MapTime(0_s, false).ToSeconds(); };
    mClip->BoundSpeedCurve();
    mClip->GetTimeRemapping()->InitDefaultKeyframes(100_s);
    mClip->SetInPoint(10_s);
    mClip->SetOutPoint(30_s);
    Do(mClip->CreateSetPlayBackwardsAction(true));
    const ITimeRemappingRef remapping = mClip->GetTimeRemapping();
    const IComponentParamEditorRef curve(remapping->GetSpeedParam());
    const std::pair<const char*, std::function<IActionRef(const MF::Keyframe<double>&)>> kEdits[] = {
        {"half speed",
         [&](const auto& last) { return curve->CreateMoveKeyframeAction(last, last.GetPosition() * 2, 0); }},
        {"a value that stops at the present end",
         [&](const auto&) { return curve->CreateAddKeyframeAction(CurvePoint(60, 500)); }},
        {"an end before that of the file",
         [&](const auto& last) { return curve->CreateMoveKeyframeAction(last, last.GetPosition(), -40); }},
        {"no last keyframe", [&](const auto& last) { return curve->CreateRemoveKeyframeAction(last.GetPosition()); }}};
    for (const auto& [what, createEdit] : kEdits) {
        SCOPED_TRACE(what);
        const double end = remapping->GetRemappedEnd().ToSeconds();
        Do(createEdit(CurvePoint(end, end)));
        const double whenEdited = getFirstShown();
        grow();
        mDocument->Undo();
        EXPECT_NEAR(getFirstShown(), 30, 1e-3);
        grow();
        mDocument->Redo();
        EXPECT_NEAR(getFirstShown(), whenEdited, 1e-3);
        mDocument->Undo();
    }
}

TEST_F(Clips, KeepKeyframesThatCameWithoutUndoThoughTheirFileGrows)
{
    const IComponentParamRef curve = mClip->GetTimeRemapping()->GetSpeedParam();
    mClip->BoundSpeedCurve();
    mClip->GetTimeRemapping()->InitDefaultKeyframes(100_s);
    Do(IComponentParamEditorRef(curve)->CreateAddKeyframeAction(CurvePoint(50, 60)));
    IComponentParamPrivateRef(curve)->AddKeyframe(CurvePoint(80, 90), true);
    IContentPrivateRef(mClip->GetContent())->SetOriginalDuration(120_s);
    mClip->GetTimeRemapping()->ExtendToTime(120_s);
    mDocument->Undo();
    std::vector<TickTime> times;
    curve->GetKeyframeTimes(0_s, 200_s, times);
    EXPECT_EQ(times, (std::vector{0_s, 80_s, 100_s, 120_s}));
}

TEST_F(Clips, KeepTheirLengthWhenTheyTurnRoundBehindTheEndOfTheirSource)
{
    mClip->SetInPoint(110_s);
    mClip->SetOutPoint(130_s);
    Do(mClip->CreateSetPlayBackwardsAction(true));
    EXPECT_EQ(NativeRangeOf(mClip), Range(0_s, 20_s));
}

TEST_F(Clips, FollowASourceThatGrewSinceTheyWereSaved)
{
    IContentPrivateRef(mClip->GetContent())->SetOriginalDuration(60_s);
    mClip->SetPlayBackwards(true);
    const IClipRef loaded(ReadBack(mClip));
    FinishLoad<IClipPrivate>(loaded);
    EXPECT_EQ(loaded->GetNativeSourceDuration(), 100_s);
    EXPECT_EQ(loaded->GetTimeTransform()->MapTime(0_s, false), 100_s);
}

TEST_F(Clips, ComeBackTheSameOnBothRoads)
{
    mClip->SetInUse(true);
    mClip->SetInPoint(10_s);
    mClip->SetPlaybackSpeed(0.37);
    mClip->SetPlayBackwards(true);
    AddMarker(mClip, 20_s);
    Do(IComponentParamEditorRef(mClip->GetTimeRemapping()->GetSpeedParam())
           ->CreateAddKeyframeAction(CurvePoint(50, 100)));
    for (const bool asStream : {false, true}) {
        const IClipRef copy(ReadBack(mClip, asStream));
        EXPECT_EQ(Print(*Write(copy)), Print(*Write(mClip)));
        EXPECT_TRUE(copy->IsInUse());
        FinishLoad<IClipPrivate>(copy);
        EXPECT_EQ(copy->GetTimeTransform()->MapTime(3_s, false), mClip->GetTimeTransform()->MapTime(3_s, false));
        EXPECT_EQ(MarkerTimeOf(copy), MarkerTimeOf(mClip));
    }
}

TEST_F(Clips, ReadOldAndDamagedForms)
{
    const struct {
        ORX::UInt32 version;
        double storedSpeed;
        Range stored;
        double speed;
        Range range;
        bool isBackwards, isRemapped;
    } cases[] = {{3, -2.0, {10_s, 30_s}, 2.0, {70_s, 90_s}, true, false},
                 {3, 2.0, {10_s, 30_s}, 2.0, {10_s, 30_s}, false, false},
                 {6, 1.0, {10_s, kTime_Invalid}, 1.0, {0_s, 90_s}, true, false},
                 {7, 1.0, {50_s, 20_s}, 1.0, {0_s, 100_s}, true, false},
                 {8, 1.0, {10_s, 30_s}, 1.0, {10_s, 30_s}, true, false},
                 {13, 0.0, {10_s, 30_s}, 1.0, {10_s, 30_s}, true, false},
                 {14, -3.0, {20_s, 20_s}, 1.0, {0_s, 100_s}, true, true}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.version);
        const IClipRef clip(ReadBack(ORX::NewInstance<Forgery>(VideoClip::kClass, 5, [&](Archive& outer) {
            Archive ar = PutClipPart(outer, each.version, mClip->GetContent());
            Put(ar, "PlaybackSpeed", each.storedSpeed);
            Put(ar, "PlayBackwards", true);
            Put(ar, "InPoint", each.stored.first);
            Put(ar, "OutPoint", each.stored.second);
            PutRef(ar, "TimeRemapping", MakeRemapping({CurvePoint(0, 0), CurvePoint(50, 100)}));
        })));
        EXPECT_EQ(clip->GetPlaybackSpeed(), each.speed);
        EXPECT_EQ(NativeRangeOf(clip), each.range);
        EXPECT_EQ(clip->GetPlayBackwards(), each.isBackwards);
        EXPECT_EQ(clip->GetTimeRemapping()->IsIdentity(), !each.isRemapped);
    }

    const auto replacement = ORX::NewInstance<Forgery>(VideoClip::kClass, 5, [&](Archive& outer) {
        Archive ar = PutClipPart(outer, 6, mClip->GetContent());
        Put(ar, "Replacement", true);
    });
    EXPECT_THROW(ReadBack(replacement), exIncomingObjectVersionTooOld);
    const auto empty = ORX::NewInstance<Forgery>(VideoClip::kClass, 7, [](Archive& ar) { PutClipPart(ar, 14, {}); });
    EXPECT_THROW(ReadBack(empty), kelcore::config::Error);
}

TEST_F(Clips, WithOneIDAreFoundOldestFirst)
{
    IClipRef first = mClip->Clone();
    IClipPrivateRef(first)->SetInUse(true);
    const auto id = first->GetClipID();
    IClipRef second(ReadBack(first));
    const IClipRef third(ReadBack(first)), imported(ReadBack(first));
    FinishLoad<IClipPrivate>(third);
    FinishLoad<IClipPrivate>(imported, kLoadMode_NewAudioIDs);
    EXPECT_NE(imported->GetClipID(), id);
    EXPECT_EQ(Clip::FindInUseClip(imported->GetClipID()), imported);

    second = nullptr;
    EXPECT_EQ(Clip::FindInUseClip(id), first);
    first = nullptr;
    EXPECT_EQ(Clip::FindInUseClip(id), third);
    IClipPrivateRef(third)->SetInUse(false);
    EXPECT_EQ(Clip::FindInUseClip(id), nullptr);
}

TEST_F(Clips, OfVideoKeepTheSettingsOfTheRenderer)
{
    IVideoClip& clip = *IVideoClipRef(mClip);
    CheckSetAction(clip, &IVideoClip::CreateSetFrameHoldAction, &IVideoClip::GetFrameHold, 3u);
    CheckSetAction(clip, &IVideoClip::CreateSetHoldFiltersAction, &IVideoClip::GetHoldFilters, true);
    CheckSetAction(clip, &IVideoClip::CreateSetDeinterlaceOnHoldAction, &IVideoClip::GetDeinterlaceOnHold, true);
    CheckSetAction(clip, &IVideoClip::CreateSetReverseFieldDominanceAction, &IVideoClip::GetReverseFieldDominance,
                   true);
    CheckSetAction(clip, &IVideoClip::CreateSetFieldProcessingAction, &IVideoClip::GetFieldProcessing, 2u);
    CheckSetAction(clip, &IVideoClip::CreateSetFrameBlendAction, &IVideoClip::GetFrameBlend, true);
    CheckSetAction(clip, &IVideoClip::CreateSetScaleToFrameSizeAction, &IVideoClip::GetScaleToFrameSize, true);

    EXPECT_EQ(Count<MasterClipLoggingInfoChangedMessage>([&] { Do(clip.CreateSetPosterFrameAction(10_s)); }), 1);
    Do(mClip->CreateSetPlaybackSpeedAction(2.0));
    Do(clip.CreateSetFrameBlendAction(true));
    const IVideoClipRef cut(mMaster->CreateVideoChildClip(0)->GetClip());
    EXPECT_EQ(cut->GetPosterFrame(), 5_s);
    EXPECT_FALSE(cut->GetFrameBlend());
}

struct InterruptedFactory : TestCutlistFactory {
    ORX::Result CreateClipCutlist(const ORX::ORXUnknownRef& inClip, Cutlist& outCutlist) override
    {
        const ORX::Result made = TestCutlistFactory::CreateClipCutlist(inClip, outCutlist);
        if (std::exchange(isInterrupted, false)) IClipRef(inClip)->NotifyClipChanged();
        return made;
    }
    bool isInterrupted = false;
};

TEST_F(Clips, OfVideoKeepTheirCutlistUntilTheyChange)
{
    const VideoClipRef clip(mClip);
    EXPECT_EQ(clip->GetRenderableCutlist(true), nullptr);
    const auto factory = ORX::NewInstance<InterruptedFactory>();
    const CutlistHost host(factory);
    EXPECT_EQ(clip->GetRenderableCutlist(false), nullptr);
    const MF::IRenderableCutlistRef cutlist = clip->GetRenderableCutlist(true);
    Do(clip->CreateSetPosterFrameAction(1_s));
    EXPECT_TRUE(cutlist && clip->GetRenderableCutlist(false) == cutlist);

    Do(clip->CreateSetFrameHoldAction(1));
    EXPECT_NE(clip->GetRenderableCutlist(true), cutlist);
    mDocument->Undo();
    EXPECT_EQ(clip->GetRenderableCutlist(false), nullptr);

    factory->isInterrupted = true;
    EXPECT_NE(clip->GetRenderableCutlist(true), nullptr);
    EXPECT_EQ(clip->GetRenderableCutlist(false), nullptr);
}

TEST(TimeRemappings, AreTheIdentityToATick)
{
    const double tick = 1.0 / kTicksPerSecond;
    EXPECT_TRUE(MakeRemapping({})->IsIdentity());
    EXPECT_TRUE(MakeRemapping({CurvePoint(0, 0), CurvePoint(1, 1 + tick)})->IsIdentity());
    EXPECT_FALSE(MakeRemapping({CurvePoint(0, 0), CurvePoint(1, 1 + 2 * tick)})->IsIdentity());

    for (int ticks = 0; ticks < 8; ++ticks) {
        const ITimeRemappingRef ofTwoDays = MakeRemapping({});
        ofTwoDays->InitDefaultKeyframes(172800_s + TickTime::TicksToTime(ticks));
        EXPECT_TRUE(ofTwoDays->IsIdentity()) << ticks;
    }
}

TEST(TimeRemappings, GoOnAtNormalSpeedWhenTheSourceGrows)
{
    const ITimeRemappingRef remapping = MakeRemapping({CurvePoint(0, 0), CurvePoint(10, 20)});
    const IComponentParamPrivateRef curve(remapping->GetSpeedParam());
    const auto read = [&](double inSeconds) {
        return MF::ITimeTransformRef(remapping)->MapTime(TickTime(inSeconds), false).ToSeconds();
    };
    const auto extendTo = [&](double inSourceEnd) {
        remapping->ExtendToTime(TickTime(inSourceEnd));
        std::vector<TickTime> times;
        remapping->GetSpeedParam()->GetKeyframeTimes(0_s, 60_s, times);
        return times;
    };
    EXPECT_EQ(extendTo(20), (std::vector{0_s, 10_s}));
    EXPECT_EQ(extendTo(24), (std::vector{0_s, 10_s, 14_s}));
    EXPECT_NEAR(read(12), 22, 1e-3);
    EXPECT_EQ(extendTo(30), (std::vector{0_s, 10_s, 20_s}));
    curve->AddKeyframe(CurvePoint(15, read(15)), false);
    EXPECT_EQ(extendTo(40), (std::vector{0_s, 10_s, 15_s, 30_s}));
}

// A number of seconds is coarser than a tick there.
TEST(TimeRemappings, ChangeNothingHoweverOftenALongSourceGrows)
{
    const ITimeRemappingRef remapping = TimeRemapping::Create();
    TickTime end(12 * 3600.0);
    IComponentParamPrivateRef(remapping->GetSpeedParam())->SetUpperBound(MF::ParamValue<double>(end.ToSeconds()));
    remapping->InitDefaultKeyframes(end);
    for (int i = 0; i < 1000; ++i) remapping->ExtendToTime(end += TickTime(1.04));
    EXPECT_TRUE(remapping->IsIdentity());
    std::vector<TickTime> times;
    remapping->GetSpeedParam()->GetKeyframeTimes(0_s, kTime_Max, times);
    EXPECT_EQ(times, (std::vector{0_s, end}));
}

TEST(TimeRemappings, AreBoundedByTheirHolds)
{
    const MF::ITimeTransformRef inner(
        MakeRemapping({CurvePoint(0, 0), CurvePoint(2, 5), CurvePoint(4, 5), CurvePoint(6, 8)}));
    const MF::ITimeTransformRef alone(MakeRemapping({CurvePoint(2, 5), CurvePoint(4, 5)}));
    for (const MF::ITimeTransformRef& curve : {inner, alone}) {
        const auto getBounds = [&](TickTime inTime) {
            return Range(curve->GetLowerBound(inTime), curve->GetUpperBound(inTime));
        };
        EXPECT_EQ(getBounds(1_s), Range(0_s, 5_s));
        EXPECT_EQ(getBounds(3_s), Range(5_s, kTime_Max));
        EXPECT_EQ(getBounds(5_s), Range(0_s, kTime_Max));
        EXPECT_EQ(curve->GetSpeedAtTime(3_s), 0.0001);
    }
}

TEST(TimeRemappings, FindHowFarACurveSwingsOutOfAHold)
{
    const MF::ITimeTransformRef curve(
        MakeRemapping({CurvePoint(0, 0), CurvePoint(2, 5, MF::kInterpolation_SpeedRamp),
                       CurvePoint(4, 5, MF::kInterpolation_TimeLinear), CurvePoint(6, 0)}));
    TickTime highest;
    for (TickTime time = 2_s; time <= 4_s; time += TickTime(0.001))
        highest = std::max(highest, curve->MapTime(time, false));
    ASSERT_GT(highest, 5_s);
    EXPECT_NEAR(curve->GetUpperBound(1_s).ToSeconds(), highest.ToSeconds(), 1e-4);
    EXPECT_EQ(curve->GetLowerBound(3_s), 0_s);
}

TEST(MultiTimeTransforms, ApplyTheirChainInOrder)
{
    const auto chain = ORX::NewInstance<MultiTimeTransform>();
    EXPECT_EQ(chain->MapTime(2_s, true), 2_s);
    EXPECT_EQ(chain->UnmapTime(2_s, true), 2_s);
    EXPECT_EQ(chain->GetRate(), 1.0);

    chain->AddTimeTransform(MF::CreateTimeTransform(0_s, 2.0, kTime_Min, kTime_Max));
    chain->AddTimeTransform(MF::CreateTimeTransform(1_s, 3.0, kTime_Min, kTime_Max));
    EXPECT_EQ(chain->MapTime(2_s, false), 13_s);
    EXPECT_EQ(chain->UnmapTime(13_s, false), 2_s);
    EXPECT_EQ(chain->MapTime(2_s, true), 4_s);
    EXPECT_EQ(chain->UnmapTime(4_s, true), 2_s);
    EXPECT_EQ(chain->GetSpeedAtTime(2_s), 6.0);
    EXPECT_EQ(chain->GetRate(), 2.0);
}

} // namespace
} // namespace BE::Test
