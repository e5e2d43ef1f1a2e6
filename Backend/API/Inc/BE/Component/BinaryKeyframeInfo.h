#pragma once
#include <map>

#include "MF/Types.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

// The keyframes of a parameter as the blocks of bytes that an old project holds.
struct BinaryKeyframeInfo {
    kelmediatypes::TickTime startTime;
    MF::BinaryData startValue;
    std::map<kelmediatypes::TickTime, MF::BinaryData> keyframes;
};

} // namespace BE
