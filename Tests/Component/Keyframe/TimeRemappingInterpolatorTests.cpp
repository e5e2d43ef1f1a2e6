/*
 * Checks how keyframes that map time to media time are interpolated, and what speed results. A
 * Curve puts a probe keyframe between two neighbours, lets the interpolator fill it in, and hands
 * the complete list along, because a ramp also depends on the segments beside its own. Many
 * expected media times carry a small extra of 0.0001.
 */
#include <gtest/gtest.h>

#include "Component/Keyframe/TimeRemappingInterpolator.h"
#include "Component/TestKeyframes.h"

namespace {

using BE::TimeRemappingInterpolator;
using Keyframe = MF::Keyframe<double>;
using kelmediatypes::TickTime;
using MF::kInterpolation_SpeedRamp;

Keyframe MakeRamp(double inSeconds, double inValue, double inShape)
{
    // A ramp keeps its shape in the speed of its outgoing ease.
    Keyframe keyframe = MakeKeyframe(inSeconds, inValue, kInterpolation_SpeedRamp, 2);
    keyframe.GetTemporalEase(MF::kfDirection_Outgoing).SetSpeed(inShape);
    return keyframe;
}

// A curve whose second segment, from 1 s to 3 s, is the one to look at.
struct Curve {
    std::vector<Keyframe> keyframes;

