/*
 * Holds a 128-bit identity as a value that can be parsed, compared, ordered and hashed. Both text
 * constructors go through ParseGuid, which is constexpr, so an identity can be a compile-time
 * constant. Failure is not reported: malformed text gives the same all-zero value as the default
 * constructor. Equality and the hash read the sixteen bytes as two 64-bit halves, while ordering
 * goes field by field.
 */
#pragma once
#include <array>
#include <bit>
#include <cstdint>
#include <functional>
#include <string_view>
#include <type_traits>

#include "kelcore/String.h"

namespace kelcore::utility {

struct GUIDData {
    std::uint32_t Data1;
    std::uint16_t Data2, Data3;
    std::uint8_t Data4[8];
};

namespace detail {

// Where the two digits of each byte stand in the text.
inline constexpr std::uint8_t kByteInText[16] = {0, 2, 4, 6, 9, 11, 14, 16, 19, 21, 24, 26, 28, 30, 32, 34};

inline constexpr auto kHexValues = [] {
    std::array<std::int8_t, 128> values{};
    values.fill(-1);
    for (int i = 0; i < 10; ++i) values['0' + i] = std::int8_t(i);
    for (int i = 0; i < 6; ++i) values['a' + i] = values['A' + i] = std::int8_t(10 + i);
    return values;
}();

template <class Char>
constexpr int HexValue(Char inDigit)
{
    // Plain char may be signed: without the cast a byte such as 0xC3 would be negative, pass the
    // test below and index before the table.
    const auto code = std::make_unsigned_t<Char>(inDigit);
    return code < 128 ? kHexValues[code] : -1;
}

template <class Char>
constexpr GUIDData ParseGuid(std::basic_string_view<Char> inText)
{
    if (inText.size() == 38 && inText.front() == Char('{') && inText.back() == Char('}')) inText = inText.substr(1, 36);
    if (inText.size() != 36) return {};
    for (const std::size_t at : {8, 13, 18, 23})
        if (inText[at] != Char('-')) return {};
    std::uint8_t bytes[16] = {};
    int all = 0; // negative once a character is no digit
    for (std::size_t i = 0; i < 16; ++i) {
        const int high = HexValue(inText[kByteInText[i]]);
        const int low = HexValue(inText[kByteInText[i] + 1]);
        // -1 has every bit set, so one bad digit keeps the sign bit in all to the end; the bytes
        // stored meanwhile are thrown away below.
        all |= high | low;
        bytes[i] = std::uint8_t(high << 4 | low);
    }
    if (all < 0) return {};
    // The text has the highest byte first: 00112233 becomes 0x00112233 in Data1 whatever the byte
    // order of the machine.
    GUIDData data{std::uint32_t(bytes[0]) << 24 | std::uint32_t(bytes[1]) << 16 | std::uint32_t(bytes[2]) << 8 |
                      bytes[3],
                  std::uint16_t(bytes[4] << 8 | bytes[5]),
                  std::uint16_t(bytes[6] << 8 | bytes[7]),
                  {}};
    for (int i = 0; i < 8; ++i) data.Data4[i] = bytes[8 + i];
    return data;
}

} // namespace detail

// A 128-bit identity. All zero means "no value".
class Guid {
public:
    constexpr Guid() = default;
    constexpr explicit Guid(const GUIDData& inData) : mData(inData) {}

    // Reads 8-4-4-4-12 hexadecimal digits in either case, with or without braces. Any other text gives "no value".
    constexpr explicit Guid(std::string_view inText) : mData(detail::ParseGuid(inText)) {}
    constexpr explicit Guid(std::u16string_view inText) : mData(detail::ParseGuid(inText)) {}

    static Guid CreateUnique();

    // The 36 characters in lower case, without braces.
    UTF16String AsString() const;
    UTF8String AsUTF8String() const;

    constexpr const GUIDData& GetGUID() const { return mData; }

    friend constexpr bool operator==(const Guid& a, const Guid& b) { return a.Halves() == b.Halves(); }
    friend constexpr bool operator<(const Guid& a, const Guid& b) // the order of the lower-case texts
    {
        // Halves cannot serve here: on a little-endian machine the low byte of Data1 comes first
        // in memory, so comparing halves would not follow the text.
        if (a.mData.Data1 != b.mData.Data1) return a.mData.Data1 < b.mData.Data1;
        if (a.mData.Data2 != b.mData.Data2) return a.mData.Data2 < b.mData.Data2;
        if (a.mData.Data3 != b.mData.Data3) return a.mData.Data3 < b.mData.Data3;
        for (int i = 0; i < 8; ++i)
            if (a.mData.Data4[i] != b.mData.Data4[i]) return a.mData.Data4[i] < b.mData.Data4[i];
        return false;
    }

private:
    friend struct std::hash<Guid>;

    constexpr std::array<std::uint64_t, 2> Halves() const { return std::bit_cast<std::array<std::uint64_t, 2>>(mData); }

    GUIDData mData{};
};

} // namespace kelcore::utility

template <>
struct std::hash<kelcore::utility::Guid> {
    std::size_t operator()(const kelcore::utility::Guid& inGuid) const noexcept
    {
        const auto halves = inGuid.Halves();
        // Swapping the 32-bit halves of the second word keeps two equal words from always
        // cancelling to zero. The multiplication then carries low bits upward.
        return std::size_t((halves[0] ^ halves[1] >> 32 ^ halves[1] << 32) * 0x9E3779B97F4A7C15u);
    }
};
