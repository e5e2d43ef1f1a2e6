#pragma once
#include "ORX/Unknown.h"

namespace BE {

// The tracks of a sequence for one type of media.
struct ITrackGroup : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ITrackGroup, "ca40c1b8-db43-4842-94df-e6b80fafaf87")
};
using ITrackGroupRef = ORX::InterfaceRef<ITrackGroup>;

} // namespace BE
