#pragma once
#include "ORX/Unknown.h"

namespace BE {

// Whatever can be seen: it tells the renderer of the host what has to be drawn anew.
struct IVideoSegments : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IVideoSegments, "dd0d9eea-2665-4332-af1b-8c9e56ece56d")
};
using IVideoSegmentsRef = ORX::InterfaceRef<IVideoSegments>;

} // namespace BE
