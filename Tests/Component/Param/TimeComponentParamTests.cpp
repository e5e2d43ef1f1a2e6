/*
 * Tests a parameter whose keyframes map the time of a clip to the time of the media it plays. The
 * tests build it through Curve, which adds keyframes by way of the private interface, and read it
 * back as a value, a speed or a range of keyframes. The slope of such a curve is the playing
 * speed. Further tests move keyframes by an executed action, convert spans of a clip between
 * curves, edit while another thread reads, and compare clones and stored copies.
 */
#include "BE/Component/ITimeComponentParam.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "BE/Component/IComponentParamEditor.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "Component/TestKeyframes.h"
#include "Component/TimeComponentParamClass.h"
#include "Core/Executor.h"
#include "Support/Documents.h"

namespace {

using namespace BE;
using kelmediatypes::TickTime;

// The speed curve of a clip: clip time in seconds, media time in seconds, mode.
struct Curve {
    struct Point {
        double clip, media;
        ORX::UInt32 mode = MF::kInterpolation_Time;
    };

    explicit Curve(std::initializer_list<Point> inPoints)
    {
        for (const Point& each : inPoints)
            IComponentParamPrivateRef(param)->AddKeyframe(MakeKeyframe(each.clip, each.media, each.mode), false);
    }

    double SpeedAt(double inSeconds) const { return param->GetSpeedAtTime(TickTime(inSeconds)); }
    MF::Keyframe<double> At(double inSeconds) const
    {
        MF::Keyframe<double> keyframe;
        param->GetValueAtTime(TickTime(inSeconds), nullptr, &keyframe);
        return keyframe;
    }
    ITimeComponentParam::KeyframeRange GetRange() const
    {
        ITimeComponentParam::KeyframeRange range;
        param->GetKeyframeList(kelmediatypes::kTime_Min, kelmediatypes::kTime_Max, range);
        return range;
    }

