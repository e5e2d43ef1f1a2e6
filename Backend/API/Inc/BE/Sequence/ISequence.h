#pragma once
#include "ORX/Unknown.h"

namespace BE {

struct ISequence : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ISequence, "f68dcd83-8805-11d5-af2d-9bfa89d4ddd4")
    virtual ORX::UInt32 GetID() const = 0;
};
using ISequenceRef = ORX::InterfaceRef<ISequence>;

} // namespace BE
