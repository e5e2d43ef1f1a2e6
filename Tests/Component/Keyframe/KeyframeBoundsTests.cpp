/*
 * Checks how bounds limit keyframe values for numbers, text and points: what new bounds let
 * through, what happens when the two are crossed, and how setting one is held back by the other.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "Component/KeyframeBounds.h"
#include "ORX/Types.h"

namespace {

using BE::KeyframeBounds;
using kelcore::UTF16String;

TEST(KeyframeBounds, NewOnesLetEveryValueThrough)
{
    EXPECT_EQ(KeyframeBounds<ORX::SInt64>().Clamp(INT64_MIN), INT64_MIN);
    EXPECT_EQ(KeyframeBounds<ORX::UInt32>().Clamp(UINT32_MAX), UINT32_MAX);
    // A lower bound taken from numeric_limits<float>::min() would fail here, as that is the
    // smallest positive number.
    EXPECT_EQ(KeyframeBounds<float>().Clamp(-3e38f), -3e38f);
    // NaN compares false with any bound, so it has to come out unchanged.
    EXPECT_TRUE(std::isnan(KeyframeBounds<double>().Clamp(NAN)));
    EXPECT_TRUE(KeyframeBounds<bool>().Clamp(true));
    EXPECT_FALSE(KeyframeBounds<bool>().Clamp(false));
    EXPECT_EQ(KeyframeBounds<UTF16String>().Clamp(u"text"), u"text");
}

TEST(KeyframeBounds, UpperBoundWinsWhenTheyAreCrossed)
{
    const KeyframeBounds<int> crossed{7, 3};
    // The result is that of raising to 7 first and cutting to 3 afterwards: 0 becomes 7 and then
    // 3.
    for (const int value : {0, 5, 9}) EXPECT_EQ(crossed.Clamp(value), 3);
}

TEST(KeyframeBounds, BoundStopsAtTheOtherOne)
{
    KeyframeBounds<int> bounds{0, 10};
    bounds.SetLower(20);
    EXPECT_EQ(bounds.lower, 10);
    // The lower bound is 10 by now, so -5 is stopped there and the upper bound stays at 10.
    bounds.SetUpper(-5);
    EXPECT_EQ(bounds.upper, 10);
}

TEST(KeyframeBounds, TextWithoutUpperBoundHasNone)
{
    KeyframeBounds<UTF16String> bounds;
    bounds.SetLower(u"b");
    EXPECT_EQ(bounds.lower, u"b");
    EXPECT_EQ(bounds.Clamp(u"z"), u"z");
    bounds.SetUpper(u"d");
    const struct {
        const char16_t *value, *clamped;
    } cases[] = {{u"c1", u"c1"}, {u"a", u"b"}, {u"e", u"d"}, {u"", u"b"}};
    for (const auto& test : cases) EXPECT_EQ(bounds.Clamp(test.value), test.clamped);
    bounds.SetUpper(u"");
    EXPECT_EQ(bounds.Clamp(u"z"), u"z");
}

TEST(KeyframeBounds, PointsAreClampedByCoordinate)
{
    using Point = ORX::ParamPoint<double>;
    EXPECT_EQ(BE::PointBounds().Clamp({-1e300, 1e300}), (Point{-1e300, 1e300}));
    EXPECT_EQ((BE::PointBounds{{0, 0}, {4, 4}}.Clamp({5, -5})), (Point{4, 0}));
    // Crossed point bounds end at the lower one, unlike those of numbers: both 0 and 9 give 7.
    EXPECT_EQ((BE::PointBounds{{7, 7}, {3, 3}}.Clamp({0, 9})), (Point{7, 7}));
}

} // namespace
