#pragma once
#include "ORX/Unknown.h"

namespace BE {

// A menu of a disc.
struct IDVDMenu : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IDVDMenu, "149fa795-e0cd-488b-84af-45fded2283e5")
};
using IDVDMenuRef = ORX::InterfaceRef<IDVDMenu>;

} // namespace BE
