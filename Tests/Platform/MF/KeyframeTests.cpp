#include <gtest/gtest.h>

#include <string>

#include "MF/Bezier.h"
#include "MF/KeyframeContainers.h"
#include "MF/ParamValue.h"

namespace {

using kelmediatypes::kTime_Max;
using kelmediatypes::kTime_Min;
using kelmediatypes::kTime_Zero;
using kelmediatypes::TickTime;
using Point = ORX::ParamPoint<double>;

template <class K>
void ExpectDefaultCurve(const K& inKeyframe)
{
    EXPECT_EQ(inKeyframe.GetPosition(), kTime_Zero);
    EXPECT_EQ(inKeyframe.GetTemporalInterpolationMode(), 0u);
    EXPECT_EQ(inKeyframe.GetTemporalModeFlags(), 0u);
    EXPECT_EQ(inKeyframe.GetTemporalEase(MF::kfDirection_Incoming), MF::TemporalEaseData());
    EXPECT_EQ(inKeyframe.GetTemporalEase(MF::kfDirection_Outgoing), MF::TemporalEaseData());
    EXPECT_EQ(inKeyframe.GetValue(), typename K::ValueType());
}

TEST(Keyframes, StartEmpty)
{
    ExpectDefaultCurve(MF::Keyframe<double>());
    ExpectDefaultCurve(MF::Keyframe<kelcore::UTF16String>());
    const MF::PointKeyframe point;
    ExpectDefaultCurve(point);
    EXPECT_EQ(point.GetSpatialInterpolationMode(), 5u);
    EXPECT_EQ(point.GetSpatialModeFlags(), 4u);
    EXPECT_EQ(sizeof(MF::Keyframe<double>), 64u);
}

// Whatever has the type code of a point is taken for a PointKeyframe, and written to as one.
TEST(Keyframes, APointCannotBeMadeWithoutItsPath)
{
    EXPECT_FALSE(std::is_default_constructible_v<MF::Keyframe<Point>>);
    EXPECT_FALSE((std::is_constructible_v<MF::Keyframe<Point>, const MF::PointKeyframe&>));
}

TEST(Keyframes, PointsMeasureTheirPathAgainWhenItChanges)
{
    MF::PointKeyframe from, to;
    to.SetPosition(TickTime(1.0));
    to.SetValue({3.0, 4.0});
    EXPECT_DOUBLE_EQ(from.MeasurePath(to).GetLength(), 5.0);
    EXPECT_TRUE(from == MF::PointKeyframe());
    EXPECT_DOUBLE_EQ(MF::PointKeyframe(from).MeasurePath(to).GetLength(), 5.0);
    to.SetPosition(TickTime(2.0));
    EXPECT_DOUBLE_EQ(from.MeasurePath(to).GetAverageSpeed(), 2.5);
    to.SetValue({6.0, 8.0});
    EXPECT_DOUBLE_EQ(from.MeasurePath(to).GetLength(), 10.0);
    from.SetSpatialTangent(MF::kfDirection_Outgoing, {-5.0, 0.0});
    EXPECT_GT(from.MeasurePath(to).GetLength(), 10.1);

    MF::PointKeyframe target = to;
    EXPECT_TRUE(target == to);
    target.SetSpatialTangent(MF::kfDirection_Incoming, {1.0, 0.0});
    EXPECT_FALSE(target == to);
}

std::string sFailedCondition;

// What the hook hears while inAction breaks a contract; empty when it breaks none.
template <class Action>
std::string BrokenContract(Action inAction)
{
    sFailedCondition.clear();
    const auto previous = kelcore::utility::SetContractHook(
        [](const char* inCondition, const char*, int) { sFailedCondition = inCondition; });
    try {
        inAction();
    } catch (const kelcore::config::Error& error) {
        EXPECT_STREQ(
            error.what(),
            "$$$/kelcore/utility/Error/Contract/InputContractViolation=An input contract violation has occurred!");
    }
    kelcore::utility::SetContractHook(previous);
    return sFailedCondition;
}

TEST(Keyframes, RefuseWhatTheyCannotMean)
{
    MF::PointKeyframe keyframe;
    keyframe.SetPosition(TickTime(1.0));
    MF::TemporalEaseData& ease = keyframe.GetTemporalEase(MF::kfDirection_Outgoing);
    const std::string influence = "inInfluence >= 0.0 && inInfluence <= 1.0";
    const std::string direction = "inDirection == kfDirection_Incoming || inDirection == kfDirection_Outgoing";

    EXPECT_EQ(BrokenContract([&] { ease.SetInfluence(0.0); }), "");
    EXPECT_EQ(BrokenContract([&] { ease.SetInfluence(1.0); }), "");
    EXPECT_EQ(BrokenContract([&] { ease.SetInfluence(1.1); }), influence);
    EXPECT_EQ(BrokenContract([&] { ease.SetInfluence(-0.1); }), influence);
    EXPECT_EQ(ease.GetInfluence(), 1.0);
    EXPECT_EQ(BrokenContract([&] { keyframe.GetTemporalEase(2); }), direction);
    EXPECT_EQ(BrokenContract([&] { keyframe.SetSpatialTangent(2, {1.0, 1.0}); }), direction);

    EXPECT_EQ(keyframe.GetOutgoingInfluenceTime(TickTime(2.0)), TickTime(1.5));
    EXPECT_EQ(BrokenContract([&] { keyframe.GetOutgoingInfluenceTime(TickTime(1.0)); }),
              "inNextKeyframePosition > mPosition");
    EXPECT_EQ(BrokenContract([&] { keyframe.GetIncomingInfluenceTime(TickTime(1.0)); }),
              "inPreviousKeyframePosition < mPosition");
}

TEST(KeyframeCache, HoldsNoTimeUntilItIsFilled)
{
    struct {
        ORX::UInt32 count;
        std::vector<TickTime> positions;
    } cases[] = {
        {3, {kTime_Max, kTime_Zero, kTime_Min}},
        {5, {kTime_Max, kTime_Max, kTime_Zero, kTime_Min, kTime_Min}},
    };
    for (const auto& test : cases) {
        MF::KeyframeCache<MF::Keyframe<double>> cache;
        EXPECT_FALSE(cache.IsTimeInRange(kTime_Zero));
        cache.SetNumKeyframes(test.count);
        for (ORX::UInt32 i = 0; i < test.count; ++i)
            EXPECT_EQ(cache.GetKeyframes()[i].GetPosition(), test.positions[i]) << i;
        for (const TickTime time : {kTime_Min, kTime_Zero, kTime_Max}) EXPECT_FALSE(cache.IsTimeInRange(time));
        cache.GetKeyframes()[0].SetPosition(kTime_Min);
        cache.GetKeyframes()[test.count - 1].SetPosition(TickTime(2.0));
        EXPECT_TRUE(cache.IsTimeInRange(TickTime(2.0)));
        EXPECT_FALSE(cache.IsTimeInRange(TickTime(2.1)));
    }
}

template <class T>
std::u16string TextOf(const T& inValue)
{
    return MF::ParamValue<T>(inValue).Clone()->ToString();
}

TEST(ParamValues, HaveTexts)
{
    const std::u16string zeros(23, u'0');
    EXPECT_EQ(TextOf<std::int32_t>(-3), u"-3");
    EXPECT_EQ(TextOf<std::uint32_t>(4294967295u), u"4294967295");
    EXPECT_EQ(TextOf<std::int64_t>(INT64_MIN), u"-9223372036854775808");
    EXPECT_EQ(TextOf<std::uint64_t>(UINT64_MAX), u"18446744073709551615");
    EXPECT_EQ(TextOf(0.5f), u"0.500000000000");
    EXPECT_EQ(TextOf(0.5), u"0.5" + zeros);
    EXPECT_EQ(TextOf(std::u16string(u"Gr\u00F6\u00DFe")), u"Gr\u00F6\u00DFe");
    EXPECT_EQ(TextOf(true), u"true");
    EXPECT_EQ(TextOf(MF::BinaryData{1, 2}), u"BinaryData");
    EXPECT_EQ(TextOf(Point{1.5, -2.0}), u"1.5" + zeros + u":-2.0" + zeros);
}

} // namespace
