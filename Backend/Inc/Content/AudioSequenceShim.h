#pragma once
#include <array>
#include <mutex>

#include "AR/AudioWaveform.h"
#include "BE/Sequence/ISequence.h"

namespace BE {

inline constexpr ORX::UInt32 kMulticamCameraCount = 4;

class AudioSequenceShim;
using AudioSequenceShimRef = ORX::InterfaceRef<AudioSequenceShim>;

// Holds the waveforms of a sequence for as long as some content nests it. Its track group refers to them weakly,
// because they hold the track group.
class AudioSequenceShim final : public ORX::IWeakReferenceCapable {
    ORX_BROKERED_OBJECT(AudioSequenceShim, ORX::IWeakReferenceCapable, AudioSequenceShim)
    ORX_INTERFACE_ID(AudioSequenceShim, "a29b4dd0-bb7e-4513-b894-eaac01e1400b")

    static AudioSequenceShimRef GetForSequence(const ISequenceRef& inSequence); // the one that lives, or a new one
    explicit AudioSequenceShim(const ISequenceRef& inSequence) : mSequence(inSequence) {}
    ~AudioSequenceShim() override;

    // An empty reference lets go of the one before.
    void SetMixWaveform(AR::IAudioWaveformGeneratorRef inWaveform);
    void SetMulticamWaveform(ORX::UInt64 inIndex, AR::IAudioWaveformGeneratorRef inWaveform);

private:
    const ISequenceRef mSequence;
    std::mutex mLock; // previews are rendered on other threads
    AR::IAudioWaveformGeneratorRef mMixWaveform;
    std::array<AR::IAudioWaveformGeneratorRef, kMulticamCameraCount> mMulticamWaveforms;
};

} // namespace BE
