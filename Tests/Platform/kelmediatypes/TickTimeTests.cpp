#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <random>

#include "kelmediatypes/TickTime.h"
#include "kelmediatypes/VideoFormat.h"

namespace {

using namespace kelmediatypes;
using Limits = std::numeric_limits<std::int64_t>;

struct NamedRate {
    FrameRate rate;
    double framesPerSecond;
};
constexpr NamedRate kRates[] = {{kFrameRate_Video10, 10},
                                {kFrameRate_Video12, 12},
                                {kFrameRate_Video12_5, 12.5},
                                {kFrameRate_Video15, 15},
                                {kFrameRate_23976, 24000 / 1001.0},
                                {kFrameRate_Film24, 24},
                                {kFrameRate_VideoPAL, 25},
                                {kFrameRate_VideoNTSC, 30000 / 1001.0},
                                {kFrameRate_Video30, 30},
                                {kFrameRate_VideoPAL_HD, 50},
                                {kFrameRate_VideoNTSC_HD, 60000 / 1001.0},
                                {kFrameRate_Video60, 60},
                                {kFrameRate_Video100, 100},
                                {kFrameRate_Video1000, 1000},
                                {kFrameRate_Audio8000, 8000},
                                {kFrameRate_Audio11025, 11025},
                                {kFrameRate_Audio22050, 22050},
                                {kFrameRate_Audio32000, 32000},
                                {kFrameRate_Audio44100, 44100},
                                {kFrameRate_Audio48000, 48000},
                                {kFrameRate_Audio88200, 88200},
                                {kFrameRate_Audio96000, 96000},
                                {kFrameRate_Audio192000, 192000}};

TEST(FrameRate, SurvivesStorageAndItsFloatingValue)
{
    for (const auto& [rate, framesPerSecond] : kRates) {
        EXPECT_DOUBLE_EQ(rate.GetValue(), framesPerSecond);
        EXPECT_EQ(FrameRate::Create(rate.GetTicksPerFrame()), rate) << framesPerSecond;
        EXPECT_EQ(FrameRate(rate.GetValue()), rate) << framesPerSecond;
        EXPECT_EQ(FrameRate(framesPerSecond), rate) << framesPerSecond;
        EXPECT_LT(kFrameRate_Zero, rate);
    }
    EXPECT_EQ(FrameRate(30 / 1.001), kFrameRate_VideoNTSC);
    EXPECT_EQ(FrameRate(kFrameRate_VideoNTSC.GetValue() * 2), kFrameRate_VideoNTSC_HD);
    EXPECT_EQ(int(FrameRate(44056).GetValue()), 44056);
    EXPECT_LT(kFrameRate_Film24, kFrameRate_VideoPAL);
    for (const double none : {0.0, -25.0, std::nan(""), 1e-300}) EXPECT_EQ(FrameRate(none), kFrameRate_Zero) << none;
    EXPECT_EQ(kFrameRate_Zero.GetValue(), 0.0);
}

TEST(TickTime, TakesSecondsToTheNearestTick)
{
    const struct {
        double seconds;
        std::int64_t ticks;
    } kCases[] = {{0.3, 76204800000},
                  {1.5, 381024000000},
                  {0.0001, 25401600},
                  {0.001, 254016000},
                  {1 / 96000.0, 2646000},
                  {-1000.0, -254016000000000},
                  {43200.0, 10973491200000000},
                  {86400.0, 21946982400000000},
                  {0.0, 0},
                  {std::nan(""), 0},
                  {1e30, kTime_Max.GetTicks()},
                  {-HUGE_VAL, kTime_Min.GetTicks()},
                  {1e-300, 0}};
    for (const auto& [seconds, ticks] : kCases) EXPECT_EQ(TickTime(seconds).GetTicks(), ticks) << seconds;
    EXPECT_EQ(TickTime(kTime_Max.ToSeconds()), kTime_Max);
    EXPECT_EQ(TickTime(0.05) / TickTime(0.01), 5.0);
    EXPECT_EQ(TickTime(-1000.0) + TickTime(0.3) * 10000, TickTime(2000.0));
}

TEST(TickTime, AlignsTowardZero)
{
    for (const FrameRate rate : {kFrameRate_VideoNTSC, kFrameRate_Audio48000}) {
        const std::int64_t frame = rate.GetTicksPerFrame();
        const struct {
            std::int64_t ticks, frames;
        } kCases[] = {{7 * frame - 1, 6},   {7 * frame, 7},   {7 * frame + 1, 7},  {1 - frame, 0},
                      {-7 * frame - 1, -7}, {-7 * frame, -7}, {-7 * frame + 1, -6}};
        for (const auto& [ticks, frames] : kCases) {
            TickTime time = TickTime::TicksToTime(ticks);
            EXPECT_EQ(time.ToFrame64(rate), frames) << ticks;
            EXPECT_EQ(time.AlignToFrame(rate), TickTime(frames, rate)) << ticks;
            EXPECT_EQ(time.AddFrames(-1, rate), TickTime(frames - 1, rate)) << ticks;
        }
    }
    for (const auto& named : kRates) EXPECT_EQ(TickTime(kTime_Max).AlignToFrame(named.rate), kTime_Max);
    TickTime time(1.5);
    EXPECT_EQ(time.AlignToFrame(kFrameRate_Zero), TickTime(1.5));
    EXPECT_EQ(time.ToFrame64(kFrameRate_Zero), 0);
}

TEST(TickTime, CountsTheFramesOfSeconds)
{
    const struct {
        double seconds;
        FrameRate rate;
        std::int64_t frames, ticks;
    } kCases[] = {{3600.0, kFrameRate_VideoNTSC, 107892, 914456685542400},
                  {10.01, kFrameRate_VideoNTSC, 300, 2542700160000},
                  {0.01, kFrameRate_Audio48000, 480, 2540160000},
                  {0.01, kFrameRate_Audio44100, 441, 2540160000},
                  {1.0 - 1 / 30.0, kFrameRate_Video30, 29, 245548800000}};
    for (const auto& [seconds, rate, frames, ticks] : kCases) {
        EXPECT_EQ(TickTime(seconds).ToFrame64(rate), frames) << seconds;
        EXPECT_EQ(TickTime(seconds).AlignToFrame(rate).GetTicks(), ticks) << seconds;
    }
}

TEST(TickTime, StopsAtItsLimits)
{
    EXPECT_EQ(-kTime_Max, kTime_Min);
    EXPECT_LT(kTime_Invalid, kTime_Min);
    EXPECT_EQ(TickTime(4294967295, kFrameRate_VideoNTSC), kTime_Max);
    EXPECT_EQ(TickTime(-4294967295, kFrameRate_VideoNTSC), kTime_Min);
    EXPECT_EQ(TickTime::TicksToTime(Limits::max()), kTime_Max);
    EXPECT_EQ(TickTime::TicksToTime(kTime_Min.GetTicks() - 1), kTime_Invalid);
    EXPECT_EQ(TickTime::TicksToTime(kTime_Invalid.GetTicks()), kTime_Invalid);
    EXPECT_EQ(kTime_Max * 4 + kTime_Max, kTime_Max);
    EXPECT_EQ(kTime_Min * 4 - kTime_Max, kTime_Min);
    EXPECT_EQ(kTime_Max * -5, kTime_Min);
    EXPECT_EQ(TickTime(-1.0) / 0, kTime_Min);
    EXPECT_EQ(TickTime(-1.0) / 0.0, kTime_Min);
    EXPECT_EQ(kTime_Zero / 0, kTime_Zero);
}

TEST(TickTime, ScalesExactly)
{
    const auto ticks = [](std::int64_t inTicks) { return TickTime::TicksToTime(inTicks); };
    const std::int64_t large = (std::int64_t(1) << 60) + 1; // needs more digits than a double has
    EXPECT_EQ(ticks(large) * 1.0, ticks(large));
    EXPECT_EQ(ticks(large) * -0.5, ticks(-(std::int64_t(1) << 59) - 1));
    EXPECT_EQ(ticks(large) / 2.0, ticks((std::int64_t(1) << 59) + 1));
    EXPECT_EQ(ticks(3) * 0x1p53, ticks(std::int64_t(3) << 53));
    EXPECT_EQ(ticks(3) / 0x1p-53, ticks(std::int64_t(3) << 53));
    EXPECT_EQ(ticks(7) * 4 / 5, ticks(5));
    EXPECT_EQ(ticks(-7) / 2, ticks(-3));
    EXPECT_EQ(ticks(7) / std::uint64_t(2), ticks(3));
}

TEST(TickTime, SurvivesTheTripThroughASpeed)
{
    std::mt19937_64 random(1);
    const std::int64_t day = 86400 * kTicksPerSecond;
    for (int i = 0; i < 200000; ++i) {
        const TickTime time = TickTime::TicksToTime(std::int64_t(random() % day));
        const double slow = std::uniform_real_distribution(0.01, 1.0)(random);
        ASSERT_EQ(time / slow * slow, time) << time.GetTicks() << " at " << slow;
        const double fast = 1 / slow;
        ASSERT_EQ(time * fast / fast, time) << time.GetTicks() << " at " << fast;
    }
}

TEST(PixelAspectRatio, ComparesByValueOnceBothTermsAreSet)
{
    EXPECT_EQ(PixelAspectRatio(948, 1000), PixelAspectRatio(237, 250));
    EXPECT_FALSE(kPixelAspectRatio_Unknown == kPixelAspectRatio_Any);
    EXPECT_FALSE(kPixelAspectRatio_Unknown == kPixelAspectRatio_Square);
    EXPECT_EQ(kPixelAspectRatio_Any.ToDouble(), 1.0);
}

} // namespace
