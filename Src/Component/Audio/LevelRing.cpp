/*
 * Measure cuts a buffer at the borders of the intervals and gathers levels and held peaks in
 * mPresent. Advance puts a finished interval into the ring and shows the one that has waited
 * longest. Readers touch only the atomics in mShown, and Clear leaves the ring to the measuring
 * thread by way of a flag.
 */
#include "Component/Audio/LevelRing.h"

#include <cmath>

namespace BE {

namespace {

// Several maxima side by side, which a compiler may keep in one register; a single one it has to take in order.
float FindPeak(const float* inSamples, ORX::UInt32 inCount)
{
    constexpr ORX::UInt32 kLanes = 8;
    float peaks[kLanes] = {};
    ORX::UInt32 i = 0;
    for (; i + kLanes <= inCount; i += kLanes)
        for (ORX::UInt32 lane = 0; lane < kLanes; ++lane)
            peaks[lane] = std::max(peaks[lane], std::abs(inSamples[i + lane]));
    // Of 20 samples, two rounds take 16 and the last four go to the first lane.
    for (; i < inCount; ++i) peaks[0] = std::max(peaks[0], std::abs(inSamples[i]));
    return *std::max_element(peaks, peaks + kLanes);
}

} // namespace

void LevelRing::Start(std::size_t inIntervalsLate)
{
    // One slot more than the delay: with a delay of 2, interval 5 goes into slot 2 and slot 0 is
    // shown, which holds interval 3.
    mWaiting.resize(inIntervalsLate + 1);
    mNext = 0;
    Clear();
}

void LevelRing::Measure(const AR::AudioBuffer& inBuffer, const Format& inFormat)
{
    if (mIsToClear.exchange(false)) {
        std::fill(mWaiting.begin(), mWaiting.end(), Frame());
        // Shown once more, because an Advance that ran during Clear may have stored old values
        // after its zeros.
        Show(mPresent = Frame());
        mMeasuredFrames = 0;
    }

    const ORX::UInt32 frames = inBuffer.GetFrameCount();
    // Silence measures no channel, but its frames still count, so the intervals go on.
    const ORX::UInt32 channels = inBuffer.IsSilent() ? 0 : std::min(inBuffer.GetChannelCount(), inFormat.channelCount);
    // Without this the unsigned subtraction below would wrap.
    mMeasuredFrames = std::min(mMeasuredFrames, inFormat.intervalFrames); // the interval may have become shorter
    for (ORX::UInt32 first = 0; first < frames;) {
        const ORX::UInt32 count = std::min(frames - first, inFormat.intervalFrames - mMeasuredFrames);
        for (ORX::UInt32 channel = 0; channel < channels; ++channel) {
            float& level = mPresent[kLevel][channel];
            level = std::max(level, FindPeak(inBuffer.GetChannel(channel) + first, count));
        }
        first += count;
        if ((mMeasuredFrames += count) < inFormat.intervalFrames) break;
        HoldPeaks(inFormat);
        Advance();
    }
    CountHoldDown(frames, inFormat);
    // Again after the countdown, so that a peak that has just run out falls to the level of the
    // unfinished interval and not to zero.
    HoldPeaks(inFormat);
}

void LevelRing::HoldPeaks(const Format& inFormat)
{
    for (ORX::UInt32 channel = 0; channel < inFormat.channelCount; ++channel) {
        const float level = mPresent[kLevel][channel];
        if (level < mPresent[kPeak][channel]) continue;
        mPresent[kPeak][channel] = level;
        mPresent[kMaxPeak][channel] = std::max(mPresent[kMaxPeak][channel], level);
        mHoldCounters[channel] = inFormat.holdFrames;
    }
}

void LevelRing::CountHoldDown(ORX::UInt32 inFrames, const Format& inFormat)
{
    for (ORX::UInt32 channel = 0; channel < inFormat.channelCount; ++channel) {
        const ORX::UInt32 left = std::min(mHoldCounters[channel], inFormat.holdFrames);
        // With a hold of 100 and buffers of 60 frames, 40 are left after the first and the second
        // ends the peak. The HoldPeaks that follows sets the counter anew.
        if (left < inFrames)
            mPresent[kPeak][channel] = 0.0f;
        else
            mHoldCounters[channel] = left - inFrames;
    }
}

void LevelRing::Advance()
{
    mWaiting[mNext] = mPresent;
    mNext = (mNext + 1) % mWaiting.size();
    Show(mWaiting[mNext]);
    mPresent[kLevel].fill(0.0f);
    mMeasuredFrames = 0;
}

void LevelRing::Show(const Frame& inFrame)
{
    for (std::size_t reading = 0; reading < kReadingCount; ++reading)
        for (ORX::UInt32 channel = 0; channel < kMaxChannels; ++channel)
            mShown[reading][channel].store(inFrame[reading][channel], std::memory_order_relaxed);
}

float LevelRing::Get(Reading inReading, ORX::UInt32 inChannel) const
{
    return inChannel < kMaxChannels ? mShown[inReading][inChannel].load(std::memory_order_relaxed) : 0.0f;
}

void LevelRing::Clear()
{
    mIsToClear = true;
    Show(Frame());
}

} // namespace BE
