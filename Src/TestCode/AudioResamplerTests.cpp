/*
 * Checks the specialized resampler against the general one. Both get the same noise, run through a
 * warm-up, and then give a block of 8192 frames that is compared sample by sample. A test passes
 * if the mean difference lies below -85 dB.
 */
#include "TestCode/AudioResamplerTests.h"

#include <cmath>
#include <ostream>
#include <random>

#include "AR/AudioResampler.h"
#include "TestCode/MethodSuite.h"

namespace BE {

using kelmediatypes::FrameRate;

namespace {

constexpr ORX::UInt32 kMeasuredFrames = 8192;

void FillWithNoise(AR::AudioBuffer& outBuffer)
{
    // Enough input for warm-up and measurement, which together give 16384 frames: at 2 to 3 they
    // use up about 10923 frames of the 32768, at 1 to 2 about 8192.
    outBuffer.Init(1, 4 * kMeasuredFrames);
    // The default seed makes the noise, and so the result, the same on each run.
    std::minstd_rand random;
    std::generate_n(outBuffer.GetChannel(0), outBuffer.GetFrameCount(),
                    [&] { return float(random() & 0x7fff) / 16383.0f - 1.0f; });
}

// Warms the resampler up in blocks of the given size, and answers the frames that follow.
template <class Resampler>
std::vector<float> Resample(Resampler& ioResampler, AR::AudioBuffer& inInput, ORX::UInt32 inWarmUpBlock)
{
    AR::AudioSubBuffer rest;
    rest.Init(1);
    rest.Assign(inInput, 0);
    AR::AudioBuffer output;
    output.Init(1, kMeasuredFrames);
    const auto step = [&](ORX::UInt32 frames) {
        // The resampler itself tells how much input it needs for the next block. The offset then
        // moves on by just that much, so that consecutive blocks join without a gap.
        const ORX::UInt32 needed = ioResampler.GetInputFrameCount(frames);
        ioResampler.Resample(rest, output, needed, frames);
        rest.ShiftOffset(needed);
    };
    // Blocks of 512 make 16 steps, a block of 8192 makes one. Either way 8192 frames go by first,
    // so the measured parts line up.
    for (ORX::UInt32 done = 0; done < kMeasuredFrames; done += inWarmUpBlock) step(inWarmUpBlock);
    step(kMeasuredFrames);
    return {output.GetChannel(0), output.GetChannel(0) + kMeasuredFrames};
}

// The mean difference of the two, in decibels.
float CompareResamplers(FrameRate inSource, FrameRate inTarget, ORX::TestContext& ioContext)
{
    const auto specialized = AR::AudioResamplerFactory::CreateSpecializedResampler(inSource, inTarget, 1);
    const auto general = AR::AudioResamplerFactory::CreateAudioResampler(kelmediatypes::RenderQuality(4));
    general->SetUp(inSource, inTarget, 1, false);
    AR::AudioBuffer noise;
    FillWithNoise(noise);
    // The different block sizes also show that the specialized resampler carries its state
    // properly from one block to the next.
    const std::vector<float> a = Resample(*specialized, noise, 512), b = Resample(*general, noise, kMeasuredFrames);

    float error = 0, meanLevel = 0;
    for (ORX::UInt32 i = 0; i < kMeasuredFrames; ++i) {
        error += std::abs(a[i] - b[i]);
        meanLevel += std::abs(a[i]) / kMeasuredFrames;
    }
    ORX_CHECK(meanLevel > 0.25f); // two silences would agree too
    // Relative to a level of 1.0, so lower is better: a mean difference of 0.0001 gives -80 dB.
    // Equal signals get a fixed low value, as the logarithm of zero isn't finite.
    const float snRatio = error == 0 ? -999.0f : 20.0f * std::log10(error / kMeasuredFrames);
    ioContext.TraceOut() << "The signal to noise ratio is " << snRatio << " dB.";
    return snRatio;
}

} // namespace

ORX::TestSuite* AudioResamplerTests::CreateSuite()
{
    // clang-format off
    return MakeMethodSuite<AudioResamplerTests, ORX::TestContext>("audioresampler", {
        {"2to3Resample", &AudioResamplerTests::Test_2to3Resample},
        {"1to2Resample", &AudioResamplerTests::Test_1to2Resample},
    });
    // clang-format on
}

void AudioResamplerTests::Test_2to3Resample(ORX::TestContext& ioContext)
{
    const float snRatio = CompareResamplers(FrameRate(2.0), FrameRate(3.0), ioContext);
    ORX_CHECK(snRatio < -85);
}

void AudioResamplerTests::Test_1to2Resample(ORX::TestContext& ioContext)
{
    const float snRatio = CompareResamplers(FrameRate(1.0), FrameRate(2.0), ioContext);
    ORX_CHECK(snRatio < -85);
}

} // namespace BE
