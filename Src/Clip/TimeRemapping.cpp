#include "Clip/TimeRemapping.h"

#include <cmath>

#include "BE/Component/ControlTypes.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "BE/Component/ITimeComponentParam.h"
#include "Component/TimeComponentParamClass.h"
#include "Core/AnsweredEdit.h"
#include "MF/Control.h"
#include "kelcore/Localizer.h"

namespace BE {

namespace {

using kelmediatypes::kTime_Max, kelmediatypes::kTime_Min, kelmediatypes::kTime_Zero;
using kelmediatypes::TickTime;
using Keyframe = MF::Keyframe<double>;

constexpr double kLeastSpeed = 0.0001;
constexpr TickTime kFinestSearchStep{1e-5};

IComponentParamRef CreateDefaultSpeedParam()
{
    static const auto sName = ORX::ImmutableString::CreateDynamic(
        kelcore::config::Localizer::Get().GetText("$$$/Velmora/Backend/TimeRemapping/Speed=Speed"));
    const IComponentParamRef param = CreateTimeComponentParam();
    const IComponentParamPrivateRef settings(param);
    settings->SetName(sName, false);
    settings->SetParameterControlType(kControlType_TimeRemapping);
    settings->SetUpperBound(MF::ParamValue<double>(kTime_Max.ToSeconds())); // first: each is kept within the other
    settings->SetLowerBound(MF::ParamValue<double>(0.0));
    return param;
}

void AddKeyframe(const IComponentParamRef& inParam, const TickTime& inPosition, const TickTime& inSourceTime,
                 bool inNotify)
{
    Keyframe keyframe;
    keyframe.SetPosition(inPosition);
    keyframe.SetTemporalInterpolationMode(MF::kInterpolation_Time);
    keyframe.SetValue(inSourceTime.ToSeconds());
    IComponentParamPrivateRef(inParam)->AddKeyframe(keyframe, inNotify);
}

std::vector<Keyframe> GetKeyframes(const IComponentParamRef& inParam)
{
    ITimeComponentParam::KeyframeRange range;
    inParam->GetKeyframeList(kTime_Min, kTime_Max, range);
    return std::move(range.mKeyframes.mKeyframes);
}

double ValueAt(const IComponentParam& inParam, const TickTime& inTime)
{
    Keyframe keyframe;
    inParam.GetValueAtTime(inTime, nullptr, &keyframe);
    return keyframe.GetValue();
}

// Finds the lowest value of a curve between two times, or with the sign -1 the highest: it steps on until the curve
// turns, and looks again there with finer steps.
struct ExtremeSearch {
    const IComponentParam& param;
    double sign;

    struct Point {
        TickTime time;
        double height;
    };
    Point At(const TickTime& inTime) const { return {inTime, sign * ValueAt(param, inTime)}; }

