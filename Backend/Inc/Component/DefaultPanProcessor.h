#pragma once
#include "Component/AudioPanProcessor.h"

namespace BE {

// Lets the sound through as it is, in any layout.
class DefaultPanProcessor final : public AudioPanProcessor {
    ORX_OBJECT(DefaultPanProcessor, AudioPanProcessor)
public:
    static IAudioPanProcessorRef Create(MF::AudioChannelType inType);
    explicit DefaultPanProcessor(const PannerKind& inKind) : AudioPanProcessor(inKind) {}

    AR::PanProcessorType GetPanProcessorType() const override;
    void Serialize(Archive& ar) override;
};

} // namespace BE
