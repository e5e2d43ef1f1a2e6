#include "FrameReader.h"

#include <numeric>

namespace AR {

namespace {

constexpr SInt64 kNearFrames = 4096;     // a step within these is no seek; so many are kept behind the reader
constexpr SInt64 kBackwardFrames = 8192; // read at once for a reader that goes backwards

} // namespace

// All that Load ever keeps, so that playback does not allocate once it has begun.
FrameReader::FrameReader(FrameSource inSource) : mSource(std::move(inSource)), mSamples(mSource.channels)
{
    for (auto& samples : mSamples)
        samples.reserve(std::size_t(2 * kNearFrames + kBackwardFrames) + mSource.blockFrames);
}

void FrameReader::Read(SInt64 inFirst, bool inIsBackwards, AudioBuffer& outBuffer)
{
    const SInt64 count = outBuffer.GetFrameCount();
    const SInt64 lowest = inIsBackwards ? inFirst - count + 1 : inFirst;
    Fetch(lowest, count);
    SilenceChannels(outBuffer, mSource.channels);
    for (UInt32 channel = 0; channel < std::min(mSource.channels, outBuffer.GetChannelCount()); ++channel) {
        const float* const samples = At(channel, lowest);
        if (inIsBackwards)
            std::reverse_copy(samples, samples + count, outBuffer.GetChannel(channel));
        else
            std::copy_n(samples, count, outBuffer.GetChannel(channel));
    }
}

void FrameReader::Load(SInt64 inFirst, SInt64 inEnd)
{
    const bool isEmpty = mFirst == mEnd;
    if (isEmpty || inFirst < mFirst || inFirst > mEnd + kNearFrames) {
        const bool goesBack = !isEmpty && inFirst < mFirst && inEnd > mFirst - kNearFrames;
        DropBefore(mEnd);
        mFirst = mEnd = goesBack ? inFirst - kBackwardFrames : inFirst;
    } else if (inFirst - mFirst > 2 * kNearFrames) {
        DropBefore(inFirst - kNearFrames);
    }

    AudioBuffer& block = mBlock.Get(mSource.channels, mSource.blockFrames);
    for (; mEnd < inEnd; mEnd += mSource.blockFrames) {
        mSource.read(mEnd, block);
        for (UInt32 channel = 0; channel < mSource.channels; ++channel) {
            const float* const samples = std::as_const(block).GetChannel(channel);
            mSamples[channel].insert(mSamples[channel].end(), samples, samples + mSource.blockFrames);
        }
    }
}

void FrameReader::DropBefore(SInt64 inFrame)
{
    for (auto& samples : mSamples) samples.erase(samples.begin(), samples.begin() + (inFrame - mFirst));
    mFirst = inFrame;
}

ConvertingReader::ConvertingReader(FrameSource inSource, UInt64 inStep, UInt64 inPhases)
    : mReader(std::move(inSource)), mStep(inStep / std::gcd(inStep, inPhases)),
      mPhases(inPhases / std::gcd(inStep, inPhases)), mFilter(SincFilter::Find(mStep, mPhases))
{}

// The quotient of the two rates is the inverse one of the ticks that their frames take.
ConvertingReader::ConvertingReader(FrameSource inSource, const FrameRate& inFrom, const FrameRate& inTo)
    : ConvertingReader(std::move(inSource), UInt64(inTo.GetTicksPerFrame()), UInt64(inFrom.GetTicksPerFrame()))
{}

void ConvertingReader::Read(SInt64 inFirst, AudioBuffer& outBuffer)
{
    if (double(mStep) > double(mPhases) * SincFilter::kMaxStep) return Silence(outBuffer); // nothing audible is left

    using Wide = __int128;
    const Wide start = Wide(inFirst) * Wide(mStep);
    const Wide startFrame = DivideDown(start, Wide(mPhases));
    const SInt64 taps = mFilter->GetTaps();
    const UInt64 wholeStep = mStep / mPhases, partStep = mStep % mPhases;
    const UInt32 channels = std::min(mReader.GetChannelCount(), outBuffer.GetChannelCount());

    SilenceChannels(outBuffer, channels);
    SInt64 window = SInt64(startFrame) - taps / 2 + 1;
    auto phase = UInt64(start - startFrame * Wide(mPhases));
    for (UInt32 frame = 0; frame < outBuffer.GetFrameCount(); ++frame) {
        mReader.Fetch(window, taps);
        for (UInt32 channel = 0; channel < channels; ++channel)
            outBuffer.GetChannel(channel)[frame] = mFilter->Apply(mReader.At(channel, window), phase, mPhases);
        window += SInt64(wholeStep);
        phase += partStep;
        if (phase >= mPhases) {
            phase -= mPhases;
            ++window;
        }
    }
}

} // namespace AR
