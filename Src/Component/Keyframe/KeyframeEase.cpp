#include "Component/KeyframeEase.h"

#include <algorithm>
#include <optional>

#include "Component/KeyframeInterpolator.h"

namespace BE {

namespace {

using kelmediatypes::TickTime;
using Point = ORX::ParamPoint<double>;

template <class K>
using Neighbour = std::optional<K>;

template <class K>
Neighbour<K> KeyframeAt(const IComponentParamRef& inParam, const TickTime& inTime)
{
    if (inTime == kelmediatypes::kTime_Invalid) return {};
    Neighbour<K> keyframe(std::in_place);
    inParam->GetKeyframeAtTime(inTime, *keyframe);
    return keyframe;
}

template <class K>
Neighbour<K> PreviousOf(const IComponentParamRef& inParam, const K& inKeyframe)
{
    TickTime time = inKeyframe.GetPosition();
    inParam->GetPreviousKeyframeTime(time);
    return KeyframeAt<K>(inParam, time);
}

template <class K>
Neighbour<K> NextOf(const IComponentParamRef& inParam, const K& inKeyframe)
{
    TickTime time = inKeyframe.GetPosition();
    inParam->GetNextKeyframeTime(time);
    return KeyframeAt<K>(inParam, time);
}

void SetEase(MF::KeyframeBase& ioKeyframe, double inIncomingSpeed, double inOutgoingSpeed, double inInfluence)
{
    const auto set = [&](ORX::UInt32 inDirection, double inSpeed) {
        ioKeyframe.GetTemporalEase(inDirection).SetSpeed(inSpeed);
        ioKeyframe.GetTemporalEase(inDirection).SetInfluence(inInfluence);
    };
    set(MF::kfDirection_Incoming, inIncomingSpeed);
    set(MF::kfDirection_Outgoing, inOutgoingSpeed);
}

// How fast the value runs in a straight line, or the point along its path.
template <class T>
double SpeedBetween(const MF::Keyframe<T>& inFrom, const MF::Keyframe<T>& inTo)
{
    return GetSegmentSpeed(inFrom, inTo);
}
double SpeedBetween(const MF::PointKeyframe& inFrom, const MF::PointKeyframe& inTo)
{
    return inFrom.MeasurePath(inTo).GetAverageSpeed();
}

template <class K, class MaybeKeyframe>
void SetLinearEase(const MaybeKeyframe& inPrevious, K& ioKeyframe, const MaybeKeyframe& inNext)
{
    SetEase(ioKeyframe, inPrevious ? SpeedBetween(*inPrevious, ioKeyframe) : 0.0,
            inNext ? SpeedBetween(ioKeyframe, *inNext) : 0.0, 1.0 / 6.0);
}

template <class T>
double AutomaticSpeed(const IComponentParamRef&, const Neighbour<MF::Keyframe<T>>& inPrevious,
                      const MF::Keyframe<T>& inKeyframe, const Neighbour<MF::Keyframe<T>>& inNext)
{
    if (inPrevious && inNext) return SpeedBetween(*inPrevious, *inNext);
    if (inNext) return SpeedBetween(inKeyframe, *inNext) * 0.5;
    if (inPrevious) return SpeedBetween(*inPrevious, inKeyframe) * 0.5;
    return 0.0;
}

// Where there is a segment on one side only, the speed goes on changing as it does between that and the one behind it.
double AutomaticSpeed(const IComponentParamRef& inParam, const Neighbour<MF::PointKeyframe>& inPrevious,
                      const MF::PointKeyframe& inKeyframe, const Neighbour<MF::PointKeyframe>& inNext)
{
    const auto lengthOf = [](const MF::PointKeyframe& a, const MF::PointKeyframe& b) {
        return b.GetPosition() - a.GetPosition();
    };
    if (inPrevious && inNext) {
        const double before = SpeedBetween(*inPrevious, inKeyframe), after = SpeedBetween(inKeyframe, *inNext);
        return before + (after - before) * (lengthOf(*inPrevious, inKeyframe) / lengthOf(*inPrevious, *inNext));
    }
    if (inNext) {
        const double speed = SpeedBetween(inKeyframe, *inNext);
        const auto second = NextOf(inParam, *inNext);
        if (!second) return speed;
        return speed +
               (speed - SpeedBetween(*inNext, *second)) * (lengthOf(inKeyframe, *inNext) / lengthOf(*inNext, *second));
    }
    if (inPrevious) {
        const double speed = SpeedBetween(*inPrevious, inKeyframe);
        const auto second = PreviousOf(inParam, *inPrevious);
        if (!second) return speed;
        return speed + (speed - SpeedBetween(*second, *inPrevious)) *
                           (lengthOf(*inPrevious, inKeyframe) / lengthOf(*second, *inPrevious));
    }
    return 0.0;
}

// Calls the function with the keyframe as what it is, when its type has ease.
template <class Function>
void ForEasedType(MF::KeyframeBase& ioKeyframe, Function inFunction)
{
    switch (ioKeyframe.GetType()) {
    case MF::ParamType<ORX::SInt32>::kCode: return inFunction(static_cast<MF::Keyframe<ORX::SInt32>&>(ioKeyframe));
    case MF::ParamType<ORX::UInt32>::kCode: return inFunction(static_cast<MF::Keyframe<ORX::UInt32>&>(ioKeyframe));
    case MF::ParamType<float>::kCode: return inFunction(static_cast<MF::Keyframe<float>&>(ioKeyframe));
    case MF::ParamType<double>::kCode: return inFunction(static_cast<MF::Keyframe<double>&>(ioKeyframe));
    case MF::ParamType<Point>::kCode: return inFunction(static_cast<MF::PointKeyframe&>(ioKeyframe));
    }
}

} // namespace

void InitializeAutoBezierEase(const IComponentParamRef& inParam, MF::KeyframeBase& ioKeyframe)
{
    ForEasedType(ioKeyframe, [&](auto& keyframe) {
        const double speed =
            AutomaticSpeed(inParam, PreviousOf(inParam, keyframe), keyframe, NextOf(inParam, keyframe));
        const bool isPath = keyframe.GetType() == MF::ParamType<Point>::kCode;
        const double limited = isPath ? std::max(0.0, speed) : speed;
        SetEase(keyframe, limited, limited, 1.0 / 3.0);
    });
}

void InitializeLinearEase(const IComponentParamRef& inParam, MF::KeyframeBase& ioKeyframe)
{
    ForEasedType(ioKeyframe, [&](auto& keyframe) {
        SetLinearEase(PreviousOf(inParam, keyframe), keyframe, NextOf(inParam, keyframe));
    });
}

void InitializeLinearEase(std::vector<MF::Keyframe<float>>& ioRun)
{
    const auto at = [&](std::size_t inIndex) { return inIndex < ioRun.size() ? &ioRun[inIndex] : nullptr; };
    for (std::size_t i = 0; i < ioRun.size(); ++i) SetLinearEase(i > 0 ? at(i - 1) : nullptr, ioRun[i], at(i + 1));
}

void InitializeAutoSpatialTangents(const IComponentParamRef& inParam, MF::PointKeyframe& ioKeyframe)
{
    const auto previous = PreviousOf(inParam, ioKeyframe), next = NextOf(inParam, ioKeyframe);
    const Point here = ioKeyframe.GetValue();
    const Point from = previous ? previous->GetValue() : here, to = next ? next->GetValue() : here;

    // A sixth of the chord. There is no tangent toward a neighbour that lies on the same point, or is missing.
    const Point tangent{(to.x - from.x) / 6.0, (to.y - from.y) / 6.0};
    ioKeyframe.SetSpatialTangent(MF::kfDirection_Incoming, from == here ? Point() : Point{-tangent.x, -tangent.y});
    ioKeyframe.SetSpatialTangent(MF::kfDirection_Outgoing, to == here ? Point() : tangent);
}

Interpolation ChooseInterpolationFromNeighbours(Interpolation inPrevious, Interpolation inNext)
{
    // If the neighbours are Bezier keyframes of several kinds, the one that comes first here wins.
    for (const ORX::UInt32 kind : {MF::kBezierKind_Automatic, 2u, 0u}) {
        const auto isOfKind = [kind](const Interpolation& inNeighbour) {
            return inNeighbour.mode == MF::kInterpolation_Bezier && (inNeighbour.flags & MF::kBezierKind_Mask) == kind;
        };
        if (isOfKind(inPrevious) || isOfKind(inNext)) return {MF::kInterpolation_Bezier, kind};
    }
    const ORX::UInt32 before = inPrevious.mode, after = inNext.mode;
    if (before == MF::kInterpolation_Linear || after == MF::kInterpolation_Linear)
        return {MF::kInterpolation_Linear, 0};
    if (before == MF::kInterpolation_Time || after == MF::kInterpolation_Time ||
        before == MF::kInterpolation_TimeLinear || after == MF::kInterpolation_SpeedRamp)
        return {MF::kInterpolation_Time, 0};
    if (before == MF::kInterpolation_Hold || after == MF::kInterpolation_Hold) return {MF::kInterpolation_Hold, 0};
    return {MF::kInterpolation_Linear, 0};
}

} // namespace BE
