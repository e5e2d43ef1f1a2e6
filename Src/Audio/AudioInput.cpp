#include "Audio/AudioInput.h"

#include <utility>

#include "kelcore/Contract.h"

using ORX::SInt64;
using ORX::UInt32;

namespace BE {

void AudioInput::Cycle::Read(UInt32 inFirstChannel, SInt64 inOffset, AR::AudioBuffer& outBuffer) const
{
    outBuffer.Zero();
    const SInt64 from = std::max<SInt64>(inOffset, 0);
    const SInt64 to = std::min<SInt64>(inOffset + outBuffer.GetFrameCount(), frameCount);
    if (!buffer || from >= to || inFirstChannel >= buffer->GetChannelCount()) return;

    const UInt32 channels = std::min(outBuffer.GetChannelCount(), buffer->GetChannelCount() - inFirstChannel);
    for (UInt32 channel = 0; channel < channels; ++channel) {
        const float* const samples = std::as_const(*buffer).GetChannel(inFirstChannel + channel) + firstFrame;
        std::copy(samples + from, samples + to, outBuffer.GetChannel(channel) + (from - inOffset));
    }
}

std::shared_ptr<AudioInput> AudioInput::Get()
{
    static const auto sInput = std::make_shared<AudioInput>();
    return sInput;
}

void AudioInput::TakeChannels(UInt32 inFirst, UInt32 inCount)
{
    const std::lock_guard lock(mLock);
    for (UInt32 index = 0; index < inCount; ++index) ++mChannelUsers[inFirst + index];
}

void AudioInput::ReleaseChannels(UInt32 inFirst, UInt32 inCount)
{
    const std::lock_guard lock(mLock);
    for (UInt32 index = 0; index < inCount; ++index) {
        const auto users = mChannelUsers.find(inFirst + index);
        if (users != mChannelUsers.end() && --users->second == 0) mChannelUsers.erase(users);
    }
}

std::vector<UInt32> AudioInput::GetChannels() const
{
    const std::lock_guard lock(mLock);
    std::vector<UInt32> channels;
    for (const auto& [channel, users] : mChannelUsers) channels.push_back(channel);
    return channels;
}

// The last cycle becomes the current one, so that the host begins with the first.
void AudioInput::SetBuffer(std::shared_ptr<AR::AudioBuffer> inBuffer, const kelmediatypes::FrameRate& inRate,
                           UInt32 inFramesPerCycle)
{
    if (inBuffer) {
        KEL_REQUIRE(inFramesPerCycle != 0);
        KEL_REQUIRE(inFramesPerCycle <= inBuffer->GetFrameCount());
        KEL_REQUIRE(inRate != kelmediatypes::kFrameRate_Zero);
    }
    const std::lock_guard lock(mLock);
    mRingFrames = inBuffer ? inBuffer->GetFrameCount() / inFramesPerCycle * inFramesPerCycle : 0;
    mCycle.frameCount = inBuffer ? inFramesPerCycle : 0;
    mCycle.firstFrame = mRingFrames - mCycle.frameCount;
    mCycle.rate = inRate;
    mCycle.buffer.swap(inBuffer); // the old one goes after the lock
}

void AudioInput::Advance(const kelmediatypes::TickTime& inTime)
{
    const std::lock_guard lock(mLock);
    if (!mCycle.buffer) return;
    mCycle.time = inTime;
    mCycle.firstFrame = (mCycle.firstFrame + mCycle.frameCount) % mRingFrames;
    ++mCycle.serial;
}

AudioInput::Cycle AudioInput::GetCycle() const
{
    const std::lock_guard lock(mLock);
    return mCycle;
}

} // namespace BE
