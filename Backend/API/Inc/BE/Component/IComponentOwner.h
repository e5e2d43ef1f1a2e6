#pragma once
#include "BE/Component/IComponentChain.h"

namespace BE {

// An object with effects: a clip on a track, or a track of sound.
struct IComponentOwner : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IComponentOwner, "3ec9d268-7339-421b-b676-8958c672dbdd")
    virtual IComponentChainRef GetComponentChain() const = 0; // empty when it has none
};
using IComponentOwnerRef = ORX::InterfaceRef<IComponentOwner>;

} // namespace BE
