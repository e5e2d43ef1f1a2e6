#pragma once
#include "BE/Component/IAudioPanProcessor.h"

namespace BE {

// Leads a copy of a track's sound to a submix. Its parameters are volume and mute, then those of its panner.
struct IAudioSendComponent : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioSendComponent, "0165feca-708c-472c-98ca-da9f39d48392")

    virtual ORX::UInt32 GetTargetID() const = 0;         // of the mix track
    virtual ORX::SInt32 GetSendIndex() const = 0;        // among the sends of its track
    virtual IAudioPanProcessorRef GetPanner() const = 0; // may be empty where both have one layout
};
using IAudioSendComponentRef = ORX::InterfaceRef<IAudioSendComponent>;

} // namespace BE
