/*
 * Measures the resampler by its output: independence of block sizes, phase and purity of a tone,
 * suppression of what the lower rate cannot carry, and behaviour on short input, bad arguments and
 * extreme rates. A caller first asks GetInputFrameCount how much input the next output needs and
 * then passes just that to Resample, which carries its state from block to block.
 * CreateSpecializedResampler returns an object ready for use, whereas one from
 * CreateAudioResampler needs SetUp first.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <random>

#include "AR/AudioResampler.h"
#include "kelcore/Contract.h"

namespace {

using kelmediatypes::FrameRate;
using ORX::UInt32;

constexpr UInt32 kDelay = 33; // in input frames, when the rate goes up

void FillWithSine(AR::AudioBuffer& outBuffer, double inFrequency, double inRate)
{
    for (UInt32 frame = 0; frame < outBuffer.GetFrameCount(); ++frame)
        outBuffer.GetChannel(0)[frame] = float(std::sin(2 * std::numbers::pi * inFrequency * frame / inRate));
}

double Decibels(double inAmplitude) { return 20 * std::log10(inAmplitude); }

// One resampler does the stream in one go, another in random pieces, and the samples must be equal
// to the bit. The generator has its default seed, so a failure comes back on the next run.
TEST(AudioResampler, GivesTheSameSamplesHoweverTheStreamIsCut)
{
    constexpr UInt32 kFrames = 10000;
    constexpr double kRates[][2] = {{44100, 48000},  {48000, 44100}, {2, 3},         {1, 2},         {96000, 48000},
                                    {192000, 44100}, {44101, 48000}, {8000, 192000}, {974400, 48000}};
    for (const auto& [sourceRate, targetRate] : kRates) {
        SCOPED_TRACE(testing::Message() << sourceRate << " to " << targetRate);
        const FrameRate source(sourceRate), target(targetRate);
        const auto whole = AR::AudioResamplerFactory::CreateSpecializedResampler(source, target, 2);
        const auto cut = AR::AudioResamplerFactory::CreateAudioResampler(kelmediatypes::RenderQuality(4));
        cut->SetUp(source, target, 2, false);

        std::minstd_rand random;
        AR::AudioBuffer input, expected, actual;
        input.Init(2, whole->GetInputFrameCount(kFrames));
        expected.Init(2, kFrames);
        actual.Init(2, kFrames);
        for (UInt32 channel = 0; channel < 2; ++channel)
            std::generate_n(input.GetChannel(channel), input.GetFrameCount(),
                            [&] { return float(random() % 2001) / 1000 - 1; });
        whole->Resample(input, expected, input.GetFrameCount(), kFrames);

        AR::AudioSubBuffer from, to;
        from.Init(2);
        to.Init(2);
        from.Assign(input, 0);
        to.Assign(actual, 0);
        while (to.GetFrameCount()) {
            // May be zero, so empty blocks are covered too and must not disturb the state.
            const UInt32 frames = std::min<UInt32>(random() % 900, to.GetFrameCount());
            // Has to be asked anew before each block, because the need depends on where the
            // previous block stopped between two input frames.
            const UInt32 needed = cut->GetInputFrameCount(frames);
            cut->Resample(from, to, needed, frames);
            from.ShiftOffset(needed);
            to.ShiftOffset(frames);
        }
        EXPECT_EQ(from.GetFrameCount(), 0u);
        for (UInt32 channel = 0; channel < 2; ++channel) {
            const float* samples = expected.GetChannel(channel);
            EXPECT_TRUE(std::equal(samples, samples + kFrames, actual.GetChannel(channel)));
        }
    }
}

// The output is compared with a computed sine that is late by the resampler's delay. 33 / 44100 s
// is about 0.75 ms or 36 output frames, so skipping the first 100 leaves out the start, where the
// sound has not fully come in.
TEST(AudioResampler, KeepsAToneInPhaseAndPure)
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
    // The mean runs over 48000 - 100 = 47900 frames. A sine of amplitude 1 has a mean square of
    // one half, hence the factor 2, which makes the error relative to the tone.
    EXPECT_LT(Decibels(std::sqrt(2 * power / 47900)), -90);
}

// 22050 frames per second hold tones up to 11025 Hz. Left in, the 15000 Hz tone would come back as
// 22050 - 15000 = 7050 Hz, so nearly nothing may be heard.
TEST(AudioResampler, TakesOutWhatTheLowerRateCannotHold)
{
    const auto resampler = AR::AudioResamplerFactory::CreateSpecializedResampler(
        kelmediatypes::kFrameRate_Audio48000, kelmediatypes::kFrameRate_Audio22050, 1);
    AR::AudioBuffer input, output;
    output.Init(1, 22050);
    input.Init(1, 48000);
    FillWithSine(input, 15000, 48000);
    resampler->Resample(input, output, 48000, 22050);

    double peak = 0;
    for (UInt32 frame = 100; frame < 22050; ++frame)
        peak = std::max<double>(peak, std::abs(output.GetChannel(0)[frame]));
    EXPECT_LT(Decibels(peak), -80);
}

TEST(AudioResampler, TakesMissingInputForSilence)
{
    const auto resampler = AR::AudioResamplerFactory::CreateSpecializedResampler(FrameRate(1.0), FrameRate(2.0), 2);
    AR::AudioBuffer input, output;
    input.Init(1, 60); // of two channels and 100 frames
    std::fill_n(input.GetChannel(0), 60, 1.0f);
    output.Init(2, 200);
    resampler->Resample(input, output, 100, 200);
    // Input frame 30 lies in the middle of the 60 ones. At twice the rate and with the delay it
    // comes out at 2 * (30 + 33) = 126.
    EXPECT_NEAR(output.GetChannel(0)[2 * (30 + kDelay)], 1.0f, 0.05f);
    EXPECT_EQ(std::count(output.GetChannel(1), output.GetChannel(1) + 200, 0.0f), 200);

    // No input is offered, so the resampler plays out what it still holds and then falls silent.
    resampler->Resample(input, output, 0, 200); // the end of the stream comes out
    EXPECT_EQ(output.GetChannel(0)[199], 0.0f);
}

TEST(AudioResampler, RefusesWhatIsNoRateOrHasNoRoom)
{
    const FrameRate rate = kelmediatypes::kFrameRate_Audio48000, none = kelmediatypes::kFrameRate_Zero;
    EXPECT_FALSE(AR::AudioResamplerFactory::CreateSpecializedResampler(rate, none, 1));
    EXPECT_FALSE(AR::AudioResamplerFactory::CreateSpecializedResampler(none, rate, 1));

    const auto resampler = AR::AudioResamplerFactory::CreateAudioResampler(kelmediatypes::RenderQuality(4));
    EXPECT_THROW(resampler->GetInputFrameCount(1), kelcore::config::Error);
    // A refused SetUp leaves the object usable, as the later calls show.
    EXPECT_THROW(resampler->SetUp(rate, none, 1, false), kelcore::config::Error);

    AR::AudioBuffer buffer;
    buffer.Init(1, 10);
    resampler->SetUp(rate, rate, 2, false);
    // Short input passes for silence, as the test above shows, so what is refused here is output
    // without room: a missing second channel, and below an eleventh frame.
    EXPECT_THROW(resampler->Resample(buffer, buffer, 10, 10), kelcore::config::Error);
    resampler->SetUp(rate, rate, 1, false);
    EXPECT_THROW(resampler->Resample(buffer, buffer, 11, 11), kelcore::config::Error);
}

TEST(AudioResampler, EnduresTheRatesOfADamagedFile)
{
    // Create takes the length of a frame, so 1 makes the fastest rate and the largest integer the
    // slowest.
    const FrameRate fastest = FrameRate::Create(1),
                    slowest = FrameRate::Create(std::numeric_limits<std::int64_t>::max());
    AR::AudioBuffer input, output;
    input.Init(1, 10);
    output.Init(1, 1000);
    for (const auto& [source, target] : {std::pair(fastest, slowest), std::pair(slowest, fastest)}) {
        const auto resampler = AR::AudioResamplerFactory::CreateSpecializedResampler(source, target, 1);
        // The second block starts from the position that the first one left behind, which has to
        // stay in range as well.
        for (int block = 0; block < 2; ++block)
            resampler->Resample(input, output, resampler->GetInputFrameCount(1000), 1000);
        EXPECT_EQ(std::as_const(output).GetChannel(0)[999], 0.0f);
    }
}

} // namespace
