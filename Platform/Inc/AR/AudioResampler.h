#pragma once
#include "AR/AudioBuffer.h"
#include "ORX/Unknown.h"
#include "kelmediatypes/TickTime.h"
#include "kelmediatypes/VideoFormat.h"

namespace AR {

// Brings a stream of sound from one rate to another. However the stream is cut into blocks, the samples are the same.
struct IAudioResamplerSpecialized : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioResamplerSpecialized, "2f47bb80-3f63-4547-a9ab-cf8ea2b77654")
    virtual ORX::UInt32 GetInputFrameCount(ORX::UInt32 inOutputFrames) = 0; // for the next block

    // Input beyond the samples or channels that are there counts as silence.
    virtual void Resample(const AudioBuffer& inInput, AudioBuffer& outOutput, ORX::UInt32 inInputFrames,
                          ORX::UInt32 inOutputFrames) = 0;
};
using IAudioResamplerSpecializedRef = ORX::InterfaceRef<IAudioResamplerSpecialized>;

// The same, for rates that are given later. A second SetUp starts a new stream.
struct IAudioResampler : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioResampler, "110082ce-04de-4fc2-8868-b29e2f998a2f")
    virtual void SetUp(const kelmediatypes::FrameRate& inSource, const kelmediatypes::FrameRate& inTarget,
                       ORX::UInt32 inChannels, bool inFlag) = 0;
    virtual ORX::UInt32 GetInputFrameCount(ORX::UInt32 inOutputFrames) = 0;
    virtual void Resample(const AudioBuffer& inInput, AudioBuffer& outOutput, ORX::UInt32 inInputFrames,
                          ORX::UInt32 inOutputFrames) = 0;
};
using IAudioResamplerRef = ORX::InterfaceRef<IAudioResampler>;

struct AudioResamplerFactory {
    // Empty when a rate is zero.
    static IAudioResamplerSpecializedRef CreateSpecializedResampler(const kelmediatypes::FrameRate& inSource,
                                                                    const kelmediatypes::FrameRate& inTarget,
                                                                    ORX::UInt32 inChannels);
    static IAudioResamplerRef CreateAudioResampler(kelmediatypes::RenderQuality inQuality);
};

} // namespace AR
