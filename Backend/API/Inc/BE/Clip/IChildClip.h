#pragma once
#include "ORX/Unknown.h"

namespace BE {

// The use of a master clip on a track. It has a clip of its own.
struct IChildClip : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IChildClip, "7930486f-d0e1-4bb1-b46c-bceb1a036332")
};
using IChildClipRef = ORX::InterfaceRef<IChildClip>;

} // namespace BE
