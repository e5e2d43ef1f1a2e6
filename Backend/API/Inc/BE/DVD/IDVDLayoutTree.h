#pragma once
#include "ORX/Unknown.h"

namespace BE {

// The menus of the disc that is made of a sequence.
struct IDVDLayoutTree : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IDVDLayoutTree, "6c0f6d52-93b7-4a7e-8f1c-52d0b4e7a913")
};
using IDVDLayoutTreeRef = ORX::InterfaceRef<IDVDLayoutTree>;

} // namespace BE
