#pragma once
#include "ORX/Unknown.h"

namespace BE::Deprecated {

// A media file with its streams.
struct IMedia : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMedia, "95a86aec-2884-4dda-8b60-777c1551cecb")
};
using IMediaRef = ORX::InterfaceRef<IMedia>;

} // namespace BE::Deprecated
