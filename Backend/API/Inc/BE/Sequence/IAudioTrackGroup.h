#pragma once
#include "ORX/Unknown.h"

namespace BE {

// What the tracks of sound have besides ITrackGroup: submixes and a master track.
struct IAudioTrackGroup : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioTrackGroup, "9db03e05-7d0f-400a-93e4-c94fa88cdb21")
};
using IAudioTrackGroupRef = ORX::InterfaceRef<IAudioTrackGroup>;

} // namespace BE
