#pragma once
#include "ORX/Unknown.h"

namespace BE {

// What a user imported: a clip for each stream of a media, or for each kind of track of a sequence.
struct IMasterClip : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMasterClip, "7f6e7a11-fa80-474e-9aeb-aec063c182d5")
};
using IMasterClipRef = ORX::InterfaceRef<IMasterClip>;

} // namespace BE
