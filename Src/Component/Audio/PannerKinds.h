#pragma once
#include <span>

#include "AR/Types.h"
#include "Component/Audio/ParamSpec.h"
#include "Core/Stored.h"

namespace BE {

// A class of panners, as files know it.
struct PannerKind {
    StoredClass stored;
    const char* idName;
    MF::AudioChannelType in, out;
    AR::PanProcessorType type;
    std::span<const ParamSpec> params;
};

class AudioPanProcessor;

// A panner without its parameters.
ORX::InterfaceRef<AudioPanProcessor> CreateBarePanner(const PannerKind& inKind);

const PannerKind& GetPassThroughKind();
AR::PanProcessorType GetPassThroughType(MF::AudioChannelType inType); // mono for a layout that is not known

void RegisterPanProcessorClasses();

} // namespace BE
