#include "ORX/Hash.h"

#include <algorithm>
#include <cstring>

namespace ORX {

void HashData::Append(const void* inData, std::size_t inSize)
{
    const auto* const bytes = static_cast<const std::byte*>(inData);
    insert(end(), bytes, bytes + inSize);
}

void MixHash::MixInData(HashValue& ioValue, const void* inData, std::size_t inSize) noexcept
{
    if (!inSize) return;
    constexpr UInt64 kA = 0x9E3779B97F4A7C15u, kB = 0xC2B2AE3D27D4EB4Fu;
    UInt64 a = ioValue.words[0] | UInt64(ioValue.words[1]) << 32;
    UInt64 b = ioValue.words[2] | UInt64(inSize) << 32;
    const auto mix = [&](UInt64 in) {
        a = (a ^ in) * kA;
        a ^= a >> 32;
        b = (b ^ a) * kB;
        b ^= b >> 29;
    };
    for (std::size_t at = 0; at < inSize; at += 8) {
        UInt64 block = 0;
        std::memcpy(&block, static_cast<const char*>(inData) + at, std::min<std::size_t>(8, inSize - at));
        mix(block);
    }
    mix(b);
    ioValue = {{UInt32(a), UInt32(a >> 32), UInt32(b)}};
}

// CRC-8 of each byte, polynomial 0x07. Files made by other builds were checked with a table that is not known;
// once it is, its bytes go here and nothing else changes.
const UInt8 CRCHashValue::sCRCTable[256] = {
    0,   7,   14,  9,   28,  27,  18,  21,  56,  63,  54,  49,  36,  35,  42,  45,  112, 119, 126, 121, 108, 107,
    98,  101, 72,  79,  70,  65,  84,  83,  90,  93,  224, 231, 238, 233, 252, 251, 242, 245, 216, 223, 214, 209,
    196, 195, 202, 205, 144, 151, 158, 153, 140, 139, 130, 133, 168, 175, 166, 161, 180, 179, 186, 189, 199, 192,
    201, 206, 219, 220, 213, 210, 255, 248, 241, 246, 227, 228, 237, 234, 183, 176, 185, 190, 171, 172, 165, 162,
    143, 136, 129, 134, 147, 148, 157, 154, 39,  32,  41,  46,  59,  60,  53,  50,  31,  24,  17,  22,  3,   4,
    13,  10,  87,  80,  89,  94,  75,  76,  69,  66,  111, 104, 97,  102, 115, 116, 125, 122, 137, 142, 135, 128,
    149, 146, 155, 156, 177, 182, 191, 184, 173, 170, 163, 164, 249, 254, 247, 240, 229, 226, 235, 236, 193, 198,
    207, 200, 221, 218, 211, 212, 105, 110, 103, 96,  117, 114, 123, 124, 81,  86,  95,  88,  77,  74,  67,  68,
    25,  30,  23,  16,  5,   2,   11,  12,  33,  38,  47,  40,  61,  58,  51,  52,  78,  73,  64,  71,  82,  85,
    92,  91,  118, 113, 120, 127, 106, 109, 100, 99,  62,  57,  48,  55,  34,  37,  44,  43,  6,   1,   8,   15,
    26,  29,  20,  19,  174, 169, 160, 167, 178, 181, 188, 187, 150, 145, 152, 159, 138, 141, 132, 131, 222, 217,
    208, 215, 194, 197, 204, 203, 230, 225, 232, 239, 250, 253, 244, 243,
};

} // namespace ORX
