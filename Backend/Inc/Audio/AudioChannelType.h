#pragma once
#include "AR/Types.h"

namespace BE {

// 0 for a layout that is not set or not known.
constexpr std::uint32_t AudioChannelTypeToChannelCount(MF::AudioChannelType inType)
{
    return AR::ChannelCountOf(inType);
}

} // namespace BE