    // Seen through a window of five when the media before is of interest.
    Keyframe At(double inSeconds, ORX::UInt32 inCount = 3) const
    {
        // Needs four keyframes. The probe sits at index 2, so a window of three begins at index 1
        // and leaves out the first and the last keyframe.
        Keyframe window[5] = {keyframes[0], keyframes[1], MakeKeyframe(inSeconds, 0.0), keyframes[2], keyframes[3]};
        Keyframe* const first = inCount == 5 ? window : window + 1;
        TimeRemappingInterpolator::Interpolate(first, inCount, {keyframes.begin(), keyframes.end()});
        return window[2];
    }
    double SpeedAt(double inSeconds) const
    {
        return TimeRemappingInterpolator::GetSpeed(TickTime(inSeconds), {keyframes.begin(), keyframes.end()});
    }
};

TEST(TimeRemappingInterpolator, MediaTimesLieATraceLate)
{
    for (const ORX::UInt32 mode : {0, 3, 6, 8}) {
        const Curve curve{
            {MakeKeyframe(0.0, 0.0), MakeKeyframe(1.0, 2.0, mode, 2), MakeKeyframe(3.0, 8.0), MakeKeyframe(4.0, 9.0)}};
        // Halfway from 2 to 8 is 5, plus the trace. Mode and flags come from the keyframe that
        // starts the segment.
        EXPECT_EQ(curve.At(2.0), MakeKeyframe(2.0, 5.0 + 0.0001, mode, 2));
        EXPECT_EQ(curve.At(1.0).GetValue(), 2.0);
        EXPECT_EQ(curve.At(3.0), MakeKeyframe(3.0, 8.0));
        EXPECT_EQ(curve.SpeedAt(2.0), 3.0);
    }
    // The Bezier mode of the keyframe that ends the segment is enough to make it a curve, and
    // halfway the curve carries no trace.
    const Curve bezier{
        {MakeKeyframe(0.0, 0.0), MakeKeyframe(1.0, 1.0), MakeKeyframe(3.0, 5.0, 5), MakeKeyframe(4.0, 6.0)}};
    EXPECT_NEAR(bezier.At(2.0).GetValue(), 3.0, 1e-12);
    EXPECT_EQ(bezier.At(2.0).GetTemporalInterpolationMode(), MF::kInterpolation_Bezier);
    EXPECT_EQ(bezier.At(1.0).GetValue(), 1.0 + 0.0001); // after a segment at normal speed
    const Curve reversed{
        {MakeKeyframe(0.0, 4.0), MakeKeyframe(1.0, 1.0, 6), MakeKeyframe(3.0, 5.0), MakeKeyframe(4.0, 6.0)}};
    // Before 1 s the media ran backwards, from 4 to 1, which makes a difference with the window of
    // five but not with three.
    EXPECT_EQ(reversed.At(1.0, 5).GetValue(), 1.0 + 0.00001);
    EXPECT_EQ(reversed.At(1.0, 3).GetValue(), 1.0);
    const Curve unknown{
        {MakeKeyframe(0.0, 0.0), MakeKeyframe(1.0, 1.0, 9), MakeKeyframe(3.0, 5.0), MakeKeyframe(4.0, 6.0)}};
    EXPECT_THROW(unknown.At(2.0), kelcore::config::Error);
}

TEST(TimeRemappingInterpolator, RampJoinsTheSpeedsOnBothSides)
{
    const auto ramp = [](double inShape, double inSpeedBefore, double inTo, double inSpeedAfter) {
        return Curve{{MakeKeyframe(0.0, 10.0 - inSpeedBefore), MakeRamp(1.0, 10.0, inShape), MakeKeyframe(3.0, inTo),
                      MakeKeyframe(4.0, inTo + inSpeedAfter)}};
    };
    const Curve even = ramp(0.0, 1.0, 14.0, 3.0);
    EXPECT_EQ(even.SpeedAt(1.0), 1.0);
    EXPECT_EQ(even.SpeedAt(2.0), 2.0);
    // The speed rises from 1 to 2 over this first second, so 1.5 is covered.
    EXPECT_DOUBLE_EQ(even.At(2.0).GetValue(), 11.5);
    EXPECT_EQ(even.At(2.0).GetTemporalInterpolationMode(), kInterpolation_SpeedRamp);

    // Shape 45 acts as k = 0.5, whose integral at the middle is 2 / 3; -10 acts as 0 and 120 as 1.
    // Out of a freeze, a ramp from 0 to 2 would cover 2 of the 4 units, so it climbs to 4 instead
    // and is at 10 + 1 halfway.
    const struct {
        double shape, before, to, after, value;
    } cases[] = {
        {45.0, 1.0, 14.0, 3.0, 10.0 + 2.0 * 2.0 / 3.0},
        {-10.0, 1.0, 14.0, 3.0, 11.5},
        {120.0, 1.0, 14.0, 3.0, 11.0},
        {0.0, 1.0, 11.0, 3.0, 11.0},                     // no further than the next keyframe
        {30.0, 1.0, 12.0, 1.0, 11.0001},                 // normal speed all along
        {0.0, 2.0, 10.0, -2.0, 10.0 + 2.0 * 0.5 * 0.95}, // turns around beyond both values
        {0.0, 0.0, 14.0, 2.0, 11.0},                     // out of a freeze
        {0.0, 0.0, 14.0, 0.0, 12.0},
        {45.0, 0.0, 14.0, 0.0, 12.0}, // between two freezes
    };
    for (const auto& test : cases)
        EXPECT_DOUBLE_EQ(ramp(test.shape, test.before, test.to, test.after).At(2.0).GetValue(), test.value)
            << test.shape << ' ' << test.before << ' ' << test.to << ' ' << test.after;
}

TEST(TimeRemappingInterpolator, MediaStandsStillOutsideTheKeyframesAndInFreezes)
{
    const Curve curve{
        {MakeRamp(1.0, 0.0, 0.0), MakeKeyframe(2.0, 1.0, MF::kInterpolation_Hold), MakeKeyframe(3.0, 4.0)}};
    // The ramp covers 1 unit in its one second between two standstills, and its speed in the
    // middle is 2.
    const struct {
        double seconds, speed;
    } cases[] = {{0.5, 0.0}, {1.0, 1.0}, {1.5, 2.0}, {2.5, 0.0}, {3.0, 0.0}};
    for (const auto& test : cases) EXPECT_EQ(curve.SpeedAt(test.seconds), test.speed) << test.seconds;
}

} // namespace
