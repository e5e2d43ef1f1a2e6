#include "Component/KeyframedParamEditor.h"

#include <algorithm>
#include <cmath>

#include "BE/Core/ICompoundAction.h"
#include "Component/Action/ParamActions.h"

namespace BE {

namespace {

using kelmediatypes::kTime_Max, kelmediatypes::kTime_Min, kelmediatypes::kTime_Zero;
using kelmediatypes::TickTime;

struct OffsetKeyframesAction {
    IComponentParamPrivateRef mParam;
    kelmediatypes::TickTime mOffset;
    void Do() const { mParam->OffsetKeyframes(mOffset); }
    void Undo() const { mParam->OffsetKeyframes(-mOffset); }
};

// The parameter's other faces.
IComponentParamRef ParamOf(IComponentParamEditor* inEditor)
{
    return IComponentParamRef(IComponentParamEditorRef(inEditor));
}
IComponentParamPrivateRef PrivateOf(IComponentParamEditor* inEditor)
{
    return IComponentParamPrivateRef(IComponentParamEditorRef(inEditor));
}

// When a clip plays a time of its source. A speed curve cannot be turned round, so this looks outward from the start of
// the clip, in steps that grow with the distance.
TickTime FindPlayTime(MF::ITimeTransform& inTransform, const TickTime& inSourceTime)
{
    constexpr TickTime kFirstStep(0.01), kOneDay(86400.0), kTick = TickTime::TicksToTime(1);
    const auto isLater = [&](const TickTime& inTime) { return inTransform.MapTime(inTime, false) > inSourceTime; };
    for (TickTime near, far = kFirstStep; far < kOneDay; near = far, far += far / 8.0)
        for (const double direction : {1.0, -1.0}) {
            TickTime earlier = std::min(near * direction, far * direction), later = earlier + (far - near);
            const bool wasLater = isLater(earlier);
            if (isLater(later) == wasLater) continue;
            while (later - earlier > kTick) {
                const TickTime middle = earlier + (later - earlier) / 2.0;
                (isLater(middle) == wasLater ? earlier : later) = middle;
            }
            return wasLater ? later : earlier;
        }
    return inTransform.UnmapTime(inSourceTime, false);
}

// What a keyframe accompanies on one clip is played by another one at that time of its source.
TickTime TransformTime(const TickTime& inTime, const MF::ITimeTransformRef& inFrom, const MF::ITimeTransformRef& inTo)
{
    if (MF::IsLinear(inFrom)) return inTo->MapTime(inFrom->UnmapTime(inTime, false), false);
    const TickTime playTime = FindPlayTime(*inFrom, inTime);
    return inTime + (inTo->MapTime(playTime, false) - inFrom->MapTime(playTime, false));
}

// It leaves with the shape of the ramp in place of a speed.
bool StartsRamp(const MF::KeyframeBase& inKeyframe)
{
    return inKeyframe.GetTemporalInterpolationMode() == MF::kInterpolation_SpeedRamp;
}

// An ease is a speed, so between keyframes that move apart it slows down.
void StretchEase(MF::KeyframeBase& ioPrevious, MF::KeyframeBase& ioNext, const TickTime& inOldLength)
{
    if (StartsRamp(ioPrevious)) return;
    const double stretch = std::abs((ioNext.GetPosition() - ioPrevious.GetPosition()) / inOldLength);
    if (stretch == 0.0) return;
    for (MF::TemporalEaseData* const ease :
         {&ioPrevious.GetTemporalEase(MF::kfDirection_Outgoing), &ioNext.GetTemporalEase(MF::kfDirection_Incoming)})
        ease->SetSpeed(ease->GetSpeed() / stretch);
}

// On a clip that plays the other way a value that rose falls, and a path leads back.
void TurnRound(MF::KeyframeBase& ioKeyframe)
{
    if (StartsRamp(ioKeyframe)) return;
    constexpr ORX::UInt32 kIncoming = MF::kfDirection_Incoming, kOutgoing = MF::kfDirection_Outgoing;
    MF::TemporalEaseData &incoming = ioKeyframe.GetTemporalEase(kIncoming),
                         &outgoing = ioKeyframe.GetTemporalEase(kOutgoing);
    std::swap(incoming, outgoing);
    if (auto* const point = dynamic_cast<MF::PointKeyframe*>(&ioKeyframe)) {
        const auto tangent = point->GetSpatialTangent(kIncoming);
        point->SetSpatialTangent(kIncoming, point->GetSpatialTangent(kOutgoing));
        point->SetSpatialTangent(kOutgoing, tangent);
    } else {
        incoming.SetSpeed(-incoming.GetSpeed());
        outgoing.SetSpeed(-outgoing.GetSpeed());
    }
}

std::vector<SharedKeyframe> Transform(const MF::KeyframeVectorBase& inKeyframes, const MF::ITimeTransformRef& inFrom,
                                      const MF::ITimeTransformRef& inTo)
{
    std::vector<SharedKeyframe> moved;
    for (std::size_t i = 0; i < inKeyframes.GetCount(); ++i) {
        const MF::KeyframeBase& old = inKeyframes.GetKeyframe(i);
        moved.push_back(old.Clone());
        moved[i]->SetPosition(TransformTime(old.GetPosition(), inFrom, inTo));
        if (i > 0)
            StretchEase(*moved[i - 1], *moved[i], old.GetPosition() - inKeyframes.GetKeyframe(i - 1).GetPosition());
    }
    if (!moved.empty() && moved.front()->GetPosition() > moved.back()->GetPosition()) {
        std::ranges::reverse(moved);
        for (const SharedKeyframe& keyframe : moved) TurnRound(*keyframe);
    }
    return moved;
}

} // namespace

IActionRef KeyframedParamEditor::CreateSetTimeVaryingAction(bool inIsTimeVarying)
{
    return CreateEdit(ComponentSetTimeVaryingAction{PrivateOf(this), inIsTimeVarying}, false);
}

IActionRef KeyframedParamEditor::CreateSetLockedAction(bool inIsLocked)
{
    return CreateAction(ComponentSetLockedAction{PrivateOf(this), inIsLocked});
}

IActionRef KeyframedParamEditor::CreateSetValueAction(const MF::KeyframeBase& inKeyframe, bool /*inFlag*/)
{
    KEL_REQUIRE(inKeyframe.GetType() == ParamOf(this)->GetType());
    return CreateAction(ComponentSetValueAction{PrivateOf(this), inKeyframe.Clone()});
}

IActionRef KeyframedParamEditor::CreateAddKeyframeAction(const SharedKeyframe& inKeyframe)
{
    KEL_REQUIRE(inKeyframe && inKeyframe->GetType() == ParamOf(this)->GetType());
    return CreateEdit(ComponentAddKeyframeAction{PrivateOf(this), inKeyframe}, KeepsDataLock());
}

IActionRef KeyframedParamEditor::CreateAddKeyframeAction(const MF::KeyframeBase& inKeyframe)
{
    return CreateAddKeyframeAction(inKeyframe.Clone());
}

IActionRef KeyframedParamEditor::CreateAddKeyframeVectorAction(const MF::KeyframeVectorBase& inKeyframeVector)
{
    KEL_REQUIRE(inKeyframeVector.GetParamType() == ParamOf(this)->GetType());
    return CreateEdit(ComponentAddKeyframeVectorAction{PrivateOf(this), inKeyframeVector.Clone()}, KeepsDataLock());
}

IActionRef KeyframedParamEditor::CreateRemoveKeyframeAction(const Time& inTime)
{
    return CreateEdit(ComponentRemoveKeyframeAction{PrivateOf(this), inTime}, KeepsDataLock());
}

IActionRef KeyframedParamEditor::CreateRemoveKeyframeRangeAction(const Time& inStart, const Time& inEnd)
{
    return CreateEdit(ComponentRemoveKeyframeRangeAction{PrivateOf(this), inStart, inEnd}, KeepsDataLock());
}

IActionRef KeyframedParamEditor::CreateUpdateKeyframeAction(const SharedKeyframe& inKeyframe, bool inDataLockFlag)
{
    const IComponentParamRef param = ParamOf(this);
    KEL_REQUIRE(inKeyframe && inKeyframe->GetType() == param->GetType());
    if (Time stored; param->FindNearestKeyframe(inKeyframe->GetPosition(), kMinKeyframeDistance, stored))
        inKeyframe->SetPosition(stored);
    return CreateEdit(ComponentUpdateKeyframeAction{PrivateOf(this), inKeyframe}, inDataLockFlag || KeepsDataLock());
}

IActionRef KeyframedParamEditor::CreateUpdateKeyframeAction(const MF::KeyframeBase& inKeyframe, bool inDataLockFlag)
{
    return CreateUpdateKeyframeAction(inKeyframe.Clone(), inDataLockFlag);
}

IActionRef KeyframedParamEditor::CreateMoveKeyframeAction(const MF::KeyframeBase& inKeyframe, const Time& inNewTime,
                                                          double inValueChange)
{
    KEL_REQUIRE(inKeyframe.GetType() == ParamOf(this)->GetType());
    return CreateEdit(ComponentMoveKeyframeAction{PrivateOf(this), inKeyframe.Clone(), inNewTime, inValueChange},
                      KeepsDataLock());
}

IActionRef KeyframedParamEditor::CreateMoveSegmentAction(const Time& inTime, double inValueChange)
{
    return CreateEdit(ComponentMoveSegmentAction{PrivateOf(this), inTime, inValueChange}, KeepsDataLock());
}

IActionRef KeyframedParamEditor::CreateRippleAction(const Time& inPosition, const Time& inAmount)
{
    KEL_REQUIRE(inPosition >= kTime_Zero);
    return CreateEdit(ComponentParamRippleAction{PrivateOf(this), inPosition, inAmount}, KeepsDataLock());
}

// Where there is no keyframe now, one that comes later has to go again.
IActionRef KeyframedParamEditor::CreateKeyframeAtTimeAction(const Time& inTime)
{
    const IComponentParamRef param = ParamOf(this);
    if (!param->IsTimeVarying()) {
        const SharedKeyframe value = param->GetStartKeyframe();
        param->GetValueAtTime(inTime, nullptr, value.get());
        return CreateAddKeyframeAction(value);
    }
    if (!param->HasKeyframeAt(inTime)) return CreateRemoveKeyframeAction(inTime);
    return CreateAddKeyframeAction(param->GetKeyframeRefAtTime(inTime));
}

IActionRef KeyframedParamEditor::TransformKeyframes(const MF::ITimeTransformRef& inFromTimeTransform,
                                                    const MF::ITimeTransformRef& inToTimeTransform)
{
    KEL_REQUIRE(inFromTimeTransform != NULL);
    KEL_REQUIRE(inToTimeTransform != NULL);
    KEL_REQUIRE(ParamOf(this)->IsTimeVarying());
    const auto keyframes = PrivateOf(this)->GetKeyframeVector(kTime_Min, kTime_Max), moved = keyframes->CreateEmpty();
    for (const SharedKeyframe& keyframe : Transform(*keyframes, inFromTimeTransform, inToTimeTransform))
        moved->Append(*keyframe);
    const ICompoundActionRef action = CreateCompoundAction();
    const bool isLocked = ParamOf(this)->IsLocked(); // against the user alone
    if (isLocked) action->AddAction(CreateSetLockedAction(false));
    action->AddAction(CreateRemoveKeyframeRangeAction(kTime_Min, kTime_Max));
    action->AddAction(CreateEdit(ComponentAddKeyframeVectorAction{PrivateOf(this), moved}, KeepsDataLock()));
    if (isLocked) action->AddAction(CreateSetLockedAction(true));
    return IActionRef(action);
}

IActionRef KeyframedParamEditor::CreateOffsetKeyframesAction(const Time& inOffset)
{
    return CreateEdit(OffsetKeyframesAction{PrivateOf(this), inOffset}, false);
}

} // namespace BE
