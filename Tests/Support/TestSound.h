#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "AR/AudioSource.h"
#include "BE/Audio/IAudioRenderable.h"
#include "MF/Source.h"

// Sound that tests can tell apart, the sources that play it, and a way to listen.
namespace BE::Test {

using Sound = std::function<float(ORX::SInt64 inFrame, ORX::UInt32 inChannel)>;

inline constexpr float kRampStep = 1.0f / (1 << 20); // exact in a float, so that a sample tells its frame

Sound Ramp(); // frame * kRampStep, negative on the odd channels
Sound Constant(float inValue);
Sound Impulse(ORX::SInt64 inFrame);
Sound Sine(double inHertz, float inAmplitude = 0.5f,
           const kelmediatypes::FrameRate& inRate = kelmediatypes::kFrameRate_Audio48000);

struct AudioFormat {
    kelmediatypes::FrameRate rate = kelmediatypes::kFrameRate_Audio48000;
    MF::AudioChannelType channelType = MF::kAudioChannelType_Stereo;
    Sound sound = Ramp();
    bool needsConforming = false; // its sources are TestConformingSource
};

// What all audio sources of the host answer. The waveform is the true minimum and maximum.
class AudioSourceBase : public AR::IAudioSource,
                        public MF::ISource,
                        public AR::IBufferedAudioSource,
                        public AR::IAsyncAudioSource {
    ORX_PART(AudioSourceBase, AR::IAudioSource, MF::ISource, AR::IBufferedAudioSource, AR::IAsyncAudioSource)
public:
    AudioSourceBase(const AudioFormat& inFormat, const kelmediatypes::TickTime& inDuration);

    kelmediatypes::FrameRate GetFrameRate() override { return mFormat.rate; }
    MF::AudioChannelType GetChannelType() override { return mFormat.channelType; }
    ORX::UInt32 GetSampleType() override { return 3; }
    AR::IAudioWaveformSourceRef GetWaveformSource() override { return mWaveform; }
    kelmediatypes::TickTime GetDuration() override { return mDuration; }
    ORX::UInt32 GetKind() override { return 0; }
    ORX::Result Read(ORX::SInt64 inFirstFrame, AR::AudioBuffer& outBuffer) override;
    ORX::Result Prefetch(const kelmediatypes::TickTime&, ORX::UInt64) override { return 0; }

    ORX::Result readResult = 0;

private:
    const AudioFormat mFormat; // silent outside the duration
    const kelmediatypes::TickTime mDuration;
    const AR::IAudioWaveformSourceRef mWaveform;
};

class TestAudioSource final : public AudioSourceBase {
    ORX_OBJECT(TestAudioSource, AudioSourceBase, TestAudioSource)
    ORX_INTERFACE_ID(TestAudioSource, "6f1f0a52-7c55-4f0e-9d0c-1b7a3e8c5d01")
    using AudioSourceBase::AudioSourceBase;
};

using Samples = std::vector<std::vector<float>>; // by channel

struct Playback {
    ORX::UInt32 blockFrames = 1024;
    bool isIsolated = true;
    bool isRealtimeSpeed = false;
    std::optional<kelmediatypes::FrameRate> rate = {}; // none: the renderable's own
    IRenderProgressRef progress = {};
};

// Plays as a host does, and hands over each block. Answers the first failure; one that was cancelled is a failure.
ORX::Result Play(const ORX::ORXUnknownRef& inRenderable, const kelmediatypes::TickTime& inStart, ORX::UInt64 inFrames,
                 const Playback& inPlayback, const std::function<void(const AR::AudioBuffer&)>& inTake);
Samples Listen(const ORX::ORXUnknownRef& inRenderable, const kelmediatypes::TickTime& inStart, ORX::UInt64 inFrames,
               const Playback& inPlayback);
ORX::Result RenderToWave(const ORX::ORXUnknownRef& inRenderable, const kelmediatypes::TickTime& inStart,
                         const kelmediatypes::TickTime& inLength, const kelmediatypes::FrameRate& inRate,
                         const kelcore::UTF16String& inPath, const IRenderProgressRef& inProgress = nullptr);

struct Wave {
    kelmediatypes::FrameRate rate;
    Samples samples; // none when the file is missing or cut short
};
Wave ReadWave(const kelcore::UTF16String& inPath);

// Renders beside playback at the renderable's own rate. Empty when that fails or is cancelled.
Samples Listen(const ORX::ORXUnknownRef& inRenderable, const kelmediatypes::TickTime& inStart, ORX::UInt64 inFrames,
               const IRenderProgressRef& inProgress = nullptr);

} // namespace BE::Test
