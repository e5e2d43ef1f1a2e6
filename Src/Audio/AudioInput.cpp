/*
 * Keeps the ring of cycles that the host's input fills, and hands out descriptions of their places
 * in it. SetBuffer lays out the ring, each Advance moves to the next place and notes its time, and
 * readers take a Cycle from GetCycle or FindCycle and copy its samples by CopyTo without the lock.
 * Serials run on over a change of buffer instead of starting again.
 */
#include "Audio/AudioInput.h"

#include <utility>

#include "kelcore/Contract.h"

using ORX::SInt64;
using ORX::UInt32;

namespace BE {

void AudioInput::Cycle::CopyTo(AR::AudioBuffer& ioBuffer, UInt32 inFirstChannel, SInt64 inOffset) const
{
    // Both are frames of the cycle. With an offset of -100, a cycle of 512 frames and a buffer of
    // 256, they are 0 and 156, and the samples land from frame 100 of the buffer on.
    const SInt64 from = std::max<SInt64>(inOffset, 0);
    const SInt64 to = std::min<SInt64>(inOffset + ioBuffer.GetFrameCount(), frameCount);
    if (!buffer || from >= to || inFirstChannel >= buffer->GetChannelCount()) return;

    const UInt32 channels = std::min(ioBuffer.GetChannelCount(), buffer->GetChannelCount() - inFirstChannel);
    for (UInt32 channel = 0; channel < channels; ++channel) {
        const float* const samples = std::as_const(*buffer).GetChannel(inFirstChannel + channel) + firstFrame;
        std::copy(samples + from, samples + to, ioBuffer.GetChannel(channel) + (from - inOffset));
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
        // A channel leaves the map with its last user, so that GetChannels lists just those in
        // use. One that nobody holds is passed over.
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
    // Made before the lock, and freed after it with the old times inside. Frames left over by the
    // division stay unused: 2100 frames at 512 a cycle give 4 places.
    std::vector<kelmediatypes::TickTime> times(inBuffer ? inBuffer->GetFrameCount() / inFramesPerCycle : 0);
    const std::lock_guard lock(mLock);
    mTimes.swap(times);
    mCycle.frameCount = inBuffer ? inFramesPerCycle : 0;
    mCycle.firstFrame = inBuffer ? (UInt32(mTimes.size()) - 1) * inFramesPerCycle : 0;
    mCycle.rate = inRate;
    mCycle.buffer.swap(inBuffer); // the old one goes after the lock
    mFirstSerial = mCycle.serial + 1;
}

void AudioInput::Advance(const kelmediatypes::TickTime& inTime)
{
    const std::lock_guard lock(mLock);
    if (!mCycle.buffer) return;
    mCycle.time = inTime;
    // With 4 places of 512 frames, the sixth cycle since SetBuffer has place 5, which is 1 in the
    // ring, at frame 512.
    const std::size_t place = ++mCycle.serial - mFirstSerial;
    mCycle.firstFrame = UInt32(place % mTimes.size()) * mCycle.frameCount;
    mTimes[place % mTimes.size()] = inTime;
}

AudioInput::Cycle AudioInput::GetCycle() const
{
    const std::lock_guard lock(mLock);
    return mCycle;
}

AudioInput::Cycle AudioInput::FindCycle(ORX::UInt64 inSerial) const
{
    const std::lock_guard lock(mLock);
    // With first serial 1, newest 6 and 4 places, the oldest left is 3, so asking for 2 gives
    // cycle 3 and asking for 7 gives none. Without a buffer there are no places, so oldest equals
    // end and the return comes before a modulo by zero.
    const ORX::UInt64 end = mCycle.serial + 1, oldest = std::max(mFirstSerial, end - std::min(end, mTimes.size()));
    const ORX::UInt64 serial = std::max(inSerial, oldest);
    if (serial >= end) return {};

    Cycle cycle = mCycle;
    cycle.serial = serial;
    const std::size_t place = (serial - mFirstSerial) % mTimes.size();
    cycle.firstFrame = UInt32(place) * cycle.frameCount;
    cycle.time = mTimes[place];
    return cycle;
}

} // namespace BE
