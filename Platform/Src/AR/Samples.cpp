#include "Samples.h"

namespace AR {

void Silence(AudioBuffer& outBuffer)
{
    if (!outBuffer.IsSilent()) outBuffer.Zero();
}

void SilenceChannels(AudioBuffer& outBuffer, UInt32 inFirstChannel)
{
    if (outBuffer.IsSilent()) return;
    for (UInt32 channel = inFirstChannel; channel < outBuffer.GetChannelCount(); ++channel)
        std::fill_n(outBuffer.GetChannel(channel), outBuffer.GetFrameCount(), 0.0f);
}

void Copy(const AudioBuffer& inSource, AudioBuffer& outBuffer)
{
    if (inSource.IsSilent()) return Silence(outBuffer);
    const UInt32 channels = std::min(inSource.GetChannelCount(), outBuffer.GetChannelCount());
    SilenceChannels(outBuffer, channels);
    for (UInt32 channel = 0; channel < channels; ++channel)
        std::copy_n(inSource.GetChannel(channel), outBuffer.GetFrameCount(), outBuffer.GetChannel(channel));
}

void Add(const AudioBuffer& inSource, AudioBuffer& ioSum)
{
    if (inSource.IsSilent()) return;
    const std::size_t frames = ioSum.GetFrameCount();
    for (UInt32 channel = 0; channel < std::min(inSource.GetChannelCount(), ioSum.GetChannelCount()); ++channel) {
        const float* const source = inSource.GetChannel(channel);
        float* const sum = ioSum.GetChannel(channel);
        for (std::size_t i = 0; i < frames; ++i) sum[i] += source[i];
    }
}

void Scale(AudioBuffer& ioBuffer, float inGain)
{
    if (inGain == 1.0f || ioBuffer.IsSilent()) return;
    const std::size_t frames = ioBuffer.GetFrameCount();
    for (UInt32 channel = 0; channel < ioBuffer.GetChannelCount(); ++channel) {
        float* const samples = ioBuffer.GetChannel(channel);
        for (std::size_t i = 0; i < frames; ++i) samples[i] *= inGain;
    }
}

AudioBuffer& Scratch::Get(UInt32 inChannels, UInt32 inFrames)
{
    if (!mBuffer || mBuffer->GetChannelCount() != inChannels || mBuffer->GetCapacity() < inFrames)
        mBuffer.emplace(inChannels).Init(inChannels, inFrames);
    mBuffer->SetFrameCount(inFrames);
    return *mBuffer;
}

void DelayLine::Process(AudioBuffer& ioBuffer)
{
    if (mFrames == 0) return;
    mRing.resize(std::size_t(mFrames) * ioBuffer.GetChannelCount());
    for (UInt32 done = 0; done < ioBuffer.GetFrameCount();) {
        const UInt32 count = std::min(ioBuffer.GetFrameCount() - done, mFrames - mPosition);
        for (UInt32 channel = 0; channel < ioBuffer.GetChannelCount(); ++channel) {
            float* const samples = ioBuffer.GetChannel(channel) + done;
            std::swap_ranges(samples, samples + count, &mRing[std::size_t(channel) * mFrames + mPosition]);
        }
        done += count;
        mPosition = (mPosition + count) % mFrames;
    }
}

void DelayLine::Read(UInt32 inFirst, AudioBuffer& outBuffer) const
{
    for (UInt32 channel = 0; channel < outBuffer.GetChannelCount(); ++channel) {
        const float* const ring = &mRing[std::size_t(channel) * mFrames];
        float* const samples = outBuffer.GetChannel(channel);
        for (UInt32 i = 0; i < outBuffer.GetFrameCount(); ++i) samples[i] = ring[(mPosition + inFirst + i) % mFrames];
    }
}

} // namespace AR
