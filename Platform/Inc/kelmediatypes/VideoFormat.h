#pragma once
#include <cstdint>

namespace kelmediatypes {

// The width of a pixel by its height. The terms are kept as given.
class PixelAspectRatio {
public:
    constexpr PixelAspectRatio() = default; // kPixelAspectRatio_Unknown
    constexpr PixelAspectRatio(std::uint32_t inNumerator, std::uint32_t inDenominator)
        : mNumerator(inNumerator), mDenominator(inDenominator)
    {}

    constexpr void SetValue(std::uint32_t inNumerator, std::uint32_t inDenominator)
    {
        *this = {inNumerator, inDenominator};
    }
    constexpr std::uint32_t GetNumerator() const { return mNumerator; }
    constexpr std::uint32_t GetDenominator() const { return mDenominator; }

    // 1.0 when a term is zero: callers multiply widths by it.
    constexpr double ToDouble() const { return HasValue() ? double(mNumerator) / mDenominator : 1.0; }

    // The same terms, or the same value: 2:2 equals 1:1.
    friend constexpr bool operator==(PixelAspectRatio a, PixelAspectRatio b)
    {
        if (a.mNumerator == b.mNumerator && a.mDenominator == b.mDenominator) return true;
        return a.HasValue() && b.HasValue() &&
               std::uint64_t(a.mNumerator) * b.mDenominator == std::uint64_t(b.mNumerator) * a.mDenominator;
    }

private:
    constexpr bool HasValue() const { return mNumerator && mDenominator; }

    std::uint32_t mNumerator = 0;
    std::uint32_t mDenominator = 0;
};

inline constexpr PixelAspectRatio kPixelAspectRatio_Unknown;
inline constexpr PixelAspectRatio kPixelAspectRatio_Any{0, 1};
inline constexpr PixelAspectRatio kPixelAspectRatio_Square{1, 1};
inline constexpr PixelAspectRatio kPixelAspectRatio_DVNTSC{10, 11};     // 704 by 480 samples shown as 4:3
inline constexpr PixelAspectRatio kPixelAspectRatio_DVNTSCWide{40, 33}; // the same shown as 16:9

// Files and hosts supply both: every 32-bit code is allowed. Field type 0 is progressive, any other interlaced.
enum FieldType : std::int32_t { kFieldType_Invalid = -1 };
enum RenderQuality : std::int32_t {};

} // namespace kelmediatypes
