#pragma once
#include "ORX/Unknown.h"

namespace BE {

// What a clip plays: a stream of a media, or a sequence.
struct IContent : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IContent, "e54e8709-5023-4793-a362-7bbfa02f2c8b")
};
using IContentRef = ORX::InterfaceRef<IContent>;

} // namespace BE