    // Declared before times, which is built from it. Both exist by the time the constructor body
    // adds its keyframes.
    const IComponentParamRef param = CreateTimeComponentParam();
    const ITimeComponentParamRef times{param};
};

TEST(TimeComponentParam, MediaPlaysNormallyUntilItIsRemapped)
{
    const Curve curve{};
    EXPECT_EQ(curve.At(3).GetValue(), 3.0);
    EXPECT_EQ(curve.At(3).GetTemporalInterpolationMode(), MF::kInterpolation_Time);
    EXPECT_EQ(curve.SpeedAt(3), 0.0);
    // Without keyframes the value is the clip time itself, before and after this call. Only the
    // expected speed changes, from 0 to 1.
    IComponentParamPrivateRef(curve.param)->SetTimeVarying(false, false);
    EXPECT_EQ(curve.At(3).GetValue(), 3.0);
    EXPECT_EQ(curve.SpeedAt(3), 1.0);
}

TEST(TimeComponentParam, SpeedIsTheSlopeOfTheCurve)
{
    const Curve curve{{0, 0}, {2, 2, MF::kInterpolation_SpeedRamp}, {4, 6}, {5, 9, MF::kInterpolation_Hold}, {6, 9}};
    // The segments have the slopes (2 - 0) / 2 = 1, (6 - 2) / 2 = 2, (9 - 6) / 1 = 3, and 0 where
    // the value is held. Before the first keyframe and from the last one on the speed is 0. At 2,
    // where two segments meet, it is still the 1 of the earlier one.
    const std::pair<double, double> kCases[] = {{-1, 0},  {0, 1},   {1.5, 1}, {2, 1}, {3, 2},
                                                {4.5, 3}, {5.5, 0}, {6, 0},   {7, 0}};
    for (const auto& [time, speed] : kCases) EXPECT_DOUBLE_EQ(curve.SpeedAt(time), speed) << time;
    EXPECT_NEAR(curve.At(4.5).GetValue(), 7.5, 0.001);
    EXPECT_EQ(curve.At(5.5).GetValue(), 9.0);
}

// What it leaves with is a shape, and no speed that another clip would change.
TEST(TimeComponentParam, ARampKeepsItsShapeAtAnySpeed)
{
    for (const double speed : {2.0, -1.0}) {
        const Curve curve{{0, 0}, {4, 8}};
        MF::Keyframe<double> ramp = MakeKeyframe(2, 2.0, MF::kInterpolation_SpeedRamp);
        // The ease holds a speed of its own, which must stay 45 although the keyframe moves to a
        // clip of another speed.
        ramp.GetTemporalEase(MF::kfDirection_Outgoing).SetSpeed(45);
        IComponentParamPrivateRef(curve.param)->AddKeyframe(ramp, false);
        const auto from = MF::CreateTimeTransform({}, 1.0, kelmediatypes::kTime_Min, kelmediatypes::kTime_Max);
        const auto to =
            MF::CreateTimeTransform(TickTime(9.0), speed, kelmediatypes::kTime_Min, kelmediatypes::kTime_Max);
        IExecutorRef(ORX::NewInstance<Executor>())
            ->ExecuteAction(IComponentParamEditorRef(curve.param)->TransformKeyframes(from, to));
        // The keyframe at clip time 2 lands at 13 for speed 2, and at 7 for speed -1, which runs
        // back from the new origin at 9.
        const auto moved = curve.param->GetKeyframeRefAtTime(TickTime(9 + 2 * speed));
        EXPECT_EQ(moved->GetTemporalEase(MF::kfDirection_Outgoing).GetSpeed(), 45) << speed;
    }
}

TEST(TimeComponentParam, ClipTimeOfMediaTime)
{
    const Curve curve{{0, 0}, {2, 4}};
    EXPECT_EQ(curve.times->ClipTimeFromMediaTime(TickTime(2.0)), TickTime(1.0));
    // Media time 6 lies past the last keyframe, where the clip goes on at normal speed: 2 + (6 -
    // 4) = 4.
    EXPECT_EQ(curve.times->ClipTimeFromMediaTime(TickTime(6.0)), TickTime(4.0));
    // The range passed in counts here, not the curve of the object. At half speed media time 2 is
    // reached at 4, while the object's own curve would give 1.
    EXPECT_EQ(curve.times->ClipTimeFromMediaTime(Curve{{0, 0}, {6, 3}}.GetRange(), TickTime(2.0)), TickTime(4.0));
}

// A span of a clip, found again by what it plays. The curve stands still from 2 to 5 seconds.
TEST(TimeComponentParam, ClipToMediaAndBack)
{
    const Curve curve{{0, 0}, {2, 4}, {5, 4}, {6, 5}}, normal{{0, 0}, {9, 9}};
    // In the fourth row the span runs from 1 to 5.5 on the curve, which plays media time 2 to 4.5,
    // so at normal speed it starts at 2 and is 2.5 long. The last row lies past the keyframes,
    // where 7 plays 6.
    const struct {
        double in, length, normalIn, normalLength;
    } kCases[] = {{0, 1, 0, 2}, {0, 2, 0, 4}, {1, 1, 2, 2}, {1, 4.5, 2, 2.5}, {0, 6, 0, 5}, {1, 0, 2, 0}, {7, 2, 6, 2}};
    for (const auto& each : kCases) {
        SCOPED_TRACE(each.in);
        const TickTime start(10.0);
        TickTime end = start + TickTime(each.length), in(each.in), difference;
        // Converting to the same curve must change nothing. A span that ends at 2 keeps that end,
        // though media time 4 is shown at every clip time up to 5.
        curve.times->ConvertClipRange(curve.GetRange(), start, end, in, difference);
        EXPECT_EQ(in, TickTime(each.in));
        EXPECT_EQ(end - start, TickTime(each.length));

        curve.times->ConvertClipRange(normal.GetRange(), start, end, in, difference);
        EXPECT_EQ(in, TickTime(each.normalIn));
        EXPECT_EQ(end - start, TickTime(each.normalLength));
        EXPECT_EQ(difference, TickTime());
    }
}

// The speeds on both sides of a ramp belong to the same curve as its ends.
TEST(TimeComponentParam, RendererSeesOneCurveOrTheOther)
{
    const Curve slow{{0, 0}, {2, 2, MF::kInterpolation_SpeedRamp}, {4, 6}, {5, 9}};
    const Curve fast{{0, 0}, {2, 8, MF::kInterpolation_SpeedRamp}, {4, 20}, {5, 28}};
    // Taken before the thread starts, because the loop below keeps replacing the keyframes of
    // slow.
    const double slowValue = slow.At(3).GetValue(), fastValue = fast.At(3).GetValue();
    const IComponentParamPrivateRef edited(slow.param);
    std::atomic<bool> isDone{false};
    // Declared after the flag and the curves it reads, so it is joined before they are destroyed.
    // The join returns only once isDone is set.
    std::jthread renderer([&] {
        while (!isDone) {
            const double value = slow.At(3).GetValue();
            // Exact on purpose: a mix of old and new keyframes would show up as a third value.
            EXPECT_TRUE(value == slowValue || value == fastValue) << value;
        }
    });
    const auto slowKeyframes = edited->GetKeyframeVector(TickTime(), TickTime(9.0));
    const auto fastKeyframes = IComponentParamPrivateRef(fast.param)->GetKeyframeVector(TickTime(), TickTime(9.0));
    for (int i = 0; i < 20000; ++i) edited->ReplaceKeyframes(i % 2 ? slowKeyframes : fastKeyframes);
    isDone = true;
}

TEST(TimeComponentParam, OneObjectWithManyFaces)
{
    const Curve curve{{0, 0}, {2, 1 / 3.0}};
    EXPECT_EQ(ORX::ORXUnknownRef(curve.param).Get(), curve.times.Get());
    EXPECT_EQ(IComponentParamRef(ORX::ORXUnknownRef(curve.param)), curve.param);
    // The light copy is the parameter itself, so those who read it see the same object that is
    // being edited.
    EXPECT_EQ(curve.param->GetLightCopy(), curve.param);
    EXPECT_TRUE(ORX::LockedWeakReference(ORX::IWeakReferenceCapableRef(curve.param)->GetWeakReference()));

    // What the editor sets at once is the static value, and this parameter has none.
    const std::string before = curve.param->GetDebugString();
    IComponentParamEditorRef(curve.param)->SetCurrentValue(MF::ParamValue<double>(5));
    EXPECT_EQ(curve.param->GetDebugString(), before);

    IComponentParamPrivateRef(curve.param)->SetParameterControlType(21);
    EXPECT_TRUE(curve.param->IsInterpolationModeSupported(MF::kInterpolation_Time));
    EXPECT_FALSE(curve.param->IsInterpolationModeSupported(MF::kInterpolation_Linear));

    RegisterTimeComponentParamClass();
    const auto tree = BE::Test::Write(curve.param);
    const IComponentParamRef copies[] = {curve.param->Clone(), IComponentParamRef(BE::Test::Read(*tree)),
                                         IComponentParamRef(BE::Test::StreamLoader().Read(*tree))};
    for (const IComponentParamRef& copy : copies) {
        EXPECT_EQ(copy->GetDebugString(), before);
        EXPECT_TRUE(ITimeComponentParamRef(copy));
        EXPECT_NE(copy, curve.param);
    }
}

} // namespace
