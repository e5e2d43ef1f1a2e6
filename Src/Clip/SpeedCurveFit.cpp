#include "Clip/SpeedCurveFit.h"

#include <algorithm>
#include <cmath>

#include "Component/KeyframeInterpolator.h"

namespace BE {

namespace {

using kelmediatypes::kTime_Zero;
using kelmediatypes::TickTime;
using Keyframe = SpeedCurve::value_type;

constexpr double kTrace = 1e-9; // seconds, that offsets to and fro may leave

// Seconds are coarser than ticks, so times that are meant to meet may miss each other by some.
bool Meet(const TickTime& inOne, const TickTime& inOther) { return std::abs((inOne - inOther).ToSeconds()) <= kTrace; }

Keyframe MakeKeyframe(const TickTime& inPosition, double inSourceTime)
{
    Keyframe keyframe;
    keyframe.SetPosition(inPosition);
    keyframe.SetValue(inSourceTime);
    keyframe.SetTemporalInterpolationMode(MF::kInterpolation_Time);
    return keyframe;
}

// Before its first keyframe and after its last one a curve plays normally.
void AddImpliedKeyframes(SpeedCurve& ioCurve, const TickTime& inEnd)
{
    if (ioCurve.front().GetPosition() > kTime_Zero) ioCurve.insert(ioCurve.begin(), MakeKeyframe(kTime_Zero, 0.0));
    const Keyframe last = ioCurve.back();
    const TickTime missing = inEnd - last.GetPosition();
    if (missing > kTime_Zero) ioCurve.push_back(MakeKeyframe(inEnd, last.GetValue() + missing.ToSeconds()));
}

// Whether each part of the segment between two neighbours plays at the speed of the whole.
bool IsStraight(const Keyframe& inOne, const Keyframe& inOther)
{
    const Keyframe& first = inOne.GetPosition() < inOther.GetPosition() ? inOne : inOther;
    const ORX::UInt32 mode = first.GetTemporalInterpolationMode();
    return mode != MF::kInterpolation_Hold && mode != MF::kInterpolation_SpeedRamp &&
           !BezierSegment::Joins(inOne, inOther);
}

// Lets the last keyframe, in either direction of time, lie at the end of the source: it is drawn in along a straight
// segment, or the curve goes on at normal speed. What is played up to a time stays.
void FitTail(SpeedCurve& ioCurve, const TickTime& inPlayedEnd, double inGoal, double inSourceEnd)
{
    const bool isForwards = ioCurve.front().GetPosition() < ioCurve.back().GetPosition();
    const auto isPlayed = [&](const Keyframe& each) {
        return isForwards ? each.GetPosition() < inPlayedEnd : each.GetPosition() > inPlayedEnd;
    };
    const auto isOutside = [&](const Keyframe& each) {
        return each.GetValue() < -kTrace || each.GetValue() > inSourceEnd + kTrace;
    };

    std::size_t last = 1;
    while (last + 1 < ioCurve.size() &&
           (isPlayed(ioCurve[last]) || !isOutside(ioCurve[last]) || !IsStraight(ioCurve[last - 1], ioCurve[last])))
        ++last;
    ioCurve.resize(last + 1);

    const Keyframe &before = ioCurve[last - 1], &tail = ioCurve[last];
    const bool isStraight = IsStraight(before, tail), isCut = isOutside(tail);
    const double speed = GetSegmentSpeed(before, tail);
    const double end = isCut ? std::clamp(tail.GetValue(), 0.0, inSourceEnd) : inGoal, missing = end - tail.GetValue();
    if (isCut && (!isStraight || (end - before.GetValue()) * missing > 0.0)) return; // it does not end there
    Keyframe moved = MakeKeyframe(tail.GetPosition() + TickTime(isCut ? missing / speed : missing), end);
    if (Meet(moved.GetPosition(), inPlayedEnd)) moved.SetPosition(inPlayedEnd);
    if (std::abs(missing) <= kTrace || isPlayed(moved)) return;
    if (isCut && ioCurve.size() > 2 && std::abs(end - before.GetValue()) <= kTrace) return ioCurve.pop_back();
    if (!isCut && !(isStraight && std::abs(speed - 1.0) < 1e-7)) return ioCurve.push_back(moved);
    ioCurve[last].SetPosition(moved.GetPosition());
    ioCurve[last].SetValue(end);
}

} // namespace

TickTime FitSpeedCurve(SpeedCurve& ioCurve, const TickTime& inStart, const TickTime& inEnd, const TickTime& inOffset,
                       const TickTime& inSourceEnd)
{
    AddImpliedKeyframes(ioCurve, inEnd);
    if (ioCurve.size() < 2) return kTime_Zero;
    for (Keyframe& keyframe : ioCurve) keyframe.SetValue(keyframe.GetValue() + inOffset.ToSeconds());

    const double sourceEnd = std::max(inSourceEnd.ToSeconds(), 0.0); // a host may tell any length
    FitTail(ioCurve, inEnd, sourceEnd, sourceEnd);
    std::ranges::reverse(ioCurve);
    FitTail(ioCurve, inStart, 0.0, sourceEnd);
    std::ranges::reverse(ioCurve);

    const TickTime moved = -ioCurve.front().GetPosition();
    for (Keyframe& keyframe : ioCurve) {
        const TickTime position = keyframe.GetPosition() + moved, sourceTime(keyframe.GetValue());
        keyframe.SetPosition(position);
        if (sourceTime != position && Meet(sourceTime, position)) keyframe.SetValue(position.ToSeconds());
    }
    return moved;
}

} // namespace BE
