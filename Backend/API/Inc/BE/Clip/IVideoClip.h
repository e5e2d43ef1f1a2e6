#pragma once
#include "ORX/Unknown.h"

namespace BE {

// What a clip of pictures has besides IClip.
struct IVideoClip : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IVideoClip, "b2ee72db-f86a-4559-bd89-4c9c57733dec")
};
using IVideoClipRef = ORX::InterfaceRef<IVideoClip>;

} // namespace BE
