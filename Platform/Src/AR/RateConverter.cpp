#include "RateConverter.h"

#include <limits>
#include <numeric>

#include "kelcore/Contract.h"

namespace AR {

namespace {

constexpr UInt32 kFramesAhead = 512; // read from the input at once

// One channel of the stream, counted from the start of a block: the inputs before it, the block, then silence.
struct ChannelInput {
    const std::vector<float>& history;
    const float* samples;
    SInt64 count;

    void Read(SInt64 inFirst, SInt64 inCount, float* outSamples) const
    {
        const SInt64 end = inFirst + inCount;
        const SInt64 blockStart = std::max<SInt64>(0, inFirst);
        const SInt64 blockEnd = std::clamp(count, blockStart, end);
        outSamples = std::copy_n(history.end() + (inFirst - blockStart), blockStart - inFirst, outSamples);
        if (blockEnd > blockStart) outSamples = std::copy(samples + blockStart, samples + blockEnd, outSamples);
        std::fill_n(outSamples, end - blockEnd, 0.0f);
    }
};

} // namespace

RateConverter::RateConverter(UInt64 inStep, UInt64 inPhases, UInt32 inChannels)
{
    KEL_REQUIRE(inStep > 0 && inPhases > 0);
    const UInt64 common = std::gcd(inStep, inPhases);
    mStep = inStep / common;
    mPhases = inPhases / common;
    mFilter = SincFilter::Find(mStep, mPhases);
    mHistory.assign(inChannels, std::vector<float>(mFilter->GetTaps()));
    mWindow.resize(mFilter->GetTaps() + kFramesAhead);
}

UInt32 RateConverter::GetDelay() const { return mFilter->GetTaps() / 2 + 1; }

UInt32 RateConverter::GetInputFrameCount(UInt32 inOutputFrames) const
{
    using Wide = unsigned __int128;
    const Wide frames = (mPhase + Wide(inOutputFrames) * mStep) / mPhases;
    return UInt32(std::min<Wide>(frames, std::numeric_limits<UInt32>::max()));
}

void RateConverter::Convert(const AudioBuffer& inInput, AudioBuffer& outOutput, UInt32 inInputFrames,
                            UInt32 inOutputFrames)
{
    KEL_REQUIRE(outOutput.GetChannelCount() >= mHistory.size());
    KEL_REQUIRE(outOutput.GetFrameCount() >= inOutputFrames);
    const SInt64 taps = mFilter->GetTaps();
    const auto wholeStep = SInt64(std::min<UInt64>(mStep / mPhases, 1u << 30)); // rates may be nonsense
    const UInt64 partStep = mStep % mPhases;

    UInt64 phase = mPhase;
    for (UInt32 channel = 0; channel < mHistory.size(); ++channel) {
        const bool hasInput = channel < inInput.GetChannelCount();
        const ChannelInput input{mHistory[channel], hasInput ? inInput.GetChannel(channel) : nullptr,
                                 hasInput ? std::min(inInputFrames, inInput.GetFrameCount()) : 0};
        float* const output = outOutput.GetChannel(channel);

        phase = mPhase;
        SInt64 first = -taps;                          // of the inputs under the filter
        SInt64 windowStart = first - kFramesAhead - 1; // nothing has been read
        for (UInt32 frame = 0; frame < inOutputFrames; ++frame) {
            if (first - windowStart > kFramesAhead)
                input.Read(windowStart = first, SInt64(mWindow.size()), mWindow.data());
            output[frame] = mFilter->Apply(&mWindow[std::size_t(first - windowStart)], phase, mPhases);
            first += wholeStep;
            phase += partStep;
            if (phase >= mPhases) {
                phase -= mPhases;
                ++first;
            }
        }
        input.Read(first, taps, mWindow.data());
        std::copy_n(mWindow.begin(), taps, mHistory[channel].begin());
    }
    mPhase = phase;
}

} // namespace AR
