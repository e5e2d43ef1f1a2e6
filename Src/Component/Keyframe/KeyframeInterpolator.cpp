/*
 * Computes the state of a keyframe at a time between two others, for plain numbers and for points
 * that move along a path. KeyframePointInterpolator::Interpolate settles ends, holds and absent
 * neighbours first, then hands the elapsed fraction to FollowPath for a curved path or to
 * GoStraight for a straight one; both write into the middle keyframe of the window. FollowPath
 * turns the fraction into a share of the distance, and that share into a curve parameter.
 * ShapeFraction, BlendValues and BezierSegment work on single values, as a fraction, a blend or a
 * curve over time.
 */
#include "Component/KeyframeInterpolator.h"

#include <algorithm>
#include <cmath>

namespace BE {

using kelmediatypes::TickTime;

// Maps the elapsed fraction to the fraction of the change. For ease out at u = 0.7 the line gives
// 0.7 / 0.85 = 0.8235 and the parabola 1 - 0.09 * 1.9608 = 0.8235. The factors follow from where
// the knees lie, so whoever moves a knee must derive the factor and the slope of the line again.
double ShapeFraction(ORX::UInt32 inMode, double u)
{
    // Straight from 0.3, up to 0.7, or in between, and a parabola on each side that is eased. Value and slope are
    // the same on both sides of a knee.
    constexpr double kOneSide = 1.0 / 0.85 / 0.3 * 0.5;
    constexpr double kBothSides = 1.0 / 0.21 * 0.5;
    switch (inMode) {
    case MF::kInterpolation_Linear:
    case MF::kInterpolation_Time: return u;
    case MF::kInterpolation_EaseOut: return u < 0.7 ? u / 0.85 : 1.0 - (1.0 - u) * (1.0 - u) * kOneSide;
    // From 1 on the result is fixed, as the line would go on rising past the end value.
    case MF::kInterpolation_EaseIn: return u < 0.3 ? u * u * kOneSide : u < 1.0 ? (u - 0.15) / 0.85 : 1.0;
    case MF::kInterpolation_EaseInOut:
        return u < 0.3 ? u * u * kBothSides : u < 0.7 ? (u - 0.15) / 0.7 : 1.0 - (1.0 - u) * (1.0 - u) * kBothSides;
    }
    // Hold and Bezier have no case above, so callers must deal with these modes before they come
    // here.
    KEL_REQUIRE(false);
    return 0.0;
}

// Rounds after each of the three steps, not just at the end. With kTowardZero the product loses
// its fraction before the sum, so the result leans towards inFrom: halfway from 0 to 5 gives 2,
// halfway from 5 to 0 gives 5 - 2 = 3.
double BlendValues(double inFrom, double inTo, double f, Rounding inRounding)
{
    const auto rounded = [inRounding](double inValue) {
        switch (inRounding) {
        case Rounding::kToFloat: return double(float(inValue));
        case Rounding::kTowardZero: return std::trunc(inValue);
        default: return inValue;
        }
    };
    return rounded(inFrom + rounded(rounded(inTo - inFrom) * f));
}

// Sets up a cubic curve of value over time. Each control point starts out on its own keyframe and
// moves away only if that keyframe has a handle. mOut and mEnd are copied from other members, so
// the class must declare mStart before mOut and mIn before mEnd.
BezierSegment::BezierSegment(const MF::KeyframeBase& inPrevious, double inPreviousValue, const MF::KeyframeBase& inNext,
                             double inNextValue)
    : mStart(inPrevious.GetPosition()), mOut(mStart), mIn(inNext.GetPosition()), mEnd(mIn),
      mStartValue(inPreviousValue), mOutValue(inPreviousValue), mInValue(inNextValue), mEndValue(inNextValue)
{
    const auto hasHandle = [](const MF::KeyframeBase& inKeyframe) {
        const ORX::UInt32 mode = inKeyframe.GetTemporalInterpolationMode();
        return mode == MF::kInterpolation_Bezier || mode == MF::kInterpolation_Linear;
    };
    const TickTime length = mEnd - mStart;
    if (hasHandle(inPrevious)) {
        const MF::TemporalEaseData& ease = inPrevious.GetTemporalEase(MF::kfDirection_Outgoing);
        mOut = mStart + length * ease.GetInfluence();
        // The ease holds half the slope, hence the factor 2: a handle that spans 0.5 seconds with
        // a speed of 3 lifts the control value by 0.5 * 3 * 2 = 3.
        mOutValue += (inPrevious.GetOutgoingInfluenceTime(mEnd) - mStart).ToSeconds() * ease.GetSpeed() * 2.0;
    }
    if (hasHandle(inNext)) {
        const MF::TemporalEaseData& ease = inNext.GetTemporalEase(MF::kfDirection_Incoming);
        mIn = mEnd - length * ease.GetInfluence();
        mInValue -= (mEnd - inNext.GetIncomingInfluenceTime(mStart)).ToSeconds() * ease.GetSpeed() * 2.0;
    }
}

// Time is itself a curve of the parameter, so the parameter for inTime is found first and then put
// into the value curve.
double BezierSegment::ValueAt(const TickTime& inTime) const
{
    const double s = MF::BezierUtils::GetBezierTValue(inTime, mStart, mOut, mIn, mEnd);
    return MF::BezierCore::GetBezierValue(s, mStartValue, mOutValue, mInValue, mEndValue);
}

double BezierSegment::SpeedAt(const TickTime& inTime) const
{
    return MF::BezierUtils::GetBezier1dDerivFromX(inTime, mStart, mStartValue, mOut, mOutValue, mIn, mInValue, mEnd,
                                                  mEndValue);
}

namespace {

using Point = ORX::ParamPoint<double>;

// Leaves the position, the ease and the spatial tangents of the target as they are, so the target
// keeps its own time.
void Take(const MF::PointKeyframe& inSource, MF::PointKeyframe& outTarget)
{
    outTarget.SetValue(inSource.GetValue());
    outTarget.SetTemporalInterpolationMode(inSource.GetTemporalInterpolationMode());
    outTarget.SetTemporalModeFlags(inSource.GetTemporalModeFlags());
    outTarget.SetSpatialInterpolationMode(inSource.GetSpatialInterpolationMode());
    outTarget.SetSpatialModeFlags(inSource.GetSpatialModeFlags());
}

// Needs a fraction within the segment. The ease is skipped when the average speed is zero, and the
// target is then marked linear.
void FollowPath(const MF::PointKeyframe& inPrevious, MF::PointKeyframe& outTarget, const MF::PointKeyframe& inNext,
                double u)
{
    const MF::PointKeyframeVelocityCache& cache = inPrevious.MeasurePath(inNext);
    const double speed = cache.GetAverageSpeed();
    const bool isEased = BezierSegment::Joins(inPrevious, inNext) && speed != 0.0;
    if (isEased) u = MF::BezierUtils::Get2dTemporalEaseFactor(inPrevious, inNext, u, speed);

    const double s = KeyframePointInterpolator::GetBezierTValueForDistance(u, cache);
    outTarget.SetValue(MF::MotionPath(inPrevious, inNext).PointAt(s));
    outTarget.SetTemporalInterpolationMode(isEased ? MF::kInterpolation_Bezier : MF::kInterpolation_Linear);
    outTarget.SetTemporalModeFlags(inPrevious.GetTemporalModeFlags());
    outTarget.SetSpatialInterpolationMode(MF::kInterpolation_Bezier);
}

// The ease bends the time and the two coordinates then run by themselves.
void GoStraight(const MF::PointKeyframe& inPrevious, MF::PointKeyframe& outTarget, const MF::PointKeyframe& inNext,
                double u)
{
    // Not zero, since Interpolate returns early when both keyframes have the same time; the
    // division below relies on that.
    const TickTime length = inNext.GetPosition() - inPrevious.GetPosition();
    TickTime time = outTarget.GetPosition();
    if (BezierSegment::Joins(inPrevious, inNext)) {
        const Point from = inPrevious.GetValue(), to = inNext.GetValue();
        // From (0, 0) to (3, 4) in 2 seconds this is 5 / 2 = 2.5 per second.
        const double speed = std::hypot(to.x - from.x, to.y - from.y) / length.ToSeconds();
        if (speed != 0.0) u = MF::BezierUtils::Get2dTemporalEaseFactor(inPrevious, inNext, u, speed);
        time = inPrevious.GetPosition() + length * u;
    }
    const auto interpolated = [&](double Point::* inCoordinate) {
        // A window like the one that the interpolator for single numbers expects, with the target
        // in the middle. The ease is not copied, because it has already gone into the time.
        MF::Keyframe<double> keyframes[3];
        for (const auto& [keyframe, source] : {std::pair(&keyframes[0], &inPrevious), {&keyframes[2], &inNext}}) {
            keyframe->SetPosition(source->GetPosition());
            keyframe->SetTemporalInterpolationMode(source->GetTemporalInterpolationMode());
            keyframe->SetValue(source->GetValue().*inCoordinate);
        }
        keyframes[1].SetPosition(time);
        KeyframeInterpolator<double>::Interpolate(keyframes, 3);
        return keyframes[1];
    };
    const MF::Keyframe<double> x = interpolated(&Point::x), y = interpolated(&Point::y);
    outTarget.SetValue({x.GetValue(), y.GetValue()});
    // Both windows have the same times and modes and differ just in their values, so the mode is
    // taken from one of them.
    outTarget.SetTemporalInterpolationMode(y.GetTemporalInterpolationMode());
    outTarget.SetTemporalModeFlags(0);
    outTarget.SetSpatialInterpolationMode(MF::kInterpolation_Linear);
}

} // namespace

void KeyframePointInterpolator::Interpolate(MF::PointKeyframe* ioKeyframes, ORX::UInt32 inCount)
{
    KEL_REQUIRE(inCount == 3);
    const MF::PointKeyframe& previous = ioKeyframes[0];
    MF::PointKeyframe& target = ioKeyframes[1];
    const MF::PointKeyframe& next = ioKeyframes[2];
    const TickTime time = target.GetPosition(), start = previous.GetPosition(), end = next.GetPosition();

    const bool isHeld = previous.GetTemporalInterpolationMode() == MF::kInterpolation_Hold;
    // The neighbour times kTime_Min and kTime_Max mark an open side. The order matters: a held or
    // empty segment takes the previous keyframe before the end is looked at. Past both returns
    // start < time < end holds, so the fraction below never divides by zero.
    if (time <= start || isHeld || start == end || end == kelmediatypes::kTime_Max) return Take(previous, target);
    if (time >= end || start == kelmediatypes::kTime_Min) return Take(next, target);

    const double u = (time - start) / (end - start);
    if (IsCurved(previous, next))
        FollowPath(previous, target, next, u);
    else
        GoStraight(previous, target, next, u);
    target.SetSpatialModeFlags(previous.GetSpatialModeFlags());
}

// Scales the average speed along the path by the slope of the ease: an average of 100 and a slope
// of 1.5 give 150. The fraction is not clamped here, so inTime should lie between the two
// keyframes.
double KeyframePointInterpolator::GetSpeed(const Time& inTime, const MF::PointKeyframe& inPrevious,
                                           const MF::PointKeyframe& inNext, const MF::PointKeyframe& /*inBefore*/)
{
    const TickTime start = inPrevious.GetPosition(), end = inNext.GetPosition();
    if (inPrevious.GetTemporalInterpolationMode() == MF::kInterpolation_Hold || start >= end) return 0.0;
    const double speed = inPrevious.MeasurePath(inNext).GetAverageSpeed();
    if (speed == 0.0 || !BezierSegment::Joins(inPrevious, inNext)) return speed;
    return speed * MF::BezierUtils::Get2dTemporalEaseDeriv(inPrevious, inNext, (inTime - start) / (end - start), speed);
}

// One Bezier end is enough to make the whole segment follow the path.
bool KeyframePointInterpolator::IsCurved(const MF::PointKeyframe& inPrevious, const MF::PointKeyframe& inNext)
{
    return inPrevious.GetSpatialInterpolationMode() == MF::kInterpolation_Bezier ||
           inNext.GetSpatialInterpolationMode() == MF::kInterpolation_Bezier;
}

// Finds the curve parameter at which inFraction of the path length is covered. It reads the sample
// at the found index and the two after it, so the index must leave room for both.
double KeyframePointInterpolator::GetBezierTValueForDistance(double inFraction,
                                                             const MF::PointKeyframeVelocityCache& inVelocityCache)
{
    KEL_REQUIRE(inVelocityCache.IsInitialized());
    const double distance = inFraction * inVelocityCache.GetLength();
    const ORX::UInt32 index = inVelocityCache.FindDistanceIndex(distance);
    // For lengths 10, 14 and 20 and a distance of 14, a, b and c are -4, 0 and 6. The parabola is
    // 4r² + 6r - 4 with the root 0.5, which is the middle sample, one step after index.
    const double a = inVelocityCache.GetCumulativeLength(index) - distance;
    const double b = inVelocityCache.GetCumulativeLength(index + 1) - distance;
    const double c = inVelocityCache.GetCumulativeLength(index + 2) - distance;

    // The parabola through the three samples, which lie half a unit of the root apart.
    const double root = MF::BezierCore::GetSingleBezierQuadraticRoot(2.0 * (a - 2.0 * b + c), 4.0 * b - 3.0 * a - c, a);
    constexpr double kStep = 1.0 / MF::PointKeyframeVelocityCache::kSteps;
    // The root runs from 0 to 1 over two steps, hence the factor 2. The clamp catches a root that
    // falls slightly outside the curve.
    return std::clamp((2.0 * root + index) * kStep, 0.0, 1.0);
}

} // namespace BE
