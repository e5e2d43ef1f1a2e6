/*
 * Makes sounds as functions of frame and channel, wraps them in audio sources, and plays
 * renderables the way a host would. AudioSourceBase limits a sound to its duration once, and both
 * Read and the waveform use that limited sound. Play drives a generator block by block and hands
 * each block to a callback; Listen collects the blocks in memory and RenderToWave writes them to a
 * file. ReadWave turns such a file back into samples by channel.
 */
#include "Support/TestSound.h"

#include <cmath>
#include <cstring>
#include <numbers>

#include "AR/AudioRendererFactory.h"
#include "AR/AudioWaveform.h"
#include "BE/Audio/IAudioFileWriter.h"
#include "BE/Core/BackendLock.h"
#include "Support/TemporaryFolder.h"

namespace BE::Test {

using kelmediatypes::TickTime;

Sound Ramp()
{
    // Frame 3 gives 3 steps on channel 0 and minus 3 steps on channel 1. The ramp reaches 1.0 at
    // frame 1048576, and beyond that a waveform clips it.
    return [](ORX::SInt64 frame, ORX::UInt32 channel) { return float(frame) * (channel % 2 ? -kRampStep : kRampStep); };
}

Sound Constant(float inValue)
{
    return [=](ORX::SInt64, ORX::UInt32) { return inValue; };
}

Sound Impulse(ORX::SInt64 inFrame)
{
    return [=](ORX::SInt64 frame, ORX::UInt32) { return frame == inFrame ? 1.0f : 0.0f; };
}

Sound Sine(double inHertz, float inAmplitude, const kelmediatypes::FrameRate& inRate)
{
    // The phase advance per frame, kept in double so that late frames stay accurate. At 12000 Hz
    // and a rate of 48000 it is a quarter turn: 0, the amplitude, 0, minus the amplitude.
    const double step = 2 * std::numbers::pi * inHertz / inRate.GetValue();
    return [=](ORX::SInt64 frame, ORX::UInt32) { return inAmplitude * float(std::sin(step * double(frame))); };
}

namespace {

// Computes waveforms directly from the sound, on the calling thread: a request is filled when the
// call returns. Speed and channel are atomic, so they can be set from another thread.
class Waveform final : public AR::IAudioWaveformSource,
                       public AR::IAudioWaveformGenerator,
                       public ORX::IWeakReferenceCapable {
    ORX_BROKERED_OBJECT(Waveform, AR::IAudioWaveformSource, AR::IAudioWaveformGenerator, ORX::IWeakReferenceCapable)
public:
    using Buffer = AR::IAudioWaveformBufferRef;
    using Gate = AR::IAudioWaveformWaitableGateHolderRef;

    explicit Waveform(const AudioFormat& inFormat) : mFormat(inFormat) {}

    void SetSpeed(double inSpeed) override { mSpeed = inSpeed; }
    void SetSingleChannel(ORX::SInt32 inChannel) override { mSingleChannel = inChannel; }

    void CreateWaveformBuffer(Buffer& outBuffer, ORX::UInt64 inEntryCount, ORX::UInt64 inCreationValue) override
    {
        outBuffer = AR::AudioWaveformQueue::CreateAudioWaveformBuffer();
        outBuffer->SetCreationValue(inCreationValue);
        Resize(outBuffer, inEntryCount);
    }
    void RequestWaveform(const TickTime& inStart, const TickTime& inEnd, const Buffer& inBuffer) override
    {
        RequestWaveform(inStart, inEnd, inBuffer, nullptr);
    }
    void RequestWaveform(const TickTime& inStart, const TickTime& inEnd, const Buffer& inBuffer,
                         const Gate& inGate) override
    {
        TickTime readUntil;
        GenerateWaveform(inStart, inEnd, inBuffer->GetEntryCount(), inBuffer, false, inGate, readUntil);
    }
    ORX::Result GenerateWaveform(const TickTime& inStart, const TickTime& inEnd, ORX::UInt64 inEntryCount,
                                 const Buffer& inBuffer, bool, const Gate& inGate, TickTime&) override
    {
        // Speed stretches the requested range: from 1 s to 2 s at double speed covers frames 96000
        // to 192000 at 48 kHz.
        const ORX::SInt64 first = (inStart * mSpeed.load()).ToFrame64(mFormat.rate);
        const ORX::SInt64 frames = (inEnd * mSpeed.load()).ToFrame64(mFormat.rate) - first;
        const auto count = ORX::SInt64(inEntryCount);
        Resize(inBuffer, inEntryCount);
        // The value -1 means all channels and starts at 0. A chosen channel is read into the
        // single list that Resize made.
        ORX::UInt32 channel = std::max(mSingleChannel.load(), 0);
        for (auto& entries : inBuffer->GetChannels()) {
            // Borders are computed from the total, so no frame is lost to rounding: 10 frames in 4
            // entries split at 0, 2, 5, 7 and 10.
            for (ORX::SInt64 i = 0; i < count; ++i)
                entries[i] = Outline(first + frames * i / count, first + frames * (i + 1) / count, channel);
            ++channel;
        }
        inBuffer->SetFilledCount(inEntryCount);
        // Opened last, so that whoever waits at the gate finds the entries and their count in
        // place.
        if (inGate) inGate->Open();
        return 0;
    }
    void Reserved() override {}

private:
    void Resize(const Buffer& inBuffer, ORX::UInt64 inEntryCount) const
    {
        const ORX::UInt32 channels = mSingleChannel < 0 ? AR::ChannelCountOf(mFormat.channelType) : 1;
        inBuffer->GetChannels().assign(channels, std::vector<ORX::UInt32>(inEntryCount));
    }

    ORX::UInt32 Outline(ORX::SInt64 inFirst, ORX::SInt64 inEnd, ORX::UInt32 inChannel) const
    {
        // The first frame is read even if the range is empty, which happens when there are more
        // entries than frames.
        float low = mFormat.sound(inFirst, inChannel), high = low;
        for (ORX::SInt64 frame = inFirst + 1; frame < inEnd; ++frame) {
            const float sample = mFormat.sound(frame, inChannel);
            low = std::min(low, sample);
            high = std::max(high, sample);
        }
        // The minimum goes into the lower 16 bits and the maximum into the upper. The cast to 16
        // bits keeps a negative sign out of the other half: -1 and 0.5 become 0x8001 and 0x4000,
        // together 0x40008001.
        const auto half = [](float sample) { return ORX::UInt16(std::lround(std::clamp(sample, -1.f, 1.f) * 32767)); };
        return half(low) | ORX::UInt32(half(high)) << 16;
    }

    const AudioFormat mFormat;
    std::atomic<double> mSpeed{1.0};
    std::atomic<ORX::SInt32> mSingleChannel{-1};
};

AudioFormat LimitedTo(AudioFormat inFormat, const TickTime& inDuration)
{
    // The lambda takes a copy of the old sound before the assignment replaces it; otherwise it
    // would call itself. One second at 48 kHz sounds up to frame 47999.
    inFormat.sound = [sound = inFormat.sound, end = inDuration.ToFrame64(inFormat.rate)](ORX::SInt64 frame,
                                                                                         ORX::UInt32 channel) {
        return frame >= 0 && frame < end ? sound(frame, channel) : 0.0f;
    };
    return inFormat;
}

} // namespace

// The waveform is built from the member mFormat, not the argument, so it has the limit too. This
// relies on mFormat being declared before mWaveform.
AudioSourceBase::AudioSourceBase(const AudioFormat& inFormat, const TickTime& inDuration)
    : mFormat(LimitedTo(inFormat, inDuration)), mDuration(inDuration), mWaveform(ORX::NewInstance<Waveform>(mFormat))
{}

ORX::Result AudioSourceBase::Read(ORX::SInt64 inFirstFrame, AR::AudioBuffer& outBuffer)
{
    // Channels that the buffer has beyond those of the format stay silent.
    outBuffer.Zero();
    const ORX::UInt32 channels = std::min(outBuffer.GetChannelCount(), AR::ChannelCountOf(mFormat.channelType));
    for (ORX::UInt32 channel = 0; channel < channels; ++channel) {
        float* const samples = outBuffer.GetChannel(channel);
        for (ORX::UInt32 i = 0; i < outBuffer.GetFrameCount(); ++i)
            samples[i] = mFormat.sound(inFirstFrame + i, channel);
    }
    return readResult;
}

ORX::Result Play(const ORX::ORXUnknownRef& inRenderable, const TickTime& inStart, ORX::UInt64 inFrames,
                 const Playback& inPlayback, const std::function<void(const AR::AudioBuffer&)>& inTake)
{
    // Held while the renderer is built. The optional allows its release before the render loop,
    // and an early return releases it as well.
    std::optional<ORX::CriticalSectionLock> building(GetBackendLock());
    const IAudioRenderableRef renderable(inRenderable);
    kelmediatypes::FrameRate rate;
    renderable->GetFrameRate(rate);
    rate = inPlayback.rate.value_or(rate);
    const TickTime end = inStart + TickTime(inFrames, rate);

    AR::IAudioRenderContextRef context;
    AR::AudioRendererFactory::CreateAudioRenderContext(inPlayback.blockFrames, inPlayback.isRealtimeSpeed, false,
                                                       inStart, end, 0, {}, {}, {}, inPlayback.isIsolated, false, false,
                                                       true, context);
    AR::IAudioGeneratorRef generator;
    if (const ORX::Result result = renderable->CreateRenderer(context, generator); result < 0) return result;
    context->FinishBuild();
    AR::IAudioTrackRenderableItemRef(generator)->Place(inStart, end, {}, rate);

    AR::AudioBuffer block;
    block.Init(AR::ChannelCountOf(renderable->GetChannelType()), inPlayback.blockFrames);
    building.reset();

    bool isCancelled = false;
    generator->Prepare();
    for (ORX::UInt64 done = 0; done < inFrames && !isCancelled; done += inPlayback.blockFrames) {
        // The last block may be shorter: 2500 frames in blocks of 1024 give 1024, 1024 and 452.
        block.SetFrameCount(ORX::UInt32(std::min<ORX::UInt64>(inPlayback.blockFrames, inFrames - done)));
        // The time is derived from the frame count, so rounding does not add up from block to
        // block.
        generator->Render(inStart + TickTime(done, rate), block);
        inTake(block);
        // Asked after the block was handed over, so a cancelled run has still delivered that
        // block. Cancelling at the last block also counts as failure.
        isCancelled = inPlayback.progress && inPlayback.progress->IsCancelled();
    }
    generator->Finish();
    return isCancelled ? ORX::kResult_Failure : context->GetError();
}

Samples Listen(const ORX::ORXUnknownRef& inRenderable, const TickTime& inStart, ORX::UInt64 inFrames,
               const Playback& inPlayback)
{
    Samples samples(AR::ChannelCountOf(IAudioRenderableRef(inRenderable)->GetChannelType()));
    const ORX::Result result = Play(inRenderable, inStart, inFrames, inPlayback, [&](const AR::AudioBuffer& inBlock) {
        for (ORX::UInt32 channel = 0; channel < samples.size(); ++channel)
            std::copy_n(inBlock.GetChannel(channel), inBlock.GetFrameCount(), std::back_inserter(samples[channel]));
    });
    // A failure drops what was heard so far and gives no channels at all, unlike a successful run
    // of zero frames, which gives empty channels.
    return result < 0 ? Samples() : samples;
}

Samples Listen(const ORX::ORXUnknownRef& inRenderable, const TickTime& inStart, ORX::UInt64 inFrames,
               const IRenderProgressRef& inProgress)
{
    return Listen(inRenderable, inStart, inFrames, Playback{.progress = inProgress});
}

ORX::Result RenderToWave(const ORX::ORXUnknownRef& inRenderable, const TickTime& inStart, const TickTime& inLength,
                         const kelmediatypes::FrameRate& inRate, const kelcore::UTF16String& inPath,
                         const IRenderProgressRef& inProgress)
{
    const ORX::UInt32 channels = AR::ChannelCountOf(IAudioRenderableRef(inRenderable)->GetChannelType());
    const IAudioFileWriterRef file = AudioFileFactory::CreateAudioFileWriter(inPath, channels, inRate);
    if (!file) return ORX::kResult_Failure;
    const ORX::Result result =
        Play(inRenderable, inStart, ORX::UInt64(inLength.ToFrame64(inRate)), {.rate = inRate, .progress = inProgress},
             [&](const AR::AudioBuffer& inBlock) { file->Write(inBlock); });
    // Closed after a failed run too, before the caller reads or deletes the file.
    file->Close();
    return result < 0 ? result : file->GetStatus();
}

Wave ReadWave(const kelcore::UTF16String& inPath)
{
    constexpr std::size_t kChannelsAt = 22, kRateAt = 24, kChunkHead = 8;
    const std::string bytes = ReadWholeFile(inPath);
    // The search starts behind the rate field. A file too short for that gives npos and so an
    // empty Wave.
    const std::size_t chunk = bytes.find("data", kRateAt + 4);
    if (chunk == std::string::npos || chunk + kChunkHead > bytes.size()) return {};
    // Copies the bytes, since a value may lie at an unaligned offset. The argument only sets the
    // type.
    const auto read = [&]<class T>(std::size_t inAt, T inValue) {
        std::memcpy(&inValue, &bytes[inAt], sizeof inValue);
        return inValue;
    };
    // The data chunk must end exactly with the file: at offset 36 with 800 bytes of data, the file
    // has 844 bytes.
    if (chunk + kChunkHead + read(chunk + 4, ORX::UInt32()) != bytes.size()) return {};

    Wave wave{kelmediatypes::FrameRate::Create(TickTime(1.0).GetTicks() / read(kRateAt, ORX::UInt32())),
              Samples(read(kChannelsAt, ORX::UInt16()))};
    // Samples are interleaved 32-bit floats: in stereo, values 0, 1, 2, 3 go to channels 0, 1, 0,
    // 1.
    for (std::size_t n = 0, at = chunk + kChunkHead; at < bytes.size(); ++n, at += sizeof(float))
        wave.samples[n % wave.samples.size()].push_back(read(at, 0.0f));
    return wave;
}

} // namespace BE::Test
