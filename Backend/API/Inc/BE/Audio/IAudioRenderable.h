#pragma once
#include "ORX/Unknown.h"

namespace BE {

// Whatever can be heard: it makes a renderer of its sound.
struct IAudioRenderable : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioRenderable, "e2520795-ed7e-45f4-b5a7-ab94c457e375")
};
using IAudioRenderableRef = ORX::InterfaceRef<IAudioRenderable>;

} // namespace BE
