#pragma once
#include "ORX/Types.h"

namespace AR {

// What of 5.1 sound is heard in stereo and mono. Each takes in the ones before it.
enum MixdownType : ORX::UInt32 { k51Mixdown_Front, k51Mixdown_Surrounds, k51Mixdown_All };

struct AudioChannelMix {
    static void Set51MixdownType(ORX::UInt32 inType); // any other number is k51Mixdown_All
    static ORX::UInt32 Get51MixdownType();
};

} // namespace AR