    double Find(const TickTime& inStart, const TickTime& inEnd) const
    {
        return sign * Search(At(inStart), At(inEnd), (inEnd - inStart) / 10.0);
    }
    double Search(const Point& inStart, const Point& inEnd, const TickTime& inStep) const
    {
        Point before = inStart, best = inStart;
        for (TickTime time = inStart.time + inStep; inStep >= kFinestSearchStep && time < inEnd.time; time += inStep) {
            const Point next = At(time);
            if (next.height >= best.height) return std::min(best.height, Search(before, next, inStep / 10.0));
            before = std::exchange(best, next);
        }
        return std::min(inStart.height, inEnd.height);
    }
};

bool IsHold(const Keyframe& inFirst, const Keyframe& inSecond) { return inFirst.GetValue() == inSecond.GetValue(); }

// The curve may leave the held frame and come back to it.
bool EndsTurn(const Keyframe& inKeyframe)
{
    return inKeyframe.GetTemporalInterpolationMode() == MF::kInterpolation_TimeLinear;
}

} // namespace

ITimeRemappingRef TimeRemapping::Create()
{
    const auto remapping = ORX::NewInstance<TimeRemapping>();
    remapping->SetSpeedParam(CreateDefaultSpeedParam());
    return remapping;
}

ITimeRemappingRef TimeRemapping::Clone()
{
    const auto copy = ORX::NewInstance<TimeRemapping>();
    copy->SetSpeedParam(mSpeedParam->Clone());
    return copy;
}

void TimeRemapping::SetSpeedParam(const IComponentParamRef& inParam)
{
    mSpeedParam = inParam;
    AddChild(INodePrivateRef(mSpeedParam), false);
}

bool TimeRemapping::IsIdentity() const { return ITimeComponentParamRef(mSpeedParam)->IsIdentity(); }

TickTime TimeRemapping::GetRemappedEnd() const
{
    Time end;
    return mSpeedParam->FindNearestKeyframe(kTime_Max, kTime_Max - kTime_Min, end) ? end : kTime_Zero;
}

void TimeRemapping::InitDefaultKeyframes(const Time& inEnd)
{
    if (!mSpeedParam->HasNoKeyframes()) return;
    AddKeyframe(mSpeedParam, kTime_Zero, kTime_Zero, false);
    AddKeyframe(mSpeedParam, inEnd, inEnd, false);
}

void TimeRemapping::ExtendToTime(const Time& inTime)
{
    MF::ParamValue<double> bound;
    MF::IControlRef(mSpeedParam)->GetUpperBound(bound);
    // One that had keyframes may get them back by a redo.
    if (mSpeedParam->HasNoKeyframes() && inTime.ToSeconds() <= bound.GetValue()) return;
    Keyframe last;
    mSpeedParam->GetKeyframeAtTime(GetRemappedEnd(), last);
    const Time missing = inTime - Time(last.GetValue());
    if (missing.GetTicks() <= 1 || last.GetValue() == inTime.ToSeconds()) return;
    AnswerEdit(ExtendTimeCurveAction{mSpeedParam, inTime});
}

TickTime TimeRemapping::MapTime(const Time& inTime, bool) { return Time(ValueAt(*mSpeedParam, inTime)); }

double TimeRemapping::GetSpeedAtTime(const Time& inTime)
{
    const double speed = mSpeedParam->GetSpeedAtTime(inTime);
    if (std::abs(speed) >= kLeastSpeed) return speed;
    return speed < 0.0 ? -kLeastSpeed : kLeastSpeed;
}

TickTime TimeRemapping::GetLowerBound(const Time& inTime)
{
    const std::vector<Keyframe> curve = GetKeyframes(mSpeedParam);
    Time bound = kTime_Zero;
    for (std::size_t i = 1; i < curve.size() && curve[i - 1].GetPosition() <= inTime; ++i) {
        const Keyframe &first = curve[i - 1], &second = curve[i];
        if (!IsHold(first, second)) continue;
        if (EndsTurn(second)) {
            const double lowest = ExtremeSearch{*mSpeedParam, 1.0}.Find(first.GetPosition(), second.GetPosition());
            if (lowest < first.GetValue()) bound = Time(lowest);
        } else if (second.GetPosition() >= inTime) {
            bound = Time(first.GetValue());
        }
    }
    return bound;
}

TickTime TimeRemapping::GetUpperBound(const Time& inTime)
{
    const std::vector<Keyframe> curve = GetKeyframes(mSpeedParam);
    Time bound = kTime_Max;
    for (std::size_t i = curve.size(); i-- > 1 && curve[i].GetPosition() >= inTime;) {
        const Keyframe &first = curve[i - 1], &second = curve[i];
        if (!IsHold(first, second)) continue;
        if (EndsTurn(second)) {
            const double highest = ExtremeSearch{*mSpeedParam, -1.0}.Find(first.GetPosition(), second.GetPosition());
            if (highest > first.GetValue()) bound = Time(highest);
        } else if (first.GetPosition() >= inTime) {
            bound = Time(first.GetValue());
        }
    }
    return bound;
}

void TimeRemapping::OnChildMessage(const ORX::Message& inMessage)
{
    if (ORX::MessageAs<ParamChangedMessage>(inMessage)) SendMessage(inMessage);
}

void TimeRemapping::Serialize(Archive& ar)
{
    if (ar.IsReading()) RemoveChild(INodePrivateRef(mSpeedParam));
    if (ar.Version() >= 2) Node::SerializePart(ar);
    ar.Ref("Keyframes", mSpeedParam);
    if (ar.Version() < 2) mSpeedParam = CreateDefaultSpeedParam();
    ar.AfterRead([this] { AddChild(INodePrivateRef(mSpeedParam), false); });
}

} // namespace BE
