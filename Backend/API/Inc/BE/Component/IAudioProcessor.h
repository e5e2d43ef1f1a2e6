#pragma once
#include "AR/AudioProcessor.h"
#include "AR/AudioRenderContext.h"

namespace BE {

class AudioHashAccumulator;

// What a component of an audio chain gives to a render. The host's audio plug-ins answer it too.
struct IAudioProcessor : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioProcessor, "d80fe9e2-804f-4735-bcd3-b489bbe08bc4")

    virtual ORX::UInt32 GetDelay() = 0; // in samples

    // AR::kResult_TakesNoPart says that the render goes on without it.
    virtual ORX::Result CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                                       AR::IAudioProcessorRef& outProcessor) = 0;

    // What sounds different appends different bytes.
    virtual void AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce) = 0;
};
using IAudioProcessorRef = ORX::InterfaceRef<IAudioProcessor>;

} // namespace BE
