/*
 * Checks the ramp's two formulas against each other and against values worked out by hand.
 */
#include <gtest/gtest.h>

#include "Component/Keyframe/SpeedRamp.h"

namespace {

TEST(SpeedRamp, SpeedIsTheDerivativeOfTheIntegral)
{
    for (const auto& [s1, s2] : {std::pair(1.0, 3.0), {3.0, 0.0}, {0.0, 0.0}, {2.0, -2.0}, {-1.0, 3.0}}) {
        for (const double k : {0.0, 0.5, 0.9999, 1.0 - 1e-16, 1.0}) {
            const bool turns = s1 * s2 < 0.0;
            // A ramp that keeps its sign covers the mean of both speeds; one that changes sign,
            // such as -1 to 3, ends at 0 and not at 1.
            EXPECT_NEAR(BE::SpeedRampIntegral(1.0, k, s1, s2), turns ? 0.0 : (s1 + s2) / 2.0, 1e-12)
                << k << ' ' << s1 << ' ' << s2;
            // The points avoid 0.5, where the speed jumps when k is 1.
            for (const double u : {0.1, 0.4, 0.6, 0.95}) {
                const double rise =
                    BE::SpeedRampIntegral(u + 1e-6, k, s1, s2) - BE::SpeedRampIntegral(u - 1e-6, k, s1, s2);
                EXPECT_NEAR(BE::SpeedRampSpeed(u, k, s1, s2), rise / 2e-6, 1e-3)
                    << u << ' ' << k << ' ' << s1 << ' ' << s2;
            }
        }
    }
}

TEST(SpeedRamp, KnownValues)
{
    EXPECT_DOUBLE_EQ(BE::SpeedRampIntegral(0.5, 0.5, 1.0, 3.0), 2.0 / 3.0);
    EXPECT_EQ(BE::SpeedRampSpeed(0.5, 0.0, 1.0, 3.0), 2.0);
    for (const double k : {0.0, 0.7, 1.0}) EXPECT_EQ(BE::SpeedRampSpeed(0.5, k, 0.0, 1.0), 0.5);
    EXPECT_EQ(BE::SpeedRampSpeed(0.49, 1.0, 1.0, 3.0), 1.0);
    EXPECT_EQ(BE::SpeedRampSpeed(0.51, 1.0, 1.0, 3.0), 3.0);
    // Very near its ends a turning ramp has exactly the end speeds.
    EXPECT_EQ(BE::SpeedRampSpeed(0.00005, 0.0, 2.0, -2.0), 2.0);
    EXPECT_EQ(BE::SpeedRampSpeed(0.99995, 0.0, 2.0, -2.0), -2.0);
}

} // namespace
