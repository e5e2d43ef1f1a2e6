#pragma once
#include "ORX/Unknown.h"

namespace BE {

// A stream of an importer, used without a media around it.
struct IMediaStream : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMediaStream, "31f69ed0-54b5-4f74-b6df-73a4fae3148d")
};
using IMediaStreamRef = ORX::InterfaceRef<IMediaStream>;

} // namespace BE
