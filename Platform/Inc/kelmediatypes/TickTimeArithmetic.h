// The inline bodies of TickTime.h, which includes this file in its middle. So whoever begins with this one comes here
// twice, the first time from there: hence the guard below the include.
#include "kelmediatypes/TickTime.h"

#ifndef KELMEDIATYPES_TICKTIMEARITHMETIC_H
#define KELMEDIATYPES_TICKTIMEARITHMETIC_H
#include <bit>
#include <utility>

namespace kelmediatypes {

constexpr FrameRate::FrameRate(double inFramesPerSecond)
{
    if (!(inFramesPerSecond > 0)) return;
    // Rounds down, or whole rates would not survive being cut to an integer; the small addend forgives inexact rates.
    const double ticks = double(kTicksPerSecond) / inFramesPerSecond + 0.00001;
    if (ticks < 0x1p63) mTicksPerFrame = ticks < 1 ? 1 : std::int64_t(ticks);
}

constexpr FrameRate FrameRate::Create(std::int64_t inTicksPerFrame)
{
    FrameRate rate;
    if (inTicksPerFrame > 0) rate.mTicksPerFrame = inTicksPerFrame;
    return rate;
}

namespace detail {

// A finite positive number as mantissa * 2^exponent.
struct BinaryFloat {
    constexpr explicit BinaryFloat(double inNumber)
    {
        const auto bits = std::bit_cast<std::uint64_t>(inNumber);
        const int biased = int(bits >> 52 & 0x7FF);
        mantissa = (bits & 0xFFFFFFFFFFFFF) | std::uint64_t(biased != 0) << 52;
        exponent = (biased ? biased : 1) - 1075;
    }

    std::uint64_t mantissa = 0;
    int exponent = 0;
};

} // namespace detail

constexpr TickTime::TickTime(double inSeconds) : TickTime(Raw(kTicksPerSecond).Scaled(inSeconds)) {}

constexpr TickTime::TickTime(std::int64_t inFrames, const FrameRate& inRate)
{
    if (__builtin_mul_overflow(inFrames, inRate.GetTicksPerFrame(), &mTicks) || mTicks > kMaxTicks ||
        mTicks < -kMaxTicks)
        *this = Limit(inFrames < 0);
}

constexpr TickTime TickTime::TicksToTime(std::int64_t inTicks)
{
    return Raw(inTicks > kMaxTicks ? kMaxTicks : inTicks < -kMaxTicks ? kLeastTicks : inTicks);
}

constexpr double TickTime::ToSeconds() const { return *this / Raw(kTicksPerSecond); }

constexpr std::int64_t TickTime::ToFrame64(const FrameRate& inRate) const
{
    return inRate.GetTicksPerFrame() ? mTicks / inRate.GetTicksPerFrame() : 0;
}

constexpr std::int32_t TickTime::ToFrame32(const FrameRate& inRate) const
{
    using Limits = std::numeric_limits<std::int32_t>;
    const std::int64_t frame = ToFrame64(inRate);
    return frame > Limits::max() ? Limits::max() : frame < Limits::min() ? Limits::min() : std::int32_t(frame);
}

constexpr TickTime& TickTime::AddFrames(std::int64_t inFrames, const FrameRate& inRate)
{
    return *this += TickTime(inFrames, inRate);
}

constexpr TickTime& TickTime::AlignToFrame(const FrameRate& inRate)
{
    if (inRate.GetTicksPerFrame()) mTicks -= mTicks % inRate.GetTicksPerFrame();
    return *this;
}

constexpr TickTime& TickTime::operator+=(TickTime inOther)
{
    if (__builtin_add_overflow(mTicks, inOther.mTicks, &mTicks)) *this = Limit(inOther.mTicks < 0);
    return *this;
}

constexpr TickTime& TickTime::operator-=(TickTime inOther)
{
    if (__builtin_sub_overflow(mTicks, inOther.mTicks, &mTicks)) *this = Limit(inOther.mTicks > 0);
    return *this;
}

template <class Number>
constexpr TickTime TickTime::Times(Number inFactor) const
{
    std::int64_t product = 0;
    return __builtin_mul_overflow(mTicks, inFactor, &product) ? Limit((mTicks < 0) != (inFactor < 0)) : Raw(product);
}

template <class Number>
constexpr TickTime TickTime::Over(Number inDivisor) const
{
    if (inDivisor == 0) return mTicks ? Limit(mTicks < 0) : *this;
    if (!std::in_range<std::int64_t>(inDivisor)) return TickTime();
    if (std::int64_t(inDivisor) == -1) return -*this;
    return Raw(mTicks / std::int64_t(inDivisor));
}

constexpr TickTime TickTime::Limited(unsigned __int128 inMagnitude, bool inNegative)
{
    if (inMagnitude > std::uint64_t(kMaxTicks)) return Limit(inNegative);
    return Raw(inNegative ? -std::int64_t(inMagnitude) : std::int64_t(inMagnitude));
}

constexpr TickTime TickTime::Scaled(double inFactor) const
{
    if (inFactor == 1.0) return *this;
    if (!mTicks || inFactor != inFactor) return TickTime();
    const bool negative = (mTicks < 0) != (inFactor < 0);
    const double factor = inFactor < 0 ? -inFactor : inFactor;
    if (factor >= 0x1p62) return Limit(negative);

    const detail::BinaryFloat parts(factor);
    const auto product = static_cast<unsigned __int128>(Magnitude()) * parts.mantissa; // below 2^117
    if (parts.exponent >= 0) return Limited(product << parts.exponent, negative);
    if (parts.exponent < -118) return TickTime();
    const int shift = -parts.exponent;
    return Limited((product + (static_cast<unsigned __int128>(1) << (shift - 1))) >> shift, negative);
}

constexpr TickTime TickTime::ScaledDown(double inDivisor) const
{
    if (inDivisor == 1.0) return *this;
    if (!mTicks || inDivisor != inDivisor) return TickTime();
    const bool negative = (mTicks < 0) != (inDivisor < 0);
    const double divisor = inDivisor < 0 ? -inDivisor : inDivisor;
    if (divisor > 0x1p64) return TickTime();

    const detail::BinaryFloat parts(divisor);
    const std::uint64_t ticks = Magnitude();
    const int up = parts.exponent < 0 ? -parts.exponent : 0;
    const int down = parts.exponent < 0 ? 0 : parts.exponent;
    if (!parts.mantissa || std::bit_width(ticks) + up > 115) return Limit(negative); // a quotient above 2^61
    const auto dividend = static_cast<unsigned __int128>(ticks) << up;
    const auto whole = static_cast<unsigned __int128>(parts.mantissa) << down;
    return Limited((dividend + whole / 2) / whole, negative);
}

constexpr double operator/(TickTime a, TickTime b)
{
    constexpr std::int64_t kExact = std::int64_t(1) << 53;
    if (!b.mTicks) {
        using Limits = std::numeric_limits<double>;
        return !a.mTicks ? Limits::quiet_NaN() : a.mTicks < 0 ? -Limits::infinity() : Limits::infinity();
    }
    if (a.Magnitude() <= kExact && b.Magnitude() <= kExact) return double(a.mTicks) / double(b.mTicks);
    return double(static_cast<long double>(a.mTicks) / static_cast<long double>(b.mTicks));
}

} // namespace kelmediatypes

#endif
