#pragma once
#include <vector>

#include "AR/AudioSource.h"
#include "MF/Source.h"
#include "kelcore/String.h"

// The one format of this editing room.
inline constexpr kelmediatypes::FrameRate kAudioRate = kelmediatypes::kFrameRate_Audio48000;
inline constexpr MF::AudioChannelType kStereo = MF::kAudioChannelType_Stereo;
inline constexpr ORX::UInt32 kChannelCount = 2;
inline constexpr ORX::UInt32 kBlockLength = 480; // in samples, as the audio device takes them

using Samples = std::vector<float>; // left, right, left, ...

// The samples of a file that the engine's writer made. Empty when it is missing, damaged or not in this format.
Samples ReadWave(const kelcore::UTF16String& inPath);

// Sound as the engine reads it, on whichever threads render. Footage and previews are both made of it.
class Sound : public AR::IAudioSource, public AR::IBufferedAudioSource, public MF::ISource {
    ORX_PART(Sound, AR::IAudioSource, AR::IBufferedAudioSource, MF::ISource)
public:
    ORX::Result Read(ORX::SInt64 inFirstFrame, AR::AudioBuffer& outBuffer) override;
    kelmediatypes::TickTime GetDuration() override { return {GetFrameCount(), kAudioRate}; }

    kelmediatypes::FrameRate GetFrameRate() override { return kAudioRate; }
    MF::AudioChannelType GetChannelType() override { return kStereo; }
    ORX::UInt32 GetSampleType() override { return 0; }
    ORX::UInt32 GetKind() override { return 0; }
    AR::IAudioWaveformSourceRef GetWaveformSource() override { return nullptr; }

    // Before anybody reads. False when the file holds no sound.
    bool Open(const kelcore::UTF16String& inPath);

private:
    ORX::SInt64 GetFrameCount() const { return std::ssize(mSamples) / kChannelCount; }

    Samples mSamples;
};
