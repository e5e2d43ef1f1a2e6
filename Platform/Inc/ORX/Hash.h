#pragma once
#include <compare>
#include <cstddef>
#include <vector>

#include "ORX/Types.h"

namespace ORX {

struct HashValue {
    UInt32 words[3] = {0, 0, 0};
    auto operator<=>(const HashValue&) const = default;
};

class HashData : public std::vector<std::byte> {
public:
    void Append(const void* inData, std::size_t inSize);
};

// Folds byte blocks into a 96-bit value and counts their bytes.
class MixHash {
public:
    HashValue value;
    UInt32 count = 0;

    void Add(const void* inData, std::size_t inSize) noexcept
    {
        count += UInt32(inSize);
        MixInData(value, inData, inSize);
    }

    // Part of the file format: preview IDs and render identity texts in project files are made with it.
    // Little-endian machines only.
    static void MixInData(HashValue& ioValue, const void* inData, std::size_t inSize) noexcept;
};

struct CRCHashValue {
    // The checksum table of binary values in project files.
    static const UInt8 sCRCTable[256];
};

} // namespace ORX
