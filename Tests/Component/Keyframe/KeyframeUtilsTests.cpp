/*
 * Pins down how a new or edited keyframe gets its mode, ease and tangents from the keyframes
 * around it, and how colours pack into 64 bits. Most tests wrap the neighbours in a ParamOf
 * parameter, let a BE function alter a separate keyframe, and compare that with numbers worked out
 * by hand. The altered keyframe is not added to the parameter; its time decides which neighbours
 * it gets.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "BE/Component/ColorParameter.h"
#include "BE/Component/KeyframeUtils.h"
#include "BE/Component/PointKeyframeUtils.h"
#include "Component/KeyframeEase.h"
#include "Component/TestKeyframes.h"

namespace {

using BE::Interpolation;
using MF::kfDirection_Incoming;
using MF::kfDirection_Outgoing;
using Point = ORX::ParamPoint<double>;

// One influence serves both directions, as the functions tested here give both sides the same; the
// speeds may differ, as they do after InitializeLinearEase.
void ExpectEase(const MF::KeyframeBase& inKeyframe, double inIncomingSpeed, double inOutgoingSpeed, double inInfluence)
{
    EXPECT_DOUBLE_EQ(inKeyframe.GetTemporalEase(kfDirection_Incoming).GetSpeed(), inIncomingSpeed);
    EXPECT_DOUBLE_EQ(inKeyframe.GetTemporalEase(kfDirection_Outgoing).GetSpeed(), inOutgoingSpeed);
    EXPECT_DOUBLE_EQ(inKeyframe.GetTemporalEase(kfDirection_Incoming).GetInfluence(), inInfluence);
    EXPECT_DOUBLE_EQ(inKeyframe.GetTemporalEase(kfDirection_Outgoing).GetInfluence(), inInfluence);
}

TEST(KeyframeUtils, NewKeyframesFollowTheirNeighbours)
{
    // Each pair is a mode and a kind. Two neighbours of mode 5 with kinds 2 and 12 give kind 4,
    // while kinds 0 and 2 give 2. The order counts: 1 before 7 gives 6, but 7 before 1 gives 0.
    const struct {
        Interpolation previous, next, expected;
    } cases[] = {
        {{0, 0}, {5, 4}, {5, 4}}, {{5, 2}, {5, 12}, {5, 4}}, {{5, 0}, {5, 2}, {5, 2}}, {{5, 0}, {4, 0}, {5, 0}},
        {{4, 0}, {2, 0}, {4, 0}}, {{4, 0}, {0, 0}, {0, 0}},  {{8, 0}, {4, 0}, {6, 0}}, {{1, 0}, {7, 0}, {6, 0}},
        {{7, 0}, {1, 0}, {0, 0}}, {{1, 0}, {3, 0}, {0, 0}},
    };
    for (const auto& test : cases)
        EXPECT_EQ(BE::ChooseInterpolationFromNeighbours(test.previous, test.next), test.expected)
            << test.previous.mode << ' ' << test.next.mode;

    const auto bezier = MakeKeyframe(1.0, 10.0, 5, 0x24), hold = MakeKeyframe(3.0, 50.0, 4, 0x10);
    // The keyframe starts with a mode, flags and an influence of its own, so the result shows
    // which of them were replaced.
    const auto added = [](const std::vector<MF::Keyframe<double>>& inKeyframes, double inSeconds) {
        auto keyframe = MakeKeyframe(inSeconds, 20.0, 3, 0x101);
        keyframe.GetTemporalEase(kfDirection_Incoming).SetInfluence(1.0);
        BE::KeyframeUtils::InitializeKeyframeTemporalInterpolationMode(ParamOf(inKeyframes), keyframe);
        return keyframe;
    };
    // Of the keyframe's own 0x101 the 0x100 stays, and the last digit becomes the 4 of the
    // neighbour's 0x24, whose 0x20 is left behind.
    EXPECT_EQ(added({bezier, hold}, 2.0).GetTemporalModeFlags(), 0x104u); // the kind alone
    ExpectEase(added({bezier, hold}, 2.0), 20.0, 20.0, 1.0 / 3.0);
    EXPECT_EQ(added({bezier, hold}, 4.0).GetTemporalInterpolationMode(), 4u);
    EXPECT_EQ(added({bezier, hold}, 4.0).GetTemporalModeFlags(), 0x10u); // the whole word
    ExpectEase(added({bezier, hold}, 4.0), 0.0, 0.0, 0.0);
    EXPECT_EQ(added({}, 2.0).GetTemporalInterpolationMode(), 0u);
    EXPECT_THROW(BE::KeyframeUtils::InitializeKeyframeTemporalEaseData({}, *std::make_unique<MF::Keyframe<double>>()),
                 ORX::NullInterfaceException);
}

TEST(KeyframeUtils, EaseComesFromTheSlopes)
{
    const auto param = ParamOf<MF::Keyframe<double>>({MakeKeyframe(0.0, 0.0), MakeKeyframe(2.0, 40.0)});
    auto keyframe = MakeKeyframe(1.0, 10.0);
    // Both sides get the slope from neighbour to neighbour, 40 / 2 = 20, whatever the keyframe's
    // own value.
    BE::KeyframeUtils::InitializeKeyframeTemporalEaseData(param, keyframe);
    ExpectEase(keyframe, 20.0, 20.0, 1.0 / 3.0);
    // Here each side has its own slope: (10 - 0) / 1 before and (40 - 10) / 1 after.
    BE::InitializeLinearEase(param, keyframe);
    ExpectEase(keyframe, 10.0, 30.0, 1.0 / 6.0);
    BE::KeyframeUtils::ResetKeyframeTemporalEaseData(keyframe);
    ExpectEase(keyframe, 0.0, 0.0, 0.0);

    // With a single neighbour the slope to it is 10, and the ease gets half of that.
    BE::KeyframeUtils::InitializeKeyframeTemporalEaseData(ParamOf<MF::Keyframe<double>>({MakeKeyframe(0.0, 0.0)}),
                                                          keyframe);
    ExpectEase(keyframe, 5.0, 5.0, 1.0 / 3.0);
}

TEST(KeyframeUtils, PathSpeedChangesEvenlyAcrossAKeyframe)
{
    const auto param =
        ParamOf<MF::PointKeyframe>({MakePoint(0.0, 0.0, 0.0), MakePoint(1.0, 10.0, 0.0), MakePoint(5.0, 130.0, 0.0)});
    // The first speed is 10 + (30 - 10) * 1 / 5 = 14. Past the end the last change of speed is
    // carried on: 50 + (50 - 30) = 70. Before the start 0 - (10 - 0) would be negative, so the
    // speed stops at 0.
    const struct {
        MF::PointKeyframe keyframe;
        double speed;
    } cases[] = {
        {MakePoint(1.0, 10.0, 0.0), 14.0},  // from 10 to 30, a fifth of the way
        {MakePoint(7.0, 190.0, 0.0), 30.0}, // 30 goes on as 30
        {MakePoint(-1.0, 0.0, 0.0), 0.0},   // would be -10
        {MakePoint(9.0, 330.0, 0.0), 70.0}, // 50 after 30
    };
    for (auto test : cases) {
        BE::InitializeAutoBezierEase(param, test.keyframe);
        ExpectEase(test.keyframe, test.speed, test.speed, 1.0 / 3.0);
    }
}

TEST(PointKeyframeUtils, TangentsFollowTheChord)
{
    const std::vector<MF::PointKeyframe> path{MakePoint(0.0, 0.0, 0.0), MakePoint(2.0, 6.0, -12.0)};
    // Between the two points the chord is (6, -12), and a tangent is a sixth of it; the keyframe's
    // own (9, 9) has no say. After the last point the chord is (0, -18), and with no next keyframe
    // the outgoing side stays zero.
    const struct {
        MF::PointKeyframe keyframe;
        Point incoming, outgoing;
    } cases[] = {
        {MakePoint(1.0, 9.0, 9.0), {-1.0, 2.0}, {1.0, -2.0}},
        {MakePoint(1.0, 0.0, 0.0), {0.0, 0.0}, {1.0, -2.0}},  // on the previous point
        {MakePoint(3.0, 6.0, -30.0), {0.0, 3.0}, {0.0, 0.0}}, // straight down
    };
    for (auto test : cases) {
        test.keyframe.SetSpatialInterpolationMode(0);
        BE::PointKeyframeUtils::InitializeKeyframeSpatialInterpolationMode(ParamOf(path), test.keyframe);
        EXPECT_EQ(test.keyframe.GetSpatialInterpolationMode(), 5u);
        EXPECT_EQ(test.keyframe.GetSpatialModeFlags(), 4u);
        EXPECT_EQ(test.keyframe.GetSpatialTangent(kfDirection_Incoming), test.incoming);
        EXPECT_EQ(test.keyframe.GetSpatialTangent(kfDirection_Outgoing), test.outgoing);
    }
}

TEST(PointKeyframeUtils, ContinuityTurnsTheOtherTangent)
{
    auto keyframe = MakePoint(0.0, 0.0, 0.0);
    keyframe.SetSpatialTangent(kfDirection_Outgoing, {3.0, 4.0});
    keyframe.SetSpatialTangent(kfDirection_Incoming, {10.0, 0.0});
    // The incoming tangent keeps its length of 10 and turns opposite to (3, 4), whose length is 5:
    // -10 / 5 * (3, 4) = (-6, -8).
    BE::PointKeyframeUtils::ForceContinuousBezierTangent(kfDirection_Outgoing, keyframe);
    EXPECT_EQ(keyframe.GetSpatialTangent(kfDirection_Incoming), (Point{-6.0, -8.0}));
    EXPECT_EQ(keyframe.GetSpatialTangent(kfDirection_Outgoing), (Point{3.0, 4.0}));
    EXPECT_THROW(BE::PointKeyframeUtils::ForceContinuousBezierTangent(2, keyframe), kelcore::config::Error);
}

TEST(ColorParameter, PacksFourChannels)
{
    float a, b, c, d;
    // Each channel takes 16 bits, the first one on top, in steps of 1 / 256.
    BE::ConvertColorParameterToValue(0x010002000300FFFF, a, b, c, d);
    EXPECT_EQ(a, 1.0f);
    EXPECT_EQ(b, 2.0f);
    EXPECT_EQ(c, 3.0f);
    EXPECT_EQ(d, 255.99609375f);
    // Fractions are cut off: 255.999 * 256 is about 65535.7 and gives 0xFFFF. 256 would be
    // 0x10000, of which the low 16 bits are 0. -1 becomes 0xFF00, and infinity becomes 0.
    const struct {
        float first, fourth;
        ORX::UInt64 color;
    } cases[] = {
        {1.0f, 0.5f, 0x0100000000000080},
        {255.999f, 256.0f, 0xFFFF000000000000},
        {-1.0f, INFINITY, 0xFF00000000000000},
    };
    for (const auto& test : cases) {
        ORX::UInt64 color = 1;
        BE::ConvertValueToColorParameter(test.first, 0.0f, 0.0f, test.fourth, color);
        EXPECT_EQ(color, test.color);
    }
}

} // namespace
