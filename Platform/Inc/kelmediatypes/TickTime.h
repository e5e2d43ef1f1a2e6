#pragma once
#include <compare>
#include <concepts>
#include <cstdint>
#include <limits>

namespace kelmediatypes {

// Divides evenly by every standard rate below: each frame and each sample of them is a whole number of ticks.
inline constexpr std::int64_t kTicksPerSecond = 254016000000;

// Kept as ticks per frame.
class FrameRate {
public:
    constexpr FrameRate() = default; // kFrameRate_Zero

    // The rate that the value stands for, even when its last digits are off. What is no rate gives the zero rate.
    constexpr explicit FrameRate(double inFramesPerSecond);

    static constexpr FrameRate Create(std::int64_t inTicksPerFrame);

    constexpr std::int64_t GetTicksPerFrame() const { return mTicksPerFrame; }
    constexpr double GetValue() const
    {
        return mTicksPerFrame ? double(kTicksPerSecond) / double(mTicksPerFrame) : 0.0;
    }

    friend constexpr bool operator==(FrameRate, FrameRate) = default;

    // By speed: a higher rate is greater, and zero, whose predecessor is the largest unsigned number, is the lowest.
    friend constexpr std::strong_ordering operator<=>(FrameRate a, FrameRate b)
    {
        return std::uint64_t(b.mTicksPerFrame) - 1 <=> std::uint64_t(a.mTicksPerFrame) - 1;
    }

private:
    std::int64_t mTicksPerFrame = 0;
};

// A point in time or a duration. Results that 64 bits cannot hold become kTime_Max or kTime_Min.
class TickTime {
public:
    constexpr TickTime() = default;                                     // zero
    constexpr explicit TickTime(double inSeconds);                      // the nearest tick
    constexpr TickTime(std::int64_t inFrames, const FrameRate& inRate); // kTime_Min to kTime_Max

    // For stored ticks: a count above kTime_Max becomes kTime_Max, one below kTime_Min becomes kTime_Invalid.
    static constexpr TickTime TicksToTime(std::int64_t inTicks);

    constexpr std::int64_t GetTicks() const { return mTicks; }
    constexpr double ToSeconds() const;

    // Whole frames, cut toward zero. A zero rate has none.
    constexpr std::int64_t ToFrame64(const FrameRate& inRate) const;
    constexpr std::int32_t ToFrame32(const FrameRate& inRate) const; // limited to 32 bits

    // Both change this time; a zero rate leaves it alone. Aligning goes toward zero, also for negative times.
    constexpr TickTime& AddFrames(std::int64_t inFrames, const FrameRate& inRate);
    constexpr TickTime& AlignToFrame(const FrameRate& inRate);

    friend constexpr auto operator<=>(TickTime, TickTime) = default;

    constexpr TickTime operator-() const { return TickTime() - *this; }
    constexpr TickTime& operator+=(TickTime inOther);
    constexpr TickTime& operator-=(TickTime inOther);
    friend constexpr TickTime operator+(TickTime a, TickTime b) { return a += b; }
    friend constexpr TickTime operator-(TickTime a, TickTime b) { return a -= b; }

    // Integer arithmetic; a quotient is cut toward zero.
    template <std::integral Number> friend constexpr TickTime operator*(TickTime inTime, Number inFactor)
    {
        return inTime.Times(inFactor);
    }
    template <std::integral Number> friend constexpr TickTime operator*(Number inFactor, TickTime inTime)
    {
        return inTime.Times(inFactor);
    }
    template <std::integral Number> friend constexpr TickTime operator/(TickTime inTime, Number inDivisor)
    {
        return inTime.Over(inDivisor);
    }

    // The exact real result, rounded to the nearest tick. Plain double arithmetic would lose ticks after ten hours.
    template <std::floating_point Number> friend constexpr TickTime operator*(TickTime inTime, Number inFactor)
    {
        return inTime.Scaled(double(inFactor));
    }
    template <std::floating_point Number> friend constexpr TickTime operator*(Number inFactor, TickTime inTime)
    {
        return inTime.Scaled(double(inFactor));
    }
    template <std::floating_point Number> friend constexpr TickTime operator/(TickTime inTime, Number inDivisor)
    {
        return inTime.ScaledDown(double(inDivisor));
    }

