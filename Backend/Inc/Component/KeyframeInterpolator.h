#pragma once
#include <limits>

#include "MF/Bezier.h"

namespace BE {

// How much of the way to the next value is covered at the fraction u of a segment that is no Bezier one.
double ShapeFraction(ORX::UInt32 inMode, double u);

// What a value type makes of a computed value.
enum class Rounding { kNone, kToFloat, kTowardZero };

template <class T>
constexpr Rounding kRoundingOf = std::is_integral_v<T>      ? Rounding::kTowardZero
                                 : std::is_same_v<T, float> ? Rounding::kToFloat
                                                            : Rounding::kNone;

// The value that has come the fraction f of the way. It is the way that is rounded: from 10 to 0 a quarter gives 8.
double BlendValues(double inFrom, double inTo, double f, Rounding inRounding);

// A computed value as the type can hold it.
template <class T>
T LimitedValue(double inValue)
{
    using Limits = std::numeric_limits<T>;
    if constexpr (!std::is_integral_v<T>)
        return T(inValue);
    else if (inValue >= double(Limits::max()))
        return Limits::max();
    else
        return inValue > double(Limits::min()) ? T(inValue) : Limits::min();
}

// The slope of the straight line between two keyframes per second, and 0 when they share a position.
template <class T>
double GetSegmentSpeed(const MF::Keyframe<T>& inLeft, const MF::Keyframe<T>& inRight)
{
    const double seconds = inRight.GetPosition().ToSeconds() - inLeft.GetPosition().ToSeconds();
    return seconds == 0.0 ? 0.0 : (double(inRight.GetValue()) - double(inLeft.GetValue())) / seconds;
}

// The curve between two keyframes of which at least one is a Bezier keyframe. A linear one adds its own handle.
class BezierSegment {
public:
    using Time = kelmediatypes::TickTime;

    BezierSegment(const MF::KeyframeBase& inPrevious, double inPreviousValue, const MF::KeyframeBase& inNext,
                  double inNextValue);
    double ValueAt(const Time& inTime) const;
    double SpeedAt(const Time& inTime) const; // per second

    static bool Joins(const MF::KeyframeBase& inPrevious, const MF::KeyframeBase& inNext)
    {
        return inPrevious.GetTemporalInterpolationMode() == MF::kInterpolation_Bezier ||
               inNext.GetTemporalInterpolationMode() == MF::kInterpolation_Bezier;
    }

private:
    Time mStart, mOut, mIn, mEnd;
    double mStartValue, mOutValue, mInValue, mEndValue;
};

// Values between keyframes of a type that blends in one dimension: float, double and the 32-bit integers.
template <class T>
struct KeyframeInterpolator {
    static_assert(std::is_floating_point_v<T> || sizeof(T) == 4,
                  "The other types are in Component/ScalarInterpolation.h");
    using Keyframe = MF::Keyframe<T>;
    using Time = kelmediatypes::TickTime;

    // Fills the middle one of an odd number of keyframes from its two neighbours. Its position is the time. A previous
    // position of kTime_Min or a next one of kTime_Max says that there is no keyframe on that side.
    static void Interpolate(Keyframe* ioKeyframes, ORX::UInt32 inCount)
    {
        Keyframe& target = ioKeyframes[inCount / 2];
        const Keyframe& previous = ioKeyframes[inCount / 2 - 1];
        const Keyframe& next = ioKeyframes[inCount / 2 + 1];
        const Time& time = target.GetPosition();

        const bool isOpen =
            previous.GetPosition() == kelmediatypes::kTime_Min || next.GetPosition() == kelmediatypes::kTime_Max;
        if (time <= previous.GetPosition() || isOpen) return Take(previous, target);
        if (time >= next.GetPosition()) return Take(next, target);
        if (previous.GetTemporalInterpolationMode() == MF::kInterpolation_Hold) return Take(previous, target);

        const double from = previous.GetValue(), to = next.GetValue();
        target.SetTemporalModeFlags(previous.GetTemporalModeFlags());
        if (BezierSegment::Joins(previous, next)) {
            target.SetTemporalInterpolationMode(MF::kInterpolation_Bezier);
            target.SetValue(LimitedValue<T>(BezierSegment(previous, from, next, to).ValueAt(time)));
            return;
        }
        const double u = (time - previous.GetPosition()) / (next.GetPosition() - previous.GetPosition());
        const ORX::UInt32 mode = previous.GetTemporalInterpolationMode();
        target.SetTemporalInterpolationMode(mode);
        target.SetValue(T(BlendValues(from, to, ShapeFraction(mode, u), kRoundingOf<T>)));
    }

    // The speed at a time between two keyframes. The one before the previous keyframe, or that one again, counts at the
    // previous keyframe itself: there the speed is the mean of both sides. The fixed curves have none.
    static double GetSpeed(const Time& inTime, const Keyframe& inPrevious, const Keyframe& inNext,
                           const Keyframe& inBefore)
    {
        const Time& start = inPrevious.GetPosition();
        const Time& end = inNext.GetPosition();
        const ORX::UInt32 mode = inPrevious.GetTemporalInterpolationMode();
        if (start == end || mode == MF::kInterpolation_Hold || inTime < start || inTime > end) return 0.0;
        if (start == kelmediatypes::kTime_Min || end == kelmediatypes::kTime_Max) return 0.0;
        const double slope = GetSegmentSpeed(inPrevious, inNext);
        if (inTime == start && mode == MF::kInterpolation_Linear)
            return (GetSegmentSpeed(inBefore, inPrevious) + slope) / 2.0;
        if (BezierSegment::Joins(inPrevious, inNext))
            return BezierSegment(inPrevious, inPrevious.GetValue(), inNext, inNext.GetValue()).SpeedAt(inTime);
        return mode == MF::kInterpolation_Linear ? slope : 0.0;
    }

private:
    static void Take(const Keyframe& inSource, Keyframe& outTarget)
    {
        outTarget.SetValue(inSource.GetValue());
        outTarget.SetTemporalInterpolationMode(inSource.GetTemporalInterpolationMode());
        outTarget.SetTemporalModeFlags(inSource.GetTemporalModeFlags());
    }
};

// Points along a motion path.
struct KeyframePointInterpolator {
    using Time = kelmediatypes::TickTime;

    // Fills the middle one of three keyframes. The marks for a missing side are those of the numbers.
    static void Interpolate(MF::PointKeyframe* ioKeyframes, ORX::UInt32 inCount);

    // How fast the point runs along its path, per second.
    static double GetSpeed(const Time& inTime, const MF::PointKeyframe& inPrevious, const MF::PointKeyframe& inNext,
                           const MF::PointKeyframe& inBefore);

    // Whether the way between two keyframes has to be measured first.
    static bool IsCurved(const MF::PointKeyframe& inPrevious, const MF::PointKeyframe& inNext);

    // The Bezier parameter at which the path has covered a fraction of its length.
    static double GetBezierTValueForDistance(double inFraction, const MF::PointKeyframeVelocityCache& inVelocityCache);
};

} // namespace BE
