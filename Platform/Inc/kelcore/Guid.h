#pragma once
#include <array>
#include <bit>
#include <cstdint>
#include <functional>
#include <string_view>

#include "kelcore/String.h"

namespace kelcore::utility {

struct GUIDData {
    std::uint32_t Data1;
    std::uint16_t Data2, Data3;
    std::uint8_t Data4[8];
};

// A 128-bit identity. All zero means "no value".
class Guid {
public:
    constexpr Guid() = default;
    constexpr explicit Guid(const GUIDData& inData) : mData(inData) {}

    // Reads 8-4-4-4-12 hexadecimal digits in either case, with or without braces. Any other text gives "no value".
    constexpr explicit Guid(std::string_view inText) : mData(Parse(inText)) {}
    constexpr explicit Guid(std::u16string_view inText) : mData(Parse(inText)) {}

    static Guid CreateUnique();

    // The 36 characters in lower case, without braces.
    UTF16String AsString() const;
    UTF8String AsUTF8String() const;

    constexpr const GUIDData& GetGUID() const { return mData; }

    friend constexpr bool operator==(const Guid& a, const Guid& b) { return a.Halves() == b.Halves(); }
    friend constexpr bool operator<(const Guid& a, const Guid& b)      // the order of the lower-case texts
    {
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

    template <class Char>
    static constexpr int HexDigit(Char c)
    {
        if (c >= Char('0') && c <= Char('9')) return int(c - Char('0'));
        if (c >= Char('a') && c <= Char('f')) return int(c - Char('a')) + 10;
        if (c >= Char('A') && c <= Char('F')) return int(c - Char('A')) + 10;
        return -1;
    }

    template <class Char>
    static constexpr GUIDData Parse(std::basic_string_view<Char> inText)
    {
        if (inText.size() == 38 && inText.front() == Char('{') && inText.back() == Char('}')) inText = inText.substr(1, 36);
        if (inText.size() != 36) return {};
        std::uint8_t bytes[16] = {};
        for (std::size_t at = 0, digit = 0; at < 36; ++at) {
            if (at == 8 || at == 13 || at == 18 || at == 23) {
                if (inText[at] != Char('-')) return {};
                continue;
            }
            const int value = HexDigit(inText[at]);
            if (value < 0) return {};
            bytes[digit / 2] = std::uint8_t(bytes[digit / 2] << 4 | value);
            ++digit;
        }
        GUIDData data{std::uint32_t(bytes[0]) << 24 | std::uint32_t(bytes[1]) << 16 | std::uint32_t(bytes[2]) << 8 | bytes[3],
                      std::uint16_t(bytes[4] << 8 | bytes[5]), std::uint16_t(bytes[6] << 8 | bytes[7]), {}};
        for (int i = 0; i < 8; ++i) data.Data4[i] = bytes[8 + i];
        return data;
    }

    GUIDData mData{};
};

} // namespace kelcore::utility

template <>
struct std::hash<kelcore::utility::Guid> {
    std::size_t operator()(const kelcore::utility::Guid& inGuid) const noexcept
    {
        const auto halves = inGuid.Halves();
        return std::size_t((halves[0] ^ halves[1] >> 32 ^ halves[1] << 32) * 0x9E3779B97F4A7C15u);
    }
};
