#pragma once
#include "ORX/Unknown.h"

namespace BE {

// The disc markers of a sequence, in order of time.
struct IDVDMarkers : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IDVDMarkers, "8fff0ac7-0ac6-4772-8169-f2c9450a32f5")
};
using IDVDMarkersRef = ORX::InterfaceRef<IDVDMarkers>;

} // namespace BE
