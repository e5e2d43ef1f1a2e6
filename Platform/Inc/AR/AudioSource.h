#pragma once
#include "AR/AudioBuffer.h"
#include "AR/Types.h"
#include "ORX/Unknown.h"
#include "kelmediatypes/TickTime.h"

namespace AR {

// Where the picture of a source's sound comes from. The same object answers IAudioWaveformGenerator.
struct IAudioWaveformSource : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioWaveformSource, "0753b906-4cea-4163-9f3a-2fc8de947ec0")
    virtual void SetSpeed(double inSpeed) = 0;
    virtual void SetSingleChannel(ORX::SInt32 inChannel) = 0; // -1: all
};
using IAudioWaveformSourceRef = ORX::InterfaceRef<IAudioWaveformSource>;

// The sound of a file, as the host opened it. The object also answers MF::ISource and IBufferedAudioSource.
struct IAudioSource : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioSource, "0D2E0151-F02D-4F33-A9B0-61457EEBDED4")
    virtual kelmediatypes::FrameRate GetFrameRate() = 0;
    virtual MF::AudioChannelType GetChannelType() = 0;
    virtual ORX::UInt32 GetSampleType() = 0;
    virtual IAudioWaveformSourceRef GetWaveformSource() = 0; // without one its waveforms are flat
};
using IAudioSourceRef = ORX::InterfaceRef<IAudioSource>;

// Reads sound at the source's own rate and with its own channels. Several threads may read at once.
struct IBufferedAudioSource : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IBufferedAudioSource, "e01909ee-b9cd-4a7d-9d35-47d117b805fa")
    // Fills every sample of the buffer; what lies outside the file is silent. The engine reads up to 20 ms beyond the
    // end. A failure there can silence a whole take, so return one only further on.
    virtual ORX::Result Read(ORX::SInt64 inFirstFrame, AudioBuffer& outBuffer) = 0;
};
using IBufferedAudioSourceRef = ORX::InterfaceRef<IBufferedAudioSource>;

// A source whose sound can be fetched before it is needed.
struct IAsyncAudioSource : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAsyncAudioSource, "b95b65fe-fc4a-46a8-acfc-8798ab1688b6")
    // Returns when the samples are there.
    virtual ORX::Result Prefetch(const kelmediatypes::TickTime& inStart, ORX::UInt64 inFrames) = 0;
};
using IAsyncAudioSourceRef = ORX::InterfaceRef<IAsyncAudioSource>;

} // namespace AR
