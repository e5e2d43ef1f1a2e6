#pragma once
#include <vector>

#include "AR/AudioProcessor.h"
#include "AR/AudioRenderContext.h"
#include "AR/Types.h"
#include "BE/Core/Action.h"

namespace BE {

class AudioHashAccumulator;

// The component that leads the sound of a track or a send into the channel layout of its target.
struct IAudioPanProcessor : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioPanProcessor, "cd30a025-710b-45b9-b8d5-ca9546e76a3e")

    virtual MF::AudioChannelType GetInputChannelType() const = 0;
    virtual MF::AudioChannelType GetOutputChannelType() const = 0;
    virtual ORX::Result CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                                       AR::IAudioPanProcessorRef& outProcessor) = 0;
    virtual void AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce) = 0;
    virtual void SetChannelTypes(MF::AudioChannelType inInput, MF::AudioChannelType inOutput) = 0; // without undo
    virtual AR::PanProcessorType GetPanProcessorType() const = 0;
};
using IAudioPanProcessorRef = ORX::InterfaceRef<IAudioPanProcessor>;

// A panner into 16 channels. Its assignment names one of them for each input channel, and none twice; an input with a
// higher number is not heard.
struct IDirectAudioPanProcessor : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IDirectAudioPanProcessor, "83dd7a09-e7c1-4985-bf8b-3cd0ce7df65b")

    virtual IActionRef CreateSetChannelAssignAction(const std::vector<ORX::UInt32>& inAssignment) = 0;
    virtual std::vector<ORX::UInt32> GetChannelAssignment() const = 0;
};
using IDirectAudioPanProcessorRef = ORX::InterfaceRef<IDirectAudioPanProcessor>;

} // namespace BE
