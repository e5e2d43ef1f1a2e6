/*
 * Checks the keyframe that KeyframeInterpolator fills in between two others for values that don't
 * ease: packed colours blend channel by channel along a straight line, while 64-bit integers,
 * booleans and strings keep the earlier value.
 */
#include <gtest/gtest.h>

#include "Component/ScalarInterpolation.h"
#include "Component/TestKeyframes.h"

namespace {

using BE::KeyframeInterpolator;
using kelcore::UTF16String;
using kelmediatypes::TickTime;

template <class T>
MF::Keyframe<T> Between(const MF::Keyframe<T>& inPrevious, const MF::Keyframe<T>& inNext, double inSeconds)
{
    // The middle keyframe brings its time along; its default value is there to be overwritten.
    MF::Keyframe<T> keyframes[] = {inPrevious, MakeKeyframe(inSeconds, T()), inNext};
    KeyframeInterpolator<T>::Interpolate(keyframes, 3);
    return keyframes[1];
}

TEST(ScalarInterpolation, ChannelsOfAColorGoStraight)
{
    constexpr ORX::UInt64 kFrom = 0xFFFF'0000'0100'0007, kTo = 0x0000'0100'FFFF'0007;
    // Halfway, the top channel is 0xFFFF / 2, cut to 0x7FFF, and the third is (0x0100 + 0xFFFF) /
    // 2, cut to 0x807F. Modes 3 and 5 blend like 0 and come back as 0, while 4 holds.
    const struct {
        ORX::UInt32 mode;
        double seconds;
        ORX::UInt64 color;
        ORX::UInt32 resultMode;
    } cases[] = {
        {0, 1.5, 0x7FFF'0080'807F'0007, 0},
        {3, 1.25, 0xBFFF'0040'40BF'0007, 0},
        {5, 1.5, 0x7FFF'0080'807F'0007, 0},
        {0, 1.0, kFrom, 0},
        {0, 2.0, kTo, 0},
        {4, 1.5, kFrom, 4},
    };
    for (const auto& test : cases) {
        const auto from = MakeKeyframe(1.0, kFrom, test.mode, 2), to = MakeKeyframe(2.0, kTo);
        const auto result = Between(from, to, test.seconds);
        EXPECT_EQ(result.GetValue(), test.color) << std::hex << test.mode << ' ' << result.GetValue();
        EXPECT_EQ(result.GetTemporalInterpolationMode(), test.resultMode);
        EXPECT_EQ(result.GetTemporalModeFlags(), 2u);
        EXPECT_EQ(KeyframeInterpolator<ORX::UInt64>::GetSpeed(TickTime(1.5), from, to, from), 0.0);
    }
}

TEST(ScalarInterpolation, ColorStaysBeyondTheLastKeyframe)
{
    auto from = MakeKeyframe<ORX::UInt64>(1.0, 5), to = MakeKeyframe<ORX::UInt64>(2.0, 9);
    // With one end at the limit of time there is nothing to blend with, and the earlier value
    // stands.
    to.SetPosition(kelmediatypes::kTime_Max);
    EXPECT_EQ(Between(from, to, 1e6).GetValue(), 5u);
    from.SetPosition(kelmediatypes::kTime_Min);
    EXPECT_EQ(Between(from, MakeKeyframe<ORX::UInt64>(2.0, 9), 1.9).GetValue(), 5u);
}

template <class T>
void ExpectHeld(const T& inFrom, const T& inTo)
{
    const auto from = MakeKeyframe(1.0, inFrom, MF::kInterpolation_Bezier, 4), to = MakeKeyframe(2.0, inTo);
    // Compared as a whole: the mode turns into Hold, and the flags of 4 are dropped.
    EXPECT_EQ(Between(from, to, 1.99), MakeKeyframe(1.99, inFrom, MF::kInterpolation_Hold));
    EXPECT_EQ(KeyframeInterpolator<T>::GetSpeed(TickTime(1.5), from, to, from), 0.0);
}

TEST(ScalarInterpolation, OtherTypesJumpWhateverTheModeIs)
{
    ExpectHeld<ORX::SInt64>(0, 1000);
    ExpectHeld(true, false);
    ExpectHeld<UTF16String>(u"one", u"two");
}

} // namespace
