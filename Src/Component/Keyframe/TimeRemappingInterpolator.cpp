/*
 * Works out which media time plays at a given time, and how fast, from keyframes whose positions
 * are times and whose values are media times. Interpolate fills the middle keyframe of a window
 * and picks the method by the mode of the keyframe before it. Speed ramps also depend on the
 * segments on either side, so the whole set is passed in and GetSpeedsAround looks them up.
 * GetSpeed uses the same lookup, so value and speed of a ramp rest on the same two speeds.
 */
#include "Component/Keyframe/TimeRemappingInterpolator.h"

#include <algorithm>
#include <cmath>

#include "Component/Keyframe/SpeedRamp.h"
#include "Component/KeyframeInterpolator.h"

namespace BE {

namespace {

using Keyframe = TimeRemappingInterpolator::Keyframe;
using Set = TimeRemappingInterpolator::Set;
using kelmediatypes::TickTime;

// Media times lie a trace late: cut to a frame, they must not end on the one before it.
constexpr double kTrace = 0.0001;
constexpr double kTraceAfterReverse = 0.00001;

// Speeds come out of divisions, so comparing with exactly 1 could miss a normal one.
bool IsNormal(double inSpeed) { return std::abs(inSpeed - 1.0) < 1e-7; }

// The positions must differ. Interpolate has handled both ends before it gets here, and GetSpeed
// takes neighbours from upper_bound.
double GetFraction(const TickTime& inTime, const Keyframe& inPrevious, const Keyframe& inNext)
{
    return (inTime - inPrevious.GetPosition()) / (inNext.GetPosition() - inPrevious.GetPosition());
}

// What a ramp leads from and to. Media plays normally before the first keyframe and after the last one.
struct Speeds {
    double before = 1.0, after = 1.0;
};

// inNext is the keyframe that ends the ramp. With keyframes A, B, C, D and inNext at C, the ramp
// runs from B to C, before is the speed from A to B and after the one from C to D.
Speeds GetSpeedsAround(const Set& inKeyframes, Set::const_iterator inNext)
{
    Speeds speeds;
    const auto first = inKeyframes.begin(), end = inKeyframes.end();
    if (inNext != first && std::prev(inNext) != first)
        speeds.before = GetSegmentSpeed(*std::prev(inNext, 2), *std::prev(inNext));
    if (inNext != end && std::next(inNext) != end) speeds.after = GetSegmentSpeed(*inNext, *std::next(inNext));
    return speeds;
}

// The keyframe at the start of a ramp keeps its shape in place of an ease speed.
double GetRampShape(const Keyframe& inKeyframe)
{
    // A stored 45 gives the shape 0.5; values outside 0 to 90 are cut to the range that
    // SpeedRampIntegral takes.
    return std::clamp(inKeyframe.GetTemporalEase(MF::kfDirection_Outgoing).GetSpeed() / 90.0, 0.0, 1.0);
}

double GetRampValue(const TickTime& inTime, const Keyframe& inPrevious, const Keyframe& inNext, const Speeds& inSpeeds)
{
    const auto [s1, s2] = inSpeeds;
    const double from = inPrevious.GetValue(), to = inNext.GetValue();
    const double seconds = (inNext.GetPosition() - inPrevious.GetPosition()).ToSeconds();
    const double u = GetFraction(inTime, inPrevious, inNext), shape = GetRampShape(inPrevious);
    const double covered = SpeedRampIntegral(u, shape, s1, s2);
    if (s1 * s2 < 0.0) return from + seconds * covered * 0.95; // turns around, past both values

    double value = from + seconds * covered;
    // At normal speed throughout, the value just advances with the time, which leaves out the
    // integral and its rounding.
    if (IsNormal(s1) && IsNormal(s2) && IsNormal(GetSegmentSpeed(inPrevious, inNext))) {
        value = from + (inTime - inPrevious.GetPosition()).ToSeconds() + kTrace;
    } else if (s1 == 0.0 || s2 == 0.0) {
        // Next to a freeze the curve is scaled to end exactly on the next value. From speed 1 to 0
        // with shape 0, covered is 0.375 at the middle and whole is 0.5, so 0.75 of the change is
        // done: from 10 to 12 that is 11.5.
        const double whole = SpeedRampIntegral(1.0, shape, s1, s2);
        value = from + (to - from) * (whole == 0.0 ? u : covered / whole); // there is no ramp between two freezes
    }
    // Media may run backwards, so either value can be the smaller one.
    return std::clamp(value, std::min(from, to), std::max(from, to));
}

} // namespace

void TimeRemappingInterpolator::Interpolate(Keyframe* ioWindow, ORX::UInt32 inCount, const Set& inKeyframes)
{
    Keyframe& target = ioWindow[inCount / 2];
    const Keyframe& previous = ioWindow[inCount / 2 - 1];
    const Keyframe& next = ioWindow[inCount / 2 + 1];
    const Time time = target.GetPosition(), start = previous.GetPosition(), end = next.GetPosition();
    const double from = previous.GetValue(), to = next.GetValue();
    const ORX::UInt32 mode = previous.GetTemporalInterpolationMode();
    const Speeds speeds = GetSpeedsAround(inKeyframes, inKeyframes.upper_bound(time));

    const auto finish = [&target](double inValue, const Keyframe& inSource) {
        target.SetValue(inValue);
        target.SetTemporalInterpolationMode(inSource.GetTemporalInterpolationMode());
        target.SetTemporalModeFlags(inSource.GetTemporalModeFlags());
    };
    if (time <= start || start == kelmediatypes::kTime_Min || end == kelmediatypes::kTime_Max) {
        // The segment before this one ran backwards if its first value is larger. The count is
        // checked first, since a window of three has no such keyframe and the index would wrap
        // around.
        const bool isAfterReverse = inCount > 3 && ioWindow[inCount / 2 - 2].GetValue() > from;
        return finish(from + (isAfterReverse ? kTraceAfterReverse : IsNormal(speeds.before) ? kTrace : 0.0), previous);
    }
    if (time >= end) return finish(to, next);
    if (mode == MF::kInterpolation_Hold) return finish(from, previous);
    if (mode == MF::kInterpolation_SpeedRamp) return finish(GetRampValue(time, previous, next, speeds), previous);
    if (BezierSegment::Joins(previous, next)) {
        finish(BezierSegment(previous, from, next, to).ValueAt(time), previous);
        // Has to come after finish, which sets the mode of the previous keyframe.
        return target.SetTemporalInterpolationMode(MF::kInterpolation_Bezier);
    }
    const double u = GetFraction(time, previous, next);
    // ShapeFraction has no case for kInterpolation_TimeLinear, so that mode must not reach it.
    const double f = mode == MF::kInterpolation_TimeLinear ? u : ShapeFraction(mode, u);
    finish(BlendValues(from, to, f, Rounding::kNone) + kTrace, previous);
}

double TimeRemappingInterpolator::GetSpeed(const Time& inTime, const Set& inKeyframes)
{
    const auto next = inKeyframes.upper_bound(inTime);
    // Before the first keyframe, and from the last one on, there is no segment to measure.
    if (next == inKeyframes.begin() || next == inKeyframes.end()) return 0.0;
    const Keyframe& previous = *std::prev(next);
    switch (previous.GetTemporalInterpolationMode()) {
    case MF::kInterpolation_Hold: return 0.0;
    case MF::kInterpolation_SpeedRamp: {
        const Speeds speeds = GetSpeedsAround(inKeyframes, next);
        return SpeedRampSpeed(GetFraction(inTime, previous, *next), GetRampShape(previous), speeds.before,
                              speeds.after);
    }
    // Bezier and eased segments report the speed of the segment as a whole, not the one at inTime.
    default: return GetSegmentSpeed(previous, *next);
    }
}

} // namespace BE