    friend constexpr double operator/(TickTime a, TickTime b);

private:
    static constexpr std::int64_t kMaxTicks = 9009000 * kTicksPerSecond;
    static constexpr std::int64_t kLeastTicks = std::numeric_limits<std::int64_t>::min();

    static constexpr TickTime Raw(std::int64_t inTicks)
    {
        TickTime time;
        time.mTicks = inTicks;
        return time;
    }
    static constexpr TickTime Limit(bool inNegative) { return Raw(inNegative ? -kMaxTicks : kMaxTicks); }
    static constexpr TickTime Limited(unsigned __int128 inMagnitude, bool inNegative);

    constexpr std::uint64_t Magnitude() const { return mTicks < 0 ? 0 - std::uint64_t(mTicks) : std::uint64_t(mTicks); }
    template <class Number> constexpr TickTime Times(Number inFactor) const;
    template <class Number> constexpr TickTime Over(Number inDivisor) const;
    constexpr TickTime Scaled(double inFactor) const;
    constexpr TickTime ScaledDown(double inDivisor) const;

    std::int64_t mTicks = 0;
};

} // namespace kelmediatypes

#include "kelmediatypes/TickTimeArithmetic.h"

namespace kelmediatypes {

inline constexpr TickTime kTime_Zero;

// A whole number of seconds and of frames at every standard rate, and low enough that spans between the two limits
// do not overflow. kTime_Min is exactly its negation.
inline constexpr TickTime kTime_Max = TickTime::TicksToTime(std::numeric_limits<std::int64_t>::max());
inline constexpr TickTime kTime_Min = -kTime_Max;

// An unset time, below all others.
inline constexpr TickTime kTime_Invalid = TickTime::TicksToTime(std::numeric_limits<std::int64_t>::min());

inline constexpr FrameRate kFrameRate_Zero;
inline constexpr FrameRate kFrameRate_Video10 = FrameRate::Create(25401600000);
inline constexpr FrameRate kFrameRate_Video12 = FrameRate::Create(21168000000);
inline constexpr FrameRate kFrameRate_Video12_5 = FrameRate::Create(20321280000);
inline constexpr FrameRate kFrameRate_Video15 = FrameRate::Create(16934400000);
inline constexpr FrameRate kFrameRate_23976 = FrameRate::Create(10594584000); // 24000/1001
inline constexpr FrameRate kFrameRate_Film24 = FrameRate::Create(10584000000);
inline constexpr FrameRate kFrameRate_VideoPAL = FrameRate::Create(10160640000);
inline constexpr FrameRate kFrameRate_VideoNTSC = FrameRate::Create(8475667200); // 30000/1001
inline constexpr FrameRate kFrameRate_Video30 = FrameRate::Create(8467200000);
inline constexpr FrameRate kFrameRate_VideoPAL_HD = FrameRate::Create(5080320000);
inline constexpr FrameRate kFrameRate_VideoNTSC_HD = FrameRate::Create(4237833600); // 60000/1001
inline constexpr FrameRate kFrameRate_Video60 = FrameRate::Create(4233600000);
inline constexpr FrameRate kFrameRate_Video100 = FrameRate::Create(2540160000);
inline constexpr FrameRate kFrameRate_Video1000 = FrameRate::Create(254016000);
inline constexpr FrameRate kFrameRate_Audio8000 = FrameRate::Create(31752000);
inline constexpr FrameRate kFrameRate_Audio11025 = FrameRate::Create(23040000);
inline constexpr FrameRate kFrameRate_Audio22050 = FrameRate::Create(11520000);
inline constexpr FrameRate kFrameRate_Audio32000 = FrameRate::Create(7938000);
inline constexpr FrameRate kFrameRate_Audio44100 = FrameRate::Create(5760000);
inline constexpr FrameRate kFrameRate_Audio48000 = FrameRate::Create(5292000);
inline constexpr FrameRate kFrameRate_Audio88200 = FrameRate::Create(2880000);
inline constexpr FrameRate kFrameRate_Audio96000 = FrameRate::Create(2646000);
inline constexpr FrameRate kFrameRate_Audio192000 = FrameRate::Create(1323000);

} // namespace kelmediatypes
