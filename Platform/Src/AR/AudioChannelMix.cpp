#include "AR/AudioChannelMix.h"

#include <algorithm>
#include <atomic>

namespace AR {

static std::atomic<ORX::UInt32> s51MixdownType = k51Mixdown_All;

void AudioChannelMix::Set51MixdownType(ORX::UInt32 inType)
{
    s51MixdownType = std::min<ORX::UInt32>(inType, k51Mixdown_All);
}

ORX::UInt32 AudioChannelMix::Get51MixdownType() { return s51MixdownType; }

} // namespace AR
