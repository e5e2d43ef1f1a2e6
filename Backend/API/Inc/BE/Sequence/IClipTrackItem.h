#pragma once
#include "ORX/Unknown.h"

namespace BE {

// A clip on a track.
struct IClipTrackItem : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IClipTrackItem, "21c08393-2973-49e4-bd61-9ce2828d34f9")
};
using IClipTrackItemRef = ORX::InterfaceRef<IClipTrackItem>;

} // namespace BE
