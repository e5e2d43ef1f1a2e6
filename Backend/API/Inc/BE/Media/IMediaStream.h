#pragma once
#include "ORX/Unknown.h"

namespace BE::Deprecated {

// The pictures or the sound of a media.
struct IMediaStream : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMediaStream, "228373ce-7619-4bb3-9bf3-15832b224c68")
};
using IMediaStreamRef = ORX::InterfaceRef<IMediaStream>;

} // namespace BE::Deprecated
