#pragma once
#include "ORX/Unknown.h"

namespace BE {

// A track of a sequence.
struct ITrack : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ITrack, "1cc73549-5f9c-4cd7-92e1-e0976799e77a")
};
using ITrackRef = ORX::InterfaceRef<ITrack>;

} // namespace BE
