#include "Clip/SourceChange.h"

#include "BE/Component/IComponentOwner.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "Clip/ChildClip.h"
#include "Clip/SpeedCurveFit.h"

namespace BE {

using kelmediatypes::TickTime;

namespace {

void OffsetKeyframes(const IComponentChain& inEffects, const TickTime& inOffset)
{
    std::vector<IComponentRef> effects;
    inEffects.GetComponents(effects);
    for (const IComponentRef& effect : effects) {
        std::vector<IComponentParamRef> params;
        effect->GetParams(params);
        for (const IComponentParamRef& param : params) IComponentParamPrivateRef(param)->OffsetKeyframes(inOffset);
    }
}

} // namespace

// What plays counts, not the end of the source, which may have moved since.
SourceChange::SourceChange(const IClipRef& inCut) : mCut(inCut)
{
    const Time begin = MF::ITimeTransformDataRef(mCut->GetTimeTransform())->GetOrigin();
    const Time out = mCut->IsOutPointSet() ? mCut->GetNativeOutPoint() : mCut->GetNativeSourceEnd();
    const Time length = out - mCut->GetNativeInPoint();
    mStart = mCut->GetPlayBackwards() ? begin - length : begin;
    mEnd = mStart + length;
}

void SourceChange::Finish(const Time& inOffset) const
{
    if (inOffset != kelmediatypes::kTime_Zero) MoveKeyframesOfEffects(inOffset);
    const Time moved = MoveSpeedCurve(inOffset), start = mStart + moved, end = mEnd + moved;
    if (moved != kelmediatypes::kTime_Zero) mCut->OffsetMarks(moved);
    const Time sourceEnd = mCut->GetNativeSourceEnd();
    const bool isBackwards = mCut->GetPlayBackwards();
    mCut->SetNativeInPoint(isBackwards ? sourceEnd - end : start);
    mCut->SetNativeOutPoint(isBackwards ? sourceEnd - start : end); // tells of all this
}

// Answers by how much the native times have moved.
SourceChange::Time SourceChange::MoveSpeedCurve(const Time& inOffset) const
{
    const IComponentParamPrivateRef param(mCut->GetTimeRemapping()->GetSpeedParam());
    const auto keyframes = param->GetKeyframeVector(kelmediatypes::kTime_Min, kelmediatypes::kTime_Max);
    auto& curve = static_cast<MF::KeyframeVector<MF::Keyframe<double>>&>(*keyframes).mKeyframes;
    if (curve.empty()) return inOffset;
    const SpeedCurve oldCurve = curve;
    const Time moved = FitSpeedCurve(curve, mStart, mEnd, inOffset, mCut->GetContent()->GetDuration());
    if (curve != oldCurve) param->ReplaceKeyframes(keyframes);
    mCut->BoundSpeedCurve();
    return moved;
}

// They lie in the time of the source.
void SourceChange::MoveKeyframesOfEffects(const Time& inOffset) const
{
    for (Node* const childClip : mCut->GetParents())
        for (Node* const item : childClip->GetParents())
            if (const IComponentOwnerRef owner{INodeRef(item)}) OffsetKeyframes(*owner->GetComponentChain(), inOffset);
}

} // namespace BE
