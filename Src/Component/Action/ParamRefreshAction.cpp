#include "Component/Action/ParamRefreshAction.h"

#include "Component/KeyframeEase.h"

namespace BE {

namespace {

using Time = kelmediatypes::TickTime;

// Goes some keyframes on from a time; to the end when there are not as many, or for kAll.
Time Walk(const IComponentParamRef& inParam, Time inTime, ORX::SInt32 inCount, void (IComponentParam::*inStep)(Time&) const,
          const Time& inEnd)
{
    if (inCount == ComponentRefreshKeyframeDataAction::kAll) return inEnd;
    for (; inCount > 0; --inCount) {
        ((*inParam).*inStep)(inTime);
        if (inTime == kelmediatypes::kTime_Invalid) return inEnd;
    }
    return inTime;
}

MF::PointKeyframe* AsPoint(MF::KeyframeBase& inKeyframe)
{
    const bool isPoint = inKeyframe.GetType() == MF::ParamType<MF::PointKeyframe::ValueType>::kCode;
    return isPoint ? static_cast<MF::PointKeyframe*>(&inKeyframe) : nullptr;
}

bool IsAutomatic(ORX::UInt32 inMode, ORX::UInt32 inFlags)
{
    return inMode == MF::kInterpolation_Bezier && (inFlags & MF::kBezierKind_Automatic);
}

void Refresh(const IComponentParamRef& inParam, MF::KeyframeBase& ioKeyframe)
{
    const ORX::UInt32 mode = ioKeyframe.GetTemporalInterpolationMode();
    if (mode == MF::kInterpolation_Linear) InitializeLinearEase(inParam, ioKeyframe);
    else if (IsAutomatic(mode, ioKeyframe.GetTemporalModeFlags())) InitializeAutoBezierEase(inParam, ioKeyframe);
    else if (mode == MF::kInterpolation_Hold) {
        ioKeyframe.GetTemporalEase(MF::kfDirection_Outgoing).SetSpeed(0.0);
        ioKeyframe.GetTemporalEase(MF::kfDirection_Outgoing).SetInfluence(1.0 / 3.0);
    }
    MF::PointKeyframe* const point = AsPoint(ioKeyframe);
    if (point && IsAutomatic(point->GetSpatialInterpolationMode(), point->GetSpatialModeFlags()))
        InitializeAutoSpatialTangents(inParam, *point);
}

} // namespace

void ComponentRefreshKeyframeDataAction::Commit(ITransaction& transaction) const
{
    const IComponentParamRef param(mParam);
    const Time start = Walk(param, mTime, mCountBefore, &IComponentParam::GetPreviousKeyframeTime, kelmediatypes::kTime_Min);
    const Time end = Walk(param, mTime, mCountAfter, &IComponentParam::GetNextKeyframeTime, kelmediatypes::kTime_Max);
    const auto keyframes = mParam->GetKeyframeVector(start, end);

    const auto before = keyframes->CreateEmpty(), after = keyframes->CreateEmpty();
    for (std::size_t i = 0; i < keyframes->GetCount(); ++i) {
        const auto refreshed = keyframes->GetKeyframe(i).Clone();
        Refresh(param, *refreshed);
        if (*refreshed == keyframes->GetKeyframe(i)) continue;
        before->Append(keyframes->GetKeyframe(i));
        after->Append(*refreshed);
    }
    if (after->GetCount() == 0) return;
    transaction.AddUndoable([=, param = mParam] { param->ExchangeKeyframes(*before, after); },
                            [=, param = mParam] { param->ExchangeKeyframes(*after, before); });
}

} // namespace BE
