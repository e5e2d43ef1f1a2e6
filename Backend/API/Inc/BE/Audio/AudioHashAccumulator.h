#pragma once
#include <charconv>
#include <ranges>
#include <type_traits>

#include "ORX/Hash.h"
#include "kelcore/Contract.h"
#include "kelcore/String.h"

namespace BE {

// Collects the bytes that stand for a sound. Their digest names previews in project files, so it has to be the same in
// every run: add no addresses and no structures with padding.
class AudioHashAccumulator {
public:
    void Reserve(std::size_t inSize) { mBytes.reserve(inSize); }

    void AddData(const void* inData, ORX::UInt64 inSize)
    {
        KEL_REQUIRE(inData != NULL || inSize == 0);
        mBytes.Append(inData, inSize);
    }
    // A number, a time, a rate or an ID, as it lies in memory.
    template <class T>
        requires std::is_arithmetic_v<T> || std::has_unique_object_representations_v<T>
    void AddValue(const T& inValue)
    {
        AddData(&inValue, sizeof inValue);
    }
    // The elements of a text or a vector.
    template <std::ranges::contiguous_range Range> void AddRange(const Range& inRange)
    {
        AddData(inRange.data(), inRange.size() * sizeof *inRange.data());
    }
    // Twelve bytes for all that a part has collected, or nothing when that is nothing.
    void AddDigestOf(const AudioHashAccumulator& inPart)
    {
        if (!inPart.IsEmpty()) AddValue(inPart.GetDigest());
    }

    bool IsEmpty() const { return mBytes.empty(); }
    const ORX::HashData& GetBytes() const { return mBytes; }
    ORX::HashValue GetDigest() const // zero when it is empty
    {
        ORX::HashValue digest;
        ORX::MixHash::MixInData(digest, mBytes.data(), mBytes.size());
        return digest;
    }

private:
    ORX::HashData mBytes;
};

// The three words in hexadecimal: "f48ab16d:ab48:0".
inline kelcore::UTF16String MixHashValueToString(const ORX::HashValue& inValue)
{
    kelcore::UTF16String text;
    for (const ORX::UInt32 word : inValue.words) {
        char digits[8];
        if (!text.empty()) text += u':';
        text.append(digits, std::to_chars(digits, std::end(digits), word, 16).ptr);
    }
    return text;
}

} // namespace BE
