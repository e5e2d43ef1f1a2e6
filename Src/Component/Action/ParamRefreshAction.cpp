#include "Component/Action/ParamRefreshAction.h"

#include "Component/KeyframeEase.h"

namespace BE {

namespace {

using Time = kelmediatypes::TickTime;

// Goes some keyframes on from a time; to the end when there are not as many, or for kAll.
Time Walk(const IComponentParamRef& inParam, Time inTime, ORX::SInt32 inCount,
          void (IComponentParam::*inStep)(Time&) const, const Time& inEnd)
{
    if (inCount == ComponentRefreshKeyframeDataAction::kAll) return inEnd;
    for (; inCount > 0; --inCount) {
        ((*inParam).*inStep)(inTime);
        if (inTime == kelmediatypes::kTime_Invalid) return inEnd;
    }
    return inTime;
}

bool IsAutomatic(ORX::UInt32 inMode, ORX::UInt32 inFlags)
{
    return inMode == MF::kInterpolation_Bezier && (inFlags & MF::kBezierKind_Automatic);
}

void RefreshPath(const IComponentParamRef& inParam, MF::KeyframeBase& ioKeyframe)
{
    auto& point = static_cast<MF::PointKeyframe&>(ioKeyframe);
    if (IsAutomatic(point.GetSpatialInterpolationMode(), point.GetSpatialModeFlags()))
        InitializeAutoSpatialTangents(inParam, point);
}

void RefreshEase(const IComponentParamRef& inParam, MF::KeyframeBase& ioKeyframe)
{
    const ORX::UInt32 mode = ioKeyframe.GetTemporalInterpolationMode();
    if (mode == MF::kInterpolation_Linear)
        InitializeLinearEase(inParam, ioKeyframe);
    else if (IsAutomatic(mode, ioKeyframe.GetTemporalModeFlags()))
        InitializeAutoBezierEase(inParam, ioKeyframe);
    else if (mode == MF::kInterpolation_Hold) {
        ioKeyframe.GetTemporalEase(MF::kfDirection_Outgoing).SetSpeed(0.0);
        ioKeyframe.GetTemporalEase(MF::kfDirection_Outgoing).SetInfluence(1.0 / 3.0);
    }
}

} // namespace

void ComponentRefreshKeyframeDataAction::Commit(ITransaction& transaction) const
{
    const IComponentParamRef param(mParam);
    const Time start =
        Walk(param, mTime, mCountBefore, &IComponentParam::GetPreviousKeyframeTime, kelmediatypes::kTime_Min);
    const Time end = Walk(param, mTime, mCountAfter, &IComponentParam::GetNextKeyframeTime, kelmediatypes::kTime_Max);

    const auto refresh = [&](void (*inRefresh)(const IComponentParamRef&, MF::KeyframeBase&)) {
        const auto keyframes = mParam->GetKeyframeVector(start, end);
        const auto before = keyframes->CreateEmpty(), after = keyframes->CreateEmpty();
        for (std::size_t i = 0; i < keyframes->GetCount(); ++i) {
            const auto refreshed = keyframes->GetKeyframe(i).Clone();
            inRefresh(param, *refreshed);
            if (*refreshed == keyframes->GetKeyframe(i)) continue;
            before->Append(keyframes->GetKeyframe(i));
            after->Append(*refreshed);
        }
        if (after->GetCount() == 0) return;
        transaction.AddUndoable([=, param = mParam] { param->ExchangeKeyframes(*before, after); },
                                [=, param = mParam] { param->ExchangeKeyframes(*after, before); });
    };
    // The ease of points follows from the lengths of their paths, so these have to be in place before it.
    if (param->GetType() == MF::ParamType<MF::PointKeyframe::ValueType>::kCode) refresh(RefreshPath);
    refresh(RefreshEase);
}

} // namespace BE
