#pragma once
#include "ORX/Unknown.h"

namespace BE {

// A track of sound: one with clips, a submix or the master track. Only the first is an ITrack.
struct IAudioTrack : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioTrack, "cd6f6130-5f22-4e12-9ff5-55bed1dc3ca4")
};
using IAudioTrackRef = ORX::InterfaceRef<IAudioTrack>;

} // namespace BE
