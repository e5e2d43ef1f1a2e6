#pragma once
#include <span>

#include "ORX/Hash.h"

namespace BE {

// Stands beside every binary value of a document.
inline ORX::UInt32 Checksum(std::span<const ORX::UInt8> inData)
{
    ORX::UInt64 sum = ~ORX::UInt64(0);
    for (const ORX::UInt8 byte : inData) sum = sum << 8 ^ ORX::CRCHashValue::sCRCTable[byte ^ sum >> 56];
    return ORX::UInt32(sum);
}

} // namespace BE
