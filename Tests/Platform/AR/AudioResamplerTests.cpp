#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <random>

#include "AR/AudioResampler.h"
#include "kelcore/Contract.h"

namespace {

using kelmediatypes::FrameRate;
using ORX::UInt32;

constexpr UInt32 kDelay = 33;                                       // in input frames, when the rate goes up

void FillWithSine(AR::AudioBuffer& outBuffer, double inFrequency, double inRate)
{
    for (UInt32 frame = 0; frame < outBuffer.GetFrameCount(); ++frame)
        outBuffer.GetChannel(0)[frame] = float(std::sin(2 * std::numbers::pi * inFrequency * frame / inRate));
}

double Decibels(double inAmplitude) { return 20 * std::log10(inAmplitude); }

struct RatePair { double source, target; };

class AudioResampler : public testing::TestWithParam<RatePair> {};

TEST_P(AudioResampler, GivesTheSameSamplesHoweverTheStreamIsCut)
{
    constexpr UInt32 kFrames = 10000;
    const FrameRate source(GetParam().source), target(GetParam().target);
    const auto whole = AR::AudioResamplerFactory::CreateSpecializedResampler(source, target, 2);
    const auto cut = AR::AudioResamplerFactory::CreateAudioResampler(kelmediatypes::RenderQuality(4));
    cut->SetUp(source, target, 2, false);

    std::minstd_rand random;
    AR::AudioBuffer input, expected, actual;
    input.Init(2, whole->GetInputFrameCount(kFrames));
    expected.Init(2, kFrames);
    actual.Init(2, kFrames);
    for (UInt32 channel = 0; channel < 2; ++channel)
        for (UInt32 frame = 0; frame < input.GetFrameCount(); ++frame)
            input.GetChannel(channel)[frame] = float(random() % 2001) / 1000 - 1;
    whole->Resample(input, expected, input.GetFrameCount(), kFrames);

    AR::AudioSubBuffer from, to;
    from.Init(2);
    to.Init(2);
    from.Assign(input, 0);
    to.Assign(actual, 0);
    while (to.GetFrameCount()) {
        const UInt32 frames = std::min<UInt32>(random() % 900, to.GetFrameCount());
        const UInt32 needed = cut->GetInputFrameCount(frames);
        cut->Resample(from, to, needed, frames);
        from.ShiftOffset(needed);
        to.ShiftOffset(frames);
    }
    EXPECT_EQ(from.GetFrameCount(), 0u);
    for (UInt32 channel = 0; channel < 2; ++channel)
        EXPECT_TRUE(std::equal(expected.GetChannel(channel), expected.GetChannel(channel) + kFrames, actual.GetChannel(channel)));
}

INSTANTIATE_TEST_SUITE_P(Rates, AudioResampler, testing::Values(
    RatePair{44100, 48000}, RatePair{48000, 44100}, RatePair{2, 3}, RatePair{1, 2}, RatePair{96000, 48000},
    RatePair{192000, 44100}, RatePair{44101, 48000}, RatePair{8000, 192000}, RatePair{48000 * 20.3, 48000}));

TEST(AudioResamplers, KeepAToneInPhaseAndPure)
{
    const auto resampler = AR::AudioResamplerFactory::CreateSpecializedResampler(
        kelmediatypes::kFrameRate_Audio44100, kelmediatypes::kFrameRate_Audio48000, 1);
    AR::AudioBuffer input, output;
    output.Init(1, 48000);
    input.Init(1, resampler->GetInputFrameCount(48000));
    EXPECT_EQ(input.GetFrameCount(), 44100u);
    FillWithSine(input, 1000, 44100);
    resampler->Resample(input, output, 44100, 48000);

    double power = 0;
    for (UInt32 frame = 100; frame < 48000; ++frame) {
        const double seconds = frame / 48000.0 - kDelay / 44100.0;
        power += std::pow(output.GetChannel(0)[frame] - std::sin(2 * std::numbers::pi * 1000 * seconds), 2);
    }
    EXPECT_LT(Decibels(std::sqrt(2 * power / 47900)), -90);
}

TEST(AudioResamplers, TakeOutWhatTheLowerRateCannotHold)
{
    const auto resampler = AR::AudioResamplerFactory::CreateSpecializedResampler(
        kelmediatypes::kFrameRate_Audio48000, kelmediatypes::kFrameRate_Audio22050, 1);
    AR::AudioBuffer input, output;
    output.Init(1, 22050);
    input.Init(1, 48000);
    FillWithSine(input, 15000, 48000);
    resampler->Resample(input, output, 48000, 22050);

    double peak = 0;
    for (UInt32 frame = 100; frame < 22050; ++frame) peak = std::max<double>(peak, std::abs(output.GetChannel(0)[frame]));
    EXPECT_LT(Decibels(peak), -80);
}

TEST(AudioResamplers, TakeMissingInputForSilence)
{
    const auto resampler = AR::AudioResamplerFactory::CreateSpecializedResampler(FrameRate(1.0), FrameRate(2.0), 2);
    AR::AudioBuffer input, output;
    input.Init(1, 60);                                              // of two channels and 100 frames
    std::fill_n(input.GetChannel(0), 60, 1.0f);
    output.Init(2, 200);
    resampler->Resample(input, output, 100, 200);
    EXPECT_NEAR(output.GetChannel(0)[2 * (30 + kDelay)], 1.0f, 0.05f);
    EXPECT_EQ(std::count(output.GetChannel(1), output.GetChannel(1) + 200, 0.0f), 200);

    resampler->Resample(input, output, 0, 200);                     // the end of the stream comes out
    EXPECT_EQ(output.GetChannel(0)[199], 0.0f);
}

TEST(AudioResamplers, RefuseWhatIsNoRateOrHasNoRoom)
{
    const FrameRate rate = kelmediatypes::kFrameRate_Audio48000, none = kelmediatypes::kFrameRate_Zero;
    EXPECT_FALSE(AR::AudioResamplerFactory::CreateSpecializedResampler(rate, none, 1));
    EXPECT_FALSE(AR::AudioResamplerFactory::CreateSpecializedResampler(none, rate, 1));

    const auto resampler = AR::AudioResamplerFactory::CreateAudioResampler(kelmediatypes::RenderQuality(4));
    EXPECT_THROW(resampler->GetInputFrameCount(1), kelcore::config::Error);
    EXPECT_THROW(resampler->SetUp(rate, none, 1, false), kelcore::config::Error);

    resampler->SetUp(rate, rate, 1, false);
    AR::AudioBuffer buffer;
    buffer.Init(1, 10);
    EXPECT_THROW(resampler->Resample(buffer, buffer, 11, 11), kelcore::config::Error);
}

} // namespace
