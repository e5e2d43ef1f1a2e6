#pragma once
#include "ORX/Unknown.h"

namespace BE {

// The markers of a clip or a sequence, in order of time.
struct IMarkers : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMarkers, "93405e4d-8cf0-4ad1-8505-edca707fbc00")
};
using IMarkersRef = ORX::InterfaceRef<IMarkers>;

} // namespace BE
