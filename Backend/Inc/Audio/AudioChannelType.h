#pragma once
#include "MF/Types.h"

namespace BE {

// 0 for a layout that is not set or not known.
constexpr std::uint32_t AudioChannelTypeToChannelCount(MF::AudioChannelType inType)
{
    switch (inType) {
    case MF::kAudioChannelType_Mono: return 1;
    case MF::kAudioChannelType_Stereo: return 2;
    case MF::kAudioChannelType_51: return 6;
    case MF::kAudioChannelType_16: return 16;
    default: return 0;
    }
}

} // namespace BE
