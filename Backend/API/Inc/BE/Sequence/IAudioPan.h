#pragma once
#include "ORX/Unknown.h"

namespace BE {

// The control that a mixer shows for the panner of a track.
enum PanKind : ORX::UInt32 {
    kPanKind_None = 0,     // the same layout, or a mix-down
    kPanKind_Stereo = 1,   // pan or balance
    kPanKind_Surround = 3, // a place in the room
    kPanKind_Direct = 4    // a channel map
};

struct eUnknownChannelType : ORX::Exception {
    eUnknownChannelType() noexcept : Exception("This component has an unrecognized channel type.") {}
};

struct IAudioPan : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioPan, "7b0c5e52-93d4-4c0a-8f6e-2a41d7c9b385")
    virtual PanKind GetPanKind(ORX::UInt32& outDimensions) const = 0;
};
using IAudioPanRef = ORX::InterfaceRef<IAudioPan>;

} // namespace BE
