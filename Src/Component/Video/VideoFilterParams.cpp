#include "Component/Video/VideoFilterParams.h"

#include "BE/Component/ControlTypes.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "BE/Core/ICompoundAction.h"
#include "Component/VideoComponentParamClasses.h"

namespace BE {

namespace {

using ParamList = Component::ParamList;
using Point = MF::PointKeyframe::ValueType;

// The default value of a definition, as a keyframe.
template <class K>
ORX::ObjectPtr<MF::KeyframeBase> GetDefault(IVideoFilter& inFilter, ORX::UInt32 inIndex)
{
    MF::ParamValue<typename K::ValueType> value;
    inFilter.GetParamDefaultValue(inIndex, value);
    const auto keyframe = std::make_shared<K>();
    keyframe->SetValue(value.GetValue());
    return keyframe;
}

// A bound stops at the other one, so the upper bound makes room first and settles last.
template <class T>
void ApplyBounds(const IComponentParamRef& inParam, IVideoFilter& inFilter, ORX::UInt32 inIndex)
{
    MF::ParamValue<T> lower, upper;
    inFilter.GetParamBounds(inIndex, lower, upper);
    const IComponentParamPrivateRef param(inParam);
    param->SetUpperBound(upper);
    param->SetLowerBound(lower);
    param->SetUpperBound(upper);

    inFilter.GetParamRange(inIndex, lower, upper);
    const IComponentParamEditorRef editor(inParam);
    editor->SetRangeUpperBound(upper);
    editor->SetRangeLowerBound(lower);
    editor->SetRangeUpperBound(upper);
}

void ApplyNoBounds(const IComponentParamRef&, IVideoFilter&, ORX::UInt32) {}

struct ValueType {
    ORX::UInt32 code;
    ORX::ObjectPtr<MF::KeyframeBase> (*getDefault)(IVideoFilter&, ORX::UInt32);
    void (*applyBounds)(const IComponentParamRef&, IVideoFilter&, ORX::UInt32);
};

template <class T>
constexpr ValueType kScalar{MF::ParamType<T>::kCode, GetDefault<MF::Keyframe<T>>, ApplyBounds<T>};

constexpr ValueType kValueTypes[] = {kScalar<ORX::SInt32>,
                                     kScalar<ORX::UInt32>,
                                     kScalar<ORX::SInt64>,
                                     kScalar<ORX::UInt64>,
                                     kScalar<float>,
                                     kScalar<double>,
                                     kScalar<kelcore::UTF16String>,
                                     kScalar<bool>,
                                     {MF::ParamType<MF::BinaryData>::kCode, GetDefault<MF::ArbKeyframe>, ApplyNoBounds},
                                     {MF::ParamType<Point>::kCode, GetDefault<MF::PointKeyframe>, ApplyNoBounds}};

const ValueType& ValueTypeOf(const IComponentParamRef& inParam)
{
    for (const ValueType& type : kValueTypes)
        if (type.code == inParam->GetType()) return type;
    throw -1;
}

void SetDefault(const IComponentParamRef& inParam, IVideoFilter& inFilter, ORX::UInt32 inIndex)
{
    IComponentParamPrivateRef(inParam)->SetValue(*ValueTypeOf(inParam).getDefault(inFilter, inIndex));
}

IComponentParamRef CreateParam(IVideoFilter& inFilter, ORX::UInt32 inIndex)
{
    const IComponentParamRef param = CreateParamForType(inFilter.GetParamType(inIndex));
    IComponentParamPrivateRef(param)->SetTimeVarying(false, false);
    VideoFilterParams::Refresh(param, inFilter, inIndex);
    SetDefault(param, inFilter, inIndex);
    IComponentParamPrivateRef(param)->SetParameterID(inFilter.GetParamID(inIndex));
    return param;
}

IComponentParamRef FindByID(const ParamList& inParams, ORX::SInt32 inID)
{
    if (inID == kInvalidParameterID) return {};
    for (const IComponentParamRef& param : inParams)
        if (const IComponentParamPrivateRef each{param}; each && each->GetParameterID() == inID) return param;
    return {};
}

// Effects whose switches were numbers once.
bool HadNumbersForSwitches(const ORX::ImmutableString& inMatchName)
{
    return inMatchName == Key("KT.VRLK Alpha Glow") || inMatchName == Key("KT.VRLK Extract") ||
           inMatchName == Key("KT.VRLK Convolution Kernel New");
}

void TakeOverSwitch(const IComponentParamRef& inOldParam, const IComponentParamRef& inParam)
{
    if (inOldParam->GetParameterControlType() != kControlType_Ten) return;
    if (inOldParam->GetType() != MF::ParamType<ORX::SInt32>::kCode) return;
    if (inParam->GetType() != MF::ParamType<bool>::kCode) return;
    MF::Keyframe<ORX::SInt32> number;
    inOldParam->GetValueAtTime(kelmediatypes::kTime_Zero, nullptr, &number);
    IComponentParamEditorRef(inParam)->SetCurrentValue(MF::ParamValue<bool>(number.GetValue() != 0));
}

// The parameter that a definition had before. Some effects are older than the IDs, so there the place tells.
IComponentParamRef FindOldParam(const ParamList& inOldParams, IVideoFilter& inFilter, ORX::UInt32 inIndex)
{
    const ORX::ImmutableString matchName = inFilter.GetMatchName();
    const bool isOpacity = matchName == kMatchName_Opacity;
    if (!isOpacity && matchName != kMatchName_Motion && !HadNumbersForSwitches(matchName))
        return FindByID(inOldParams, inFilter.GetParamID(inIndex));
    const bool isLeft = inIndex < inOldParams.size() && !(isOpacity && inIndex > 0);
    return isLeft ? inOldParams[inIndex] : nullptr;
}

IActionRef CreateResetParamAction(const IComponentParamRef& inParam, IVideoFilter& inFilter, ORX::UInt32 inIndex,
                                  const kelmediatypes::TickTime& inTime)
{
    const IComponentParamEditorRef editor(inParam);
    const ORX::ObjectPtr<MF::KeyframeBase> keyframe = ValueTypeOf(inParam).getDefault(inFilter, inIndex);
    keyframe->SetPosition(inTime);
    if (!inParam->IsTimeVarying()) return editor->CreateSetValueAction(*keyframe, false);
    if (!inParam->HasKeyframeAt(inTime)) return editor->CreateAddKeyframeAction(*keyframe);
    return editor->CreateUpdateKeyframeAction(*keyframe, false);
}

MF::PointKeyframe MakePointKeyframe(const MF::Keyframe<ORX::SInt64>& inKeyframe)
{
    constexpr double kUnit = 6553600;
    MF::PointKeyframe point;
    point.SetPosition(inKeyframe.GetPosition());
    point.SetTemporalInterpolationMode(inKeyframe.GetTemporalInterpolationMode());
    point.SetTemporalModeFlags(inKeyframe.GetTemporalModeFlags());
    for (const ORX::UInt32 direction : {MF::kfDirection_Incoming, MF::kfDirection_Outgoing})
        point.GetTemporalEase(direction) = inKeyframe.GetTemporalEase(direction);
    point.SetSpatialInterpolationMode(MF::kInterpolation_Linear);
    point.SetSpatialModeFlags(0);
    const ORX::SInt64 value = inKeyframe.GetValue();
    point.SetValue({ORX::SInt32(value >> 32) / kUnit, ORX::SInt32(value) / kUnit});
    return point;
}

} // namespace

namespace VideoFilterParams {

ParamList Create(IVideoFilter& inFilter)
{
    const bool isChangeToColor = inFilter.GetMatchName() == Key("QX.VRLK Change To Color");
    ParamList params;
    for (ORX::UInt32 i = 0; i < inFilter.GetParamCount(); ++i) {
        params.push_back(CreateParam(inFilter, i));
        if (!isChangeToColor || i < 5 || i > 7) continue;
        // Three parameters of this effect end at 1, whatever it says.
        IComponentParamPrivateRef(params.back())->SetUpperBound(MF::ParamValue<float>(1));
        SetDefault(params.back(), inFilter, i);
    }
    return params;
}

bool Match(const ParamList& inParams, IVideoFilter& inFilter)
{
    if (inParams.size() != inFilter.GetParamCount()) return false;
    for (ORX::UInt32 i = 0; i < inParams.size(); ++i) {
        if (inParams[i]->GetType() != inFilter.GetParamType(i)) return false;
        const IComponentParamPrivateRef param(inParams[i]);
        const ORX::SInt32 id = param->GetParameterID(), filterID = inFilter.GetParamID(i);
        if (id == filterID || filterID == kInvalidParameterID) continue;
        if (id != kInvalidParameterID) return false;
        param->SetParameterID(filterID);
    }
    return true;
}

ParamList Rebuild(const ParamList& inOldParams, IVideoFilter& inFilter)
{
    const bool hasOldSwitches = HadNumbersForSwitches(inFilter.GetMatchName());
    ParamList params;
    for (ORX::UInt32 i = 0; i < inFilter.GetParamCount(); ++i) {
        const IComponentParamRef old = FindOldParam(inOldParams, inFilter, i);
        const bool isKept = old && old->GetType() == inFilter.GetParamType(i);
        params.push_back(isKept ? old : CreateParam(inFilter, i));
        if (old && !isKept && hasOldSwitches) TakeOverSwitch(old, params.back());
    }
    return params;
}

void Refresh(const IComponentParamRef& inParam, IVideoFilter& inFilter, ORX::UInt32 inIndex)
{
    const IComponentParamPrivateRef param(inParam);
    param->SetName(ORX::ImmutableString::CreateDynamic(inFilter.GetParamName(inIndex)), false);
    ValueTypeOf(inParam).applyBounds(inParam, inFilter, inIndex);
    param->SetDiscontinuousInterpolate(inFilter.GetParamDiscontinuous(inIndex));
    const ORX::UInt32 controlType = inFilter.GetParamControlType(inIndex);
    param->SetParameterControlType(controlType);
    if (controlType == kControlType_WithSubType) param->SetControlSubType(inFilter.GetParamControlSubType(inIndex));
}

void AssignOwners(const Component& inComponent, IVideoFilter& inFilter, ORX::SInt32 inVideoFilterType)
{
    if (inVideoFilterType < kVideoFilterType_KT || inVideoFilterType > kVideoFilterType_ZF) return;
    for (ORX::UInt32 i = 0; i < inFilter.GetParamCount(); ++i) {
        const ORX::UInt32 controlType = inFilter.GetParamControlType(i);
        bool hasOwner = controlType == kControlType_Arbitrary;
        if (inVideoFilterType == kVideoFilterType_QX) {
            const bool isBinary = inFilter.GetParamType(i) == MF::ParamType<MF::BinaryData>::kCode;
            hasOwner = isBinary && (hasOwner || controlType == kControlType_Ten);
        }
        if (hasOwner) IComponentParamPrivateRef(inComponent.GetParam(i))->SetOwner(inFilter.GetParamOwner(i));
    }
}

IActionRef CreateResetAction(const Component& inComponent, IVideoFilter& inFilter,
                             const kelmediatypes::TickTime& inTime)
{
    const ICompoundActionRef reset = CreateCompoundAction();
    for (ORX::UInt32 i = 0; i < inFilter.GetParamCount(); ++i)
        reset->AddAction(CreateResetParamAction(inComponent.GetParam(i), inFilter, i, inTime));
    return IActionRef(reset);
}

IComponentParamRef ConvertLegacyPoint(const IComponentParamRef& inParam)
{
    using Number = MF::Keyframe<ORX::SInt64>;
    if (inParam->GetType() != MF::ParamType<ORX::SInt64>::kCode) return {};
    const IComponentParamRef result = CreateParamForType(MF::ParamType<Point>::kCode);
    const IComponentParamPrivateRef point(result);
    point->SetName(ORX::ImmutableString::CreateDynamic(inParam->GetName()), false);
    point->SetParameterControlType(kControlType_Point);
    point->SetTimeVarying(inParam->IsTimeVarying(), false);
    point->SetValue(MakePointKeyframe(static_cast<const Number&>(*inParam->GetStartKeyframe())));
    if (!inParam->IsTimeVarying()) return result;

    using namespace kelmediatypes;
    const auto keyframes = std::make_shared<MF::KeyframeVector<MF::PointKeyframe>>();
    const auto numbers = IComponentParamPrivateRef(inParam)->GetKeyframeVector(kTime_Min, kTime_Max);
    for (const Number& number : static_cast<const MF::KeyframeVector<Number>&>(*numbers).mKeyframes)
        keyframes->mKeyframes.push_back(MakePointKeyframe(number));
    point->AddKeyframeVector(keyframes);
    return result;
}

} // namespace VideoFilterParams

} // namespace BE
