#pragma once
#include "ORX/Types.h"

namespace AR {

// What of 5.1 sound is heard in stereo, and its level there. Each takes in the ones before it. Mono is the mean of both
// sides.
enum MixdownType : ORX::UInt32 {
    k51Mixdown_Front,     // left and right as they are, and the centre on both sides at 0.7071
    k51Mixdown_Surrounds, // each surround on its side at 0.7071
    k51Mixdown_All        // the LFE on both sides at 0.5
};

struct AudioChannelMix {
    static void Set51MixdownType(ORX::UInt32 inType); // any other number is k51Mixdown_All
    static ORX::UInt32 Get51MixdownType();
};

} // namespace AR
