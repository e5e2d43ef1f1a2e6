#pragma once
#include "ORX/Types.h"

namespace AR {

struct AudioChannelMix {
    // What of 5.1 sound is heard in stereo and mono: 0 the front, 1 the surrounds too, 2 or more everything.
    static void Set51MixdownType(ORX::UInt32 inType);
    static ORX::UInt32 Get51MixdownType();
};

} // namespace AR
