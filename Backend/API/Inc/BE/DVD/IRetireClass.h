#pragma once
#include "ORX/Unknown.h"

namespace BE {

// What is retired is out of use for now, and may let go of what it can get again.
struct IRetireClass : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IRetireClass, "ac5d6870-f154-473d-afb2-2086ebe0560d")
    virtual void Retire() = 0;
    virtual void Unretire() = 0;
};
using IRetireClassRef = ORX::InterfaceRef<IRetireClass>;

} // namespace BE
