#include "AR/AudioBuffer.h"

#include <cstring>

#include "kelcore/Contract.h"

namespace AR {

using ORX::UInt32;

AudioBuffer::AudioBuffer(UInt32 inMaxChannels, bool inOwnsMemory)
    : mMaxChannels(inMaxChannels), mOwnsMemory(inOwnsMemory)
{}
AudioBuffer::~AudioBuffer() = default;

void AudioBuffer::Init(UInt32 inChannels, UInt32 inFrames)
{
    KEL_REQUIRE(mOwnsMemory);
    KEL_REQUIRE(inChannels <= mMaxChannels);
    const std::size_t groups = (std::size_t(inFrames) + 3) / 4;
    auto samples = std::make_shared<AudioSamples>();
    samples->groups.resize(groups * inChannels);

    mSamples = std::move(samples);
    mFirstSample = reinterpret_cast<float*>(mSamples->groups.data());
    mRowSize = groups * 4;
    mChannelCount = inChannels;
    mCapacity = mFrameCount = inFrames;
}

void AudioBuffer::Zero()
{
    if (!mSamples) return;
    std::ranges::fill(mSamples->groups, AudioSamples::Group{});
    mSamples->isSilent.store(true, std::memory_order_relaxed);
}

void AudioBuffer::SetFilled() { MarkFilled(); }

AudioSubBuffer::AudioSubBuffer() : AudioBuffer(16, false) {}

void AudioSubBuffer::Init(UInt32 inChannels)
{
    mMaxChannels = inChannels;
    mChannelCount = std::min(mChannelCount, inChannels);
}

void AudioSubBuffer::Assign(AudioBuffer& inBuffer, UInt32 inFirstFrame)
{
    const UInt32 first = std::min(inFirstFrame, inBuffer.mFrameCount);
    mSamples = inBuffer.mSamples;
    mFirstSample = inBuffer.mFirstSample + first;
    mRowSize = inBuffer.mRowSize;
    mChannelCount = std::min(mMaxChannels, inBuffer.mChannelCount);
    mCapacity = mFrameCount = inBuffer.mFrameCount - first;
}

void AudioSubBuffer::ShiftOffset(UInt32 inFrames)
{
    const UInt32 frames = std::min(inFrames, mFrameCount);
    mFirstSample += frames;
    mFrameCount -= frames;
    mCapacity -= frames;
}

void AudioSubBuffer::Zero()
{
    for (UInt32 channel = 0; channel < mChannelCount; ++channel)
        std::fill_n(mFirstSample + channel * mRowSize, mFrameCount, 0.0f);
}

void AudioBufferChannel::Assign(AudioBuffer& inBuffer, UInt32 inChannel)
{
    mSamples = inBuffer.mSamples;
    mFirstSample = inBuffer.FindChannel(inChannel);
    mFrameCount = mFirstSample ? inBuffer.mFrameCount : 0;
}

float* AudioBufferChannel::GetSamples()
{
    if (mSamples) mSamples->isSilent.store(false, std::memory_order_relaxed);
    return mFirstSample;
}

void AudioBufferChannel::CopyFrom(const AudioBufferChannel& inSource, UInt32 inSourceFirst, UInt32 inFirst,
                                  UInt32 inCount)
{
    const UInt32 available = inSource.mFrameCount - std::min(inSourceFirst, inSource.mFrameCount);
    const UInt32 room = mFrameCount - std::min(inFirst, mFrameCount);
    const UInt32 count = std::min({inCount, available, room});
    if (count) std::memmove(GetSamples() + inFirst, inSource.mFirstSample + inSourceFirst, count * sizeof(float));
}

} // namespace AR
