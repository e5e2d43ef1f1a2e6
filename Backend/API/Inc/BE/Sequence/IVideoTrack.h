#pragma once
#include "ORX/Unknown.h"

namespace BE {

// Marks a track of pictures.
struct IVideoTrack : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IVideoTrack, "530a140d-6f78-46d2-b3a0-aa54e5b8e307")
};
using IVideoTrackRef = ORX::InterfaceRef<IVideoTrack>;

} // namespace BE
