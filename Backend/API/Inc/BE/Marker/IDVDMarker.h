#pragma once
#include "ORX/Unknown.h"

namespace BE {

// A point of a sequence that a disc can jump to.
struct IDVDMarker : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IDVDMarker, "515707ff-38c2-4780-a7c9-d51541d10ff4")
};
using IDVDMarkerRef = ORX::InterfaceRef<IDVDMarker>;

} // namespace BE
