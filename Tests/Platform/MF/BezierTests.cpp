#include <gtest/gtest.h>

#include <cmath>

#include "MF/Bezier.h"

namespace {

using kelmediatypes::TickTime;
using MF::BezierCore;
using MF::BezierUtils;
using Point = ORX::ParamPoint<double>;

double TValue(double t, double c0, double c1)
{
    return BezierUtils::GetBezierTValue(TickTime(t), TickTime(0.0), TickTime(c0), TickTime(c1), TickTime(1.0));
}

TEST(Bezier, ValueAndInverseAgree)
{
    for (double s = 0.0; s <= 1.0; s += 1.0 / 128) {
        EXPECT_EQ(BezierCore::GetBezierValue(s, 7.0, 7.0, 7.0, 7.0), 7.0);
        EXPECT_NEAR(TValue(s, 1.0 / 3, 2.0 / 3), s, 1e-11); // thirds are rounded to ticks
        EXPECT_NEAR(BezierCore::GetBezierValue(TValue(s, 0.0, 1.0), 0.0, 0.0, 1.0, 1.0), s, 1e-14);
        for (const auto& [c0, c1] : {std::pair(0.0, 1.0), {1.0, 0.0}, {1.0, 1.0}, {0.0, 0.0}, {0.25, 0.0}})
            EXPECT_NEAR(BezierCore::GetBezierValue(TValue(s, c0, c1), 0.0, c0, c1, 1.0), s, 1e-13) << c0 << ' ' << c1;
    }
    EXPECT_EQ(TValue(0.0, 0.9, 0.1), 0.0);
    EXPECT_EQ(TValue(1.0, 0.9, 0.1), 1.0);
}

TEST(Bezier, DerivativeIsTheSlopeInUnitsPerSecond)
{
    const auto slopeAt = [](double t, double c0, double w0, double c1, double w1) {
        return BezierUtils::GetBezier1dDerivFromX(TickTime(t), TickTime(1.0), 10.0, TickTime(c0), w0, TickTime(c1), w1,
                                                  TickTime(3.0), 30.0);
    };
    const auto valueAt = [](double t) {
        const double s =
            BezierUtils::GetBezierTValue(TickTime(t), TickTime(1.0), TickTime(1.5), TickTime(1.7), TickTime(3.0));
        return BezierCore::GetBezierValue(s, 10.0, 25.0, -5.0, 30.0);
    };
    for (const double t : {1.2, 1.9, 2.6})
        EXPECT_NEAR(slopeAt(t, 1.5, 25.0, 1.7, -5.0), (valueAt(t + 1e-4) - valueAt(t - 1e-4)) / 2e-4, 1e-3);
    EXPECT_DOUBLE_EQ(slopeAt(1.0, 1.5, 25.0, 1.7, -5.0), 30.0);
    EXPECT_DOUBLE_EQ(slopeAt(0.0, 1.0, 10.0, 3.0, 30.0), 10.0);  // handles on their ends: a straight line
    EXPECT_NEAR(slopeAt(2.0, 3.0, 30.0, 1.0, 10.0), 10.0, 1e-6); // upright in the middle, like the line itself
}

TEST(Bezier, QuadraticRootLiesInTheUnitInterval)
{
    EXPECT_DOUBLE_EQ(BezierCore::GetSingleBezierQuadraticRoot(1.0, 1.0, -0.75), 0.5);
    EXPECT_DOUBLE_EQ(BezierCore::GetSingleBezierQuadraticRoot(0.0, 4.0, -1.0), 0.25);
    EXPECT_DOUBLE_EQ(BezierCore::GetSingleBezierQuadraticRoot(1e-18, 4.0, -1.0), 0.25);
    EXPECT_EQ(BezierCore::GetSingleBezierQuadraticRoot(0.0, 0.0, 0.0), 0.0);
    EXPECT_EQ(BezierCore::GetSingleBezierQuadraticRoot(1.0, 0.0, 0.0), 0.0);
    EXPECT_EQ(BezierCore::GetSingleBezierQuadraticRoot(0.0, 1.0, -3.0), 1.0);
}

MF::PointKeyframe PointAt(double inSeconds, Point inPoint)
{
    MF::PointKeyframe keyframe;
    keyframe.SetPosition(TickTime(inSeconds));
    keyframe.SetValue(inPoint);
    return keyframe;
}

TEST(MotionPath, KnowsItsLength)
{
    MF::PointKeyframe from = PointAt(1.0, {0.0, 0.0}), to = PointAt(3.0, {3.0, 4.0});
    MF::PointKeyframeVelocityCache cache;
    MF::InitializeVelocityCache(from, to, cache);
    EXPECT_DOUBLE_EQ(cache.GetLength(), 5.0);
    EXPECT_DOUBLE_EQ(cache.GetAverageSpeed(), 2.5);
    EXPECT_EQ(cache.FindDistanceIndex(0.0), 0u);
    EXPECT_EQ(cache.FindDistanceIndex(6.0), 30u);

    from.SetSpatialTangent(MF::kfDirection_Outgoing, {0.0, 5.0});
    to.SetSpatialTangent(MF::kfDirection_Incoming, {-2.0, 1.0});
    MF::InitializeVelocityCache(from, to, cache);
    const MF::MotionPath path(from, to);
    constexpr int kSteps = 320000;
    double length = 0.0;
    Point last = path.PointAt(0.0);
    for (int step = 1; step <= kSteps; ++step) {
        const Point next = path.PointAt(double(step) / kSteps);
        length += std::hypot(next.x - last.x, next.y - last.y);
        last = next;
        if (step % 80000 == 0) {
            EXPECT_NEAR(cache.GetCumulativeLength(step / 10000), length, 1e-9);
        }
    }
    const std::uint32_t index = cache.FindDistanceIndex(length / 2);
    EXPECT_LE(cache.GetCumulativeLength(index), length / 2);
    EXPECT_GE(cache.GetCumulativeLength(index + 1), length / 2);
}

TEST(MotionPath, EaseSaysHowMuchOfThePathIsCovered)
{
    MF::PointKeyframe from, to;
    for (MF::PointKeyframe* keyframe : {&from, &to}) keyframe->SetTemporalInterpolationMode(MF::kInterpolation_Bezier);
    const auto setEase = [&](double inOut, double inIn) {
        from.GetTemporalEase(MF::kfDirection_Outgoing).SetSpeed(inOut);
        to.GetTemporalEase(MF::kfDirection_Incoming).SetSpeed(inIn);
        from.GetTemporalEase(MF::kfDirection_Outgoing).SetInfluence(1.0 / 3);
        to.GetTemporalEase(MF::kfDirection_Incoming).SetInfluence(1.0 / 3);
    };
    const auto factorAt = [&](double u) { return BezierUtils::Get2dTemporalEaseFactor(from, to, u, 50.0); };
    const auto slopeAt = [&](double u) { return BezierUtils::Get2dTemporalEaseDeriv(from, to, u, 50.0); };

    setEase(50.0, 50.0);
    for (double u = 0.0; u <= 1.0; u += 0.125) EXPECT_NEAR(factorAt(u), u, 1e-15);
    setEase(0.0, 80.0);
    EXPECT_EQ(factorAt(0.0), 0.0);
    EXPECT_EQ(factorAt(1.0), 1.0);
    EXPECT_LT(factorAt(0.2), 0.1);
    for (const double u : {0.1, 0.5, 0.8})
        EXPECT_NEAR(slopeAt(u), (factorAt(u + 1e-6) - factorAt(u - 1e-6)) / 2e-6, 1e-6);
    setEase(0.0, -200.0); // runs past the end and comes back
    EXPECT_EQ(factorAt(0.95), 1.0);
    EXPECT_EQ(slopeAt(0.95), 0.0);
}

} // namespace
