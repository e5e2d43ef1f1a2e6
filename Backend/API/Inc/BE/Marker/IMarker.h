#pragma once
#include "ORX/Unknown.h"

namespace BE {

// A named point or range in a clip or a sequence.
struct IMarker : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMarker, "f6e655b3-84f6-4bb7-948d-f03fb97f4ba3")
};
using IMarkerRef = ORX::InterfaceRef<IMarker>;

} // namespace BE
