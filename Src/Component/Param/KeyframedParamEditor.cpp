#include "Component/KeyframedParamEditor.h"

#include "BE/Core/ICompoundAction.h"
#include "Component/Action/ParamActions.h"

namespace BE {

namespace {

using kelmediatypes::kTime_Max, kelmediatypes::kTime_Min, kelmediatypes::kTime_Zero;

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
    const auto transform = [&](const Time& inTime) {
        return inToTimeTransform->MapTime(inFromTimeTransform->UnmapTime(inTime, false), false);
    };
    const bool isReversed = transform(Time(1.0)) > transform(Time(2.0));

    const auto keyframes = PrivateOf(this)->GetKeyframeVector(kTime_Min, kTime_Max), moved = keyframes->CreateEmpty();
    const std::size_t count = keyframes->GetCount();
    for (std::size_t i = 0; i < count; ++i) {
        MF::KeyframeBase& keyframe = moved->Append(keyframes->GetKeyframe(isReversed ? count - 1 - i : i));
        keyframe.SetPosition(transform(keyframe.GetPosition()));
    }
    const ICompoundActionRef action = CreateCompoundAction();
    action->AddAction(CreateRemoveKeyframeRangeAction(kTime_Min, kTime_Max));
    action->AddAction(CreateEdit(ComponentAddKeyframeVectorAction{PrivateOf(this), moved}, KeepsDataLock()));
    return IActionRef(action);
}

IActionRef KeyframedParamEditor::CreateOffsetKeyframesAction(const Time& inOffset)
{
    return CreateEdit(OffsetKeyframesAction{PrivateOf(this), inOffset}, false);
}

} // namespace BE
