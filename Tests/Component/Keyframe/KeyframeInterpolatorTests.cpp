/*
 * Checks the values, modes and speeds computed between two keyframes, for numbers and for points
 * on a path. The Between helpers put an empty keyframe between two given ones and let the
 * interpolator fill it in; most tests compare that result with a known curve. The numeric tests
 * cover the shapes of the modes, integer rounding, ends of the time range and Bezier eases. The
 * point tests check that motion follows the length of the path and agrees with the numeric
 * interpolator where the path is a straight line.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "Component/KeyframeEase.h"
#include "Component/KeyframeInterpolator.h"
#include "Component/TestKeyframes.h"

namespace {

using BE::KeyframeInterpolator;
using BE::KeyframePointInterpolator;
using kelmediatypes::TickTime;
using MF::kInterpolation_Bezier;
using MF::kInterpolation_Hold;

template <class T>
MF::Keyframe<T> Between(const MF::Keyframe<T>& inPrevious, const MF::Keyframe<T>& inNext, const TickTime& inTime)
{
    // The interpolator works in place: the outer two keyframes are its input, and the middle one,
    // of which only the time is set, receives the result.
    MF::Keyframe<T> keyframes[] = {inPrevious, {}, inNext};
    keyframes[1].SetPosition(inTime);
    KeyframeInterpolator<T>::Interpolate(keyframes, 3);
    return keyframes[1];
}

// The keyframes lie one second apart, so u is both the seconds since the first and the share of
// the time that has passed. Only the mode of the first is given.
template <class T>
T ValueBetween(T inFrom, T inTo, ORX::UInt32 inMode, double u)
{
    return Between(MakeKeyframe(1.0, inFrom, inMode), MakeKeyframe(2.0, inTo), TickTime(1.0 + u)).GetValue();
}

TEST(KeyframeInterpolator, ShapesTheWayByTheModeOfThePreviousKeyframe)
{
    // Here f is the share of the way covered at the time share u. Mode 1 fits a steady speed of
    // 1/0.85 that slows down over the last 0.3: at 0.35 it gives 0.35/0.85 = 0.41176, at 0.9 it
    // gives 1 - 0.1²/0.51 = 0.98039. Mode 2 is its mirror image. Mode 3 eases at both ends with
    // 1/0.7 between them, so 0.9 gives 1 - 0.1²/0.42 = 0.97619. Mode 4 stays at the start.
    const struct {
        ORX::UInt32 mode;
        double u, f;
    } cases[] = {
        {0, 0.25, 0.25},
        {6, 0.25, 0.25},
        {1, 0.35, 0.4117647058823529},
        {1, 0.7, 0.8235294117647058},
        {1, 0.9, 0.9803921568627451},
        {2, 0.1, 0.0196078431372549},
        {2, 0.3, 0.17647058823529413},
        {2, 0.8, 0.7647058823529411},
        {3, 0.3, 0.21428571428571427},
        {3, 0.5, 0.5},
        {3, 0.7, 0.7857142857142857},
        {3, 0.9, 0.9761904761904762},
        {4, 0.9, 0.0},
    };
    for (const auto& test : cases) {
        EXPECT_NEAR(ValueBetween(10.0, 50.0, test.mode, test.u), 10.0 + 40.0 * test.f, 1e-9)
            << test.mode << ' ' << test.u;
        EXPECT_NEAR(ValueBetween(50.0, 10.0, test.mode, test.u), 50.0 - 40.0 * test.f, 1e-9)
            << test.mode << ' ' << test.u;
        EXPECT_FLOAT_EQ(ValueBetween(10.0f, 50.0f, test.mode, test.u), float(10.0 + 40.0 * test.f));
        // The way is cut to a whole number: for f = 0.41176 it is 4117, which gives -4017. The
        // small addend keeps a product just short of a whole number from losing one.
        EXPECT_EQ(ValueBetween(100, -9900, test.mode, test.u), 100 - int(10000 * test.f + 1e-9));
    }
    EXPECT_THROW(ValueBetween(0.0, 1.0, 7, 0.5), kelcore::config::Error);
}

TEST(KeyframeInterpolator, CutsTheWayOfIntegersAndNotTheirValue)
{
    EXPECT_EQ(ValueBetween(0, 10, 0, 0.25), 2);
    // The way of -2.5 is cut to -2, which gives 8; cutting the value 7.5 would give 7.
    EXPECT_EQ(ValueBetween(10, 0, 0, 0.25), 8);
    // The way down is negative, so it must not be computed in the unsigned type.
    EXPECT_EQ(ValueBetween(10u, 0u, 0, 0.25), 8u);
    // The way of 4294967295 does not fit into 32 bits. Half of it, cut to 2147483647, added to
    // INT32_MIN gives -1.
    EXPECT_EQ(ValueBetween(INT32_MIN, INT32_MAX, 0, 0.5), -1);
}

TEST(KeyframeInterpolator, TellsWhichKeyframeTheResultComesFrom)
{
    const auto hold = MakeKeyframe(1.0, 5.0, kInterpolation_Hold, 8),
               bezier = MakeKeyframe(2.0, 7.0, kInterpolation_Bezier, 4);
    // These two lie at the ends of the time range. The last two cases expect such an endless
    // segment to keep the value of its previous keyframe instead of blending.
    auto first = bezier, last = hold;
    first.SetPosition(kelmediatypes::kTime_Min);
    last.SetPosition(kelmediatypes::kTime_Max);
    const struct {
        MF::Keyframe<double> result;
        double value;
        ORX::UInt32 mode, flags;
    } cases[] = {
        {Between(hold, bezier, TickTime(1.9)), 5.0, kInterpolation_Hold, 8},
        {Between(hold, bezier, TickTime(2.0)), 7.0, kInterpolation_Bezier, 4},
        {Between(bezier, MakeKeyframe(3.0, 7.0, 1, 2), TickTime(2.5)), 7.0, kInterpolation_Bezier, 4},
        {Between(MakeKeyframe(1.0, 7.0, 1, 2), bezier, TickTime(1.5)), 7.0, kInterpolation_Bezier, 2},
        {Between(first, hold, TickTime(-5.0)), 7.0, kInterpolation_Bezier, 4},
        {Between(bezier, last, TickTime(5.0)), 7.0, kInterpolation_Bezier, 4},
    };
    for (const auto& test : cases) {
        EXPECT_EQ(test.result.GetValue(), test.value);
        EXPECT_EQ(test.result.GetTemporalInterpolationMode(), test.mode);
        EXPECT_EQ(test.result.GetTemporalModeFlags(), test.flags);
    }
}

TEST(KeyframeInterpolator, BezierSegmentWithTheEaseOfALineIsThatLine)
{
    std::vector<MF::Keyframe<double>> keyframes{MakeKeyframe(1.0, -3.0), MakeKeyframe(4.0, 12.0)};
    const auto param = ParamOf(keyframes);
    for (auto& keyframe : keyframes) {
        BE::InitializeLinearEase(param, keyframe);
        // Set after the ease, so that the points are computed as a curve from the eases of a line.
        keyframe.SetTemporalInterpolationMode(kInterpolation_Bezier);
    }
    // The line rises 15 in 3 s, hence -8 + 5t. Steps of 0.125 are exact in binary, so the loop
    // does reach 4.0.
    for (double t = 1.0; t <= 4.0; t += 0.125)
        EXPECT_NEAR(Between(keyframes[0], keyframes[1], TickTime(t)).GetValue(), -8.0 + 5.0 * t, 1e-11) << t;
}

TEST(KeyframeInterpolator, SwingsBelowZeroDoNotWrapAround)
{
    std::vector<MF::Keyframe<ORX::UInt32>> keyframes{MakeKeyframe(0.0, 500u, kInterpolation_Bezier, 4),
                                                     MakeKeyframe(1.0, 0u, kInterpolation_Bezier, 4),
                                                     MakeKeyframe(2.0, 1000u, kInterpolation_Bezier, 4)};
    const auto param = ParamOf(keyframes);
    for (auto& keyframe : keyframes) BE::InitializeAutoBezierEase(param, keyframe);
    EXPECT_EQ(Between(keyframes[0], keyframes[1], TickTime(0.5)).GetValue(), 187u);
    // The curve goes on to 1000 and so comes to 0 from below. Just before 1 s it is negative,
    // which must give 0 and not wrap to a number near 4294967295.
    EXPECT_EQ(Between(keyframes[0], keyframes[1], TickTime(0.95)).GetValue(), 0u);
}

TEST(KeyframeInterpolator, SpeedIsTheSlopeOfTheValue)
{
    auto from = MakeKeyframe(1.0, 10.0, kInterpolation_Bezier), to = MakeKeyframe(3.0, 20.0);
    from.GetTemporalEase(MF::kfDirection_Outgoing).SetSpeed(-8.0);
    from.GetTemporalEase(MF::kfDirection_Outgoing).SetInfluence(0.4);
    to.GetTemporalEase(MF::kfDirection_Incoming).SetSpeed(3.0);
    to.GetTemporalEase(MF::kfDirection_Incoming).SetInfluence(0.7);
    const auto speedAt = [&](double t, const MF::Keyframe<double>& before) {
        return KeyframeInterpolator<double>::GetSpeed(TickTime(t), from, to, before);
    };
    for (const double t : {1.3, 2.0, 2.9}) {
        // The slope is measured from the values 0.0001 s before and after t and must agree with
        // the computed speed.
        const double rise =
            Between(from, to, TickTime(t + 1e-4)).GetValue() - Between(from, to, TickTime(t - 1e-4)).GetValue();
        EXPECT_NEAR(speedAt(t, from), rise / 2e-4, 1e-4);
    }
    // At the keyframe itself the speed is that of its outgoing ease.
    EXPECT_DOUBLE_EQ(speedAt(1.0, from), -8.0);

    from.SetTemporalInterpolationMode(0);
    // Inside a linear segment the speed is (20 - 10) / (3 - 1) = 5. The last argument, the
    // keyframe before the segment, matters only at its start.
    EXPECT_EQ(speedAt(2.0, from), 5.0);
    EXPECT_EQ(speedAt(1.0, from), 2.5);                   // the first keyframe: half of it
    EXPECT_EQ(speedAt(1.0, MakeKeyframe(0.0, 7.0)), 4.0); // the mean of 3 and 5
    for (const ORX::UInt32 mode : {1, 2, 3, 4, 6}) {
        from.SetTemporalInterpolationMode(mode);
        // Zero is expected even for mode 6, whose values lie on a straight line in the table of
        // shapes.
        EXPECT_EQ(speedAt(2.0, from), 0.0) << mode;
    }
}

MF::PointKeyframe Between(const MF::PointKeyframe& inPrevious, const MF::PointKeyframe& inNext, double inSeconds)
{
    MF::PointKeyframe keyframes[] = {inPrevious, MakePoint(inSeconds, 0.0, 0.0), inNext};
    KeyframePointInterpolator::Interpolate(keyframes, 3);
    return keyframes[1];
}

TEST(KeyframePointInterpolator, CoversEqualLengthsOfACurveInEqualTimes)
{
    auto from = MakePoint(0.0, 0.0, 0.0), to = MakePoint(4.0, 100.0, 0.0);
    from.SetSpatialTangent(MF::kfDirection_Outgoing, {10.0, 80.0});
    to.SetSpatialTangent(MF::kfDirection_Incoming, {-40.0, -30.0});
    MF::PointKeyframeVelocityCache cache;
    MF::InitializeVelocityCache(from, to, cache);

    constexpr int kParts = 8, kSteps = 200;
    // Kept across the parts, so that each part starts measuring where the one before it ended.
    ORX::ParamPoint<double> last = from.GetValue();
    for (int part = 0; part < kParts; ++part) {
        double length = 0.0;
        for (int step = 1; step <= kSteps; ++step) {
            const auto next = Between(from, to, 4.0 * (part * kSteps + step) / (kParts * kSteps)).GetValue();
            length += std::hypot(next.x - last.x, next.y - last.y);
            last = next;
        }
        // Each part takes half a second and should cover an eighth of the path. Short chords are
        // summed instead of the curve, so a small difference is allowed.
        EXPECT_NEAR(length * kParts / cache.GetLength(), 1.0, 1e-3) << part;
    }
    EXPECT_EQ(Between(from, to, 1.0).GetTemporalInterpolationMode(), 0u);
    EXPECT_EQ(Between(from, to, 1.0).GetSpatialInterpolationMode(), 5u);
}

TEST(KeyframePointInterpolator, PathAlongOneAxisAgreesWithANumber)
{
    for (const ORX::UInt32 spatialMode : {0, 5}) {
        auto from = MakePoint(1.0, 10.0, 7.0, kInterpolation_Bezier),
             to = MakePoint(3.0, 50.0, 7.0, kInterpolation_Bezier);
        auto fromNumber = MakeKeyframe(1.0, 10.0, kInterpolation_Bezier),
             toNumber = MakeKeyframe(3.0, 50.0, kInterpolation_Bezier);
        for (MF::PointKeyframe* point : {&from, &to}) point->SetSpatialInterpolationMode(spatialMode);
        // Eases belong to the common base, so the point and the number get the same ones. With y
        // fixed, the length of the path is the change in x, and the two can be compared.
        for (MF::KeyframeBase* keyframe : std::initializer_list<MF::KeyframeBase*>{&from, &fromNumber}) {
            keyframe->GetTemporalEase(MF::kfDirection_Outgoing).SetInfluence(0.6);
            keyframe->GetTemporalEase(MF::kfDirection_Outgoing).SetSpeed(5.0);
        }
        for (const double t : {1.25, 2.0, 2.75}) {
            const MF::PointKeyframe result = Between(from, to, t);
            const double expected = Between(fromNumber, toNumber, TickTime(t)).GetValue();
            EXPECT_NEAR(result.GetValue().x, expected, 1e-3) << spatialMode << ' ' << t;
            EXPECT_DOUBLE_EQ(result.GetValue().y, 7.0);
            EXPECT_EQ(result.GetTemporalInterpolationMode(), kInterpolation_Bezier);
            EXPECT_EQ(result.GetSpatialInterpolationMode(), spatialMode);
        }
    }
}

// The path has no length here, so a position found by dividing by that length would not be a
// number.
TEST(KeyframePointInterpolator, StandsStillBetweenCoincidentPoints)
{
    for (const ORX::UInt32 spatialMode : {0, 5}) {
        auto from = MakePoint(0.0, 3.0, 4.0, kInterpolation_Bezier), to = MakePoint(1.0, 3.0, 4.0);
        from.SetSpatialInterpolationMode(spatialMode);
        to.SetSpatialInterpolationMode(spatialMode);
        EXPECT_EQ(Between(from, to, 0.3).GetValue(), from.GetValue());
    }
    // A cache without any measured length cannot be searched and is refused.
    EXPECT_THROW(KeyframePointInterpolator::GetBezierTValueForDistance(0.5, {}), kelcore::config::Error);
}

} // namespace
