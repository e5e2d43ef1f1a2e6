/*
 * Keeps the parameter list of a video effect in step with the definitions of its filter, index by
 * index. Create builds a list from the definitions alone, Match tests an existing list, and
 * Rebuild makes a fitting one that reuses old parameters found by ID or, for a few effects, by
 * place. New parameters come from CreateParam, which calls Refresh for name, bounds and controls
 * before it sets the default. A table of value types turns the type code known at run time into
 * calls of typed templates. Surplus old parameters follow the defined ones and need an ID to stay.
 */
#include "Component/Video/VideoFilterParams.h"

#include <algorithm>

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
    // Each call makes a new keyframe, so CreateResetParamAction may move its copy in time without
    // affecting other users.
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
    // Going from 5..10 to 0..1 needs the last call: the upper bound first stops at 5, the lower
    // one drops to 0, and only then can the upper one reach 1. Going from 0..1 to 5..10 needs the
    // first call, or the lower bound would stop at 1.
    MF::ParamValue<T> lower, upper;
    inFilter.GetParamBounds(inIndex, lower, upper);
    const IComponentParamPrivateRef param(inParam);
    param->SetUpperBound(upper);
    param->SetLowerBound(lower);
    param->SetUpperBound(upper);

    // The range is a second pair of limits, set through the editor interface in the same order.
    // The two variables are reused, so the bounds must have been applied before this point.
    inFilter.GetParamRange(inIndex, lower, upper);
    const IComponentParamEditorRef editor(inParam);
    editor->SetRangeUpperBound(upper);
    editor->SetRangeLowerBound(lower);
    editor->SetRangeUpperBound(upper);
}

// Fills the table slot for types without bounds, so that Refresh can call applyBounds without a
// null check.
void ApplyNoBounds(const IComponentParamRef&, IVideoFilter&, ORX::UInt32) {}

// Ties a type code to functions instantiated for the matching C++ type. A further type needs its
// own row in kValueTypes, or ValueTypeOf throws for it.
struct ValueType {
    ORX::UInt32 code;
    ORX::ObjectPtr<MF::KeyframeBase> (*getDefault)(IVideoFilter&, ORX::UInt32);
    void (*applyBounds)(const IComponentParamRef&, IVideoFilter&, ORX::UInt32);
};

// Takes the code, the keyframe class and the bounds from one T, so a row cannot mix types. Binary
// data and points use other keyframe classes and are therefore written out in the table.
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
    // There is no fallback row: a code outside the table throws an int, so callers need not test
    // the result.
    throw -1;
}

void SetDefault(const IComponentParamRef& inParam, IVideoFilter& inFilter, ORX::UInt32 inIndex)
{
    // The temporary pointer lives until the end of the full expression, so the keyframe outlasts
    // the SetValue call.
    IComponentParamPrivateRef(inParam)->SetValue(*ValueTypeOf(inParam).getDefault(inFilter, inIndex));
}

// The default comes after Refresh, so that the bounds of the filter are already set when the value
// arrives. Refresh leaves the ID alone, which is why it is set here.
IComponentParamRef CreateParam(IVideoFilter& inFilter, ORX::UInt32 inIndex)
{
    const IComponentParamRef param = CreateParamForType(inFilter.GetParamType(inIndex));
    IComponentParamPrivateRef(param)->SetTimeVarying(false, false);
    VideoFilterParams::Refresh(param, inFilter, inIndex);
    SetDefault(param, inFilter, inIndex);
    IComponentParamPrivateRef(param)->SetParameterID(inFilter.GetParamID(inIndex));
    return param;
}

ORX::SInt32 IDOf(const IComponentParamRef& inParam) { return IComponentParamPrivateRef(inParam)->GetParameterID(); }

bool HasNoID(const IComponentParamRef& inParam) { return IDOf(inParam) == kInvalidParameterID; }

bool Defines(IVideoFilter& inFilter, ORX::SInt32 inID)
{
    // A definition may lack an ID too. Without this test it would seem to define every parameter
    // that has none.
    if (inID == kInvalidParameterID) return false;
    for (ORX::UInt32 i = 0; i < inFilter.GetParamCount(); ++i)
        if (inFilter.GetParamID(i) == inID) return true;
    return false;
}

// An invalid ID from the filter leaves the parameter's own ID in place, and an equal one causes no
// call.
void TakeOverID(const IComponentParamRef& inParam, ORX::SInt32 inID)
{
    if (inID != kInvalidParameterID && inID != IDOf(inParam)) IComponentParamPrivateRef(inParam)->SetParameterID(inID);
}

// Two versions may define a parameter with different types, and each has left one.
ParamList::iterator FindByID(ParamList& ioParams, ORX::SInt32 inID, ORX::UInt32 inType)
{
    if (inID == kInvalidParameterID) return ioParams.end();
    // Rebuild nulls the entries that it has reused, so the pointer is tested first. If ID 7 exists
    // as float and then as bool, a search for bool finds the second, and a search for SInt32 falls
    // back to the first.
    const auto hasID = [=](const auto& param) { return param && IDOf(param) == inID; };
    const auto found =
        std::ranges::find_if(ioParams, [&](const auto& param) { return hasID(param) && param->GetType() == inType; });
    return found == ioParams.end() ? std::ranges::find_if(ioParams, hasID) : found;
}

// Effects whose switches were numbers once.
bool HadNumbersForSwitches(const ORX::ImmutableString& inMatchName)
{
    return inMatchName == Key("KT.VRLK Alpha Glow") || inMatchName == Key("KT.VRLK Extract") ||
           inMatchName == Key("KT.VRLK Convolution Kernel New");
}

void TakeOverSwitch(const IComponentParamRef& inOldParam, const IComponentParamRef& inParam)
{
    // Only a 32-bit number under this control type that has become a bool is carried over. The
    // value at time zero decides, whatever keyframes follow: 0 gives false, 1 or -3 gives true.
    if (inOldParam->GetParameterControlType() != kControlType_Ten) return;
    if (inOldParam->GetType() != MF::ParamType<ORX::SInt32>::kCode) return;
    if (inParam->GetType() != MF::ParamType<bool>::kCode) return;
    MF::Keyframe<ORX::SInt32> number;
    inOldParam->GetValueAtTime(kelmediatypes::kTime_Zero, nullptr, &number);
    IComponentParamEditorRef(inParam)->SetCurrentValue(MF::ParamValue<bool>(number.GetValue() != 0));
}

// Some effects are older than the IDs.
bool IsFoundByPlace(const ORX::ImmutableString& inMatchName, ORX::UInt32 inIndex)
{
    // Opacity relies on the place for its first parameter alone, the other effects for all of
    // theirs.
    if (inMatchName == kMatchName_Opacity) return inIndex == 0;
    return inMatchName == kMatchName_Motion || HadNumbersForSwitches(inMatchName);
}

// The parameter that a definition had before. The place tells only where the plug-in does not know the ID.
ParamList::iterator FindOldParam(ParamList& ioOldParams, IVideoFilter& inFilter, ORX::UInt32 inIndex)
{
    const auto found = FindByID(ioOldParams, inFilter.GetParamID(inIndex), inFilter.GetParamType(inIndex));
    if (found != ioOldParams.end() || inIndex >= ioOldParams.size()) return found;
    if (!IsFoundByPlace(inFilter.GetMatchName(), inIndex)) return found;
    // The size test above keeps this iterator in range. A null entry has been reused already, and
    // an entry whose ID the filter still defines belongs to another definition, so neither is
    // taken.
    const auto there = ioOldParams.begin() + inIndex;
    return *there && !Defines(inFilter, IDOf(*there)) ? there : found;
}

// A constant parameter gets a new value. A time varying one gets a keyframe at inTime, added if
// there is none and updated otherwise, which is why the default keyframe is moved to that time
// first.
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

// The high 32 bits give the first coordinate and the low 32 bits the second; the cast to a signed
// type restores the sign of the low half. Halves of 3276800 and -6553600 become 0.5 and -1.0.
// Time, temporal mode and ease are copied, while the spatial mode is fixed to linear.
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
        // CreateParam set the default under the filter's own bound, so it is set again now that
        // the bound has changed.
        SetDefault(params.back(), inFilter, i);
    }
    return params;
}

// The list is const but its parameters are not: those without an ID may get one here, and they
// keep it even if a later index makes the result false.
bool Match(const ParamList& inParams, IVideoFilter& inFilter)
{
    const ORX::UInt32 count = inFilter.GetParamCount();
    if (inParams.size() < count) return false;
    // Parameters beyond the defined ones are tolerated only with an ID, the same rule by which
    // Rebuild appends them.
    if (std::any_of(inParams.begin() + count, inParams.end(), HasNoID)) return false;
    for (ORX::UInt32 i = 0; i < count; ++i) {
        const ORX::UInt32 type = inFilter.GetParamType(i);
        const ORX::SInt32 id = IDOf(inParams[i]), filterID = inFilter.GetParamID(i);
        if (inParams[i]->GetType() != type) return false;
        // Where the filter gives no ID, the equal type at this index is enough.
        if (id == filterID || filterID == kInvalidParameterID) continue;
        const auto fitsBetter = [=](const auto& each) { return IDOf(each) == filterID && each->GetType() == type; };
        // A different valid ID is a mismatch. A missing one is filled in, unless a parameter
        // elsewhere in the list has both the wanted ID and the type; then this one is in the wrong
        // place.
        if (id != kInvalidParameterID || std::ranges::any_of(inParams, fitsBetter)) return false;
        TakeOverID(inParams[i], filterID);
    }
    return true;
}

// Old parameters 1 (float), 2 (SInt32) and 3 (float) against definitions 1 (float) and 2 (bool)
// give the old 1, a new 2, the old 2 and the old 3. The list is taken by value because its entries
// are emptied on the way.
ParamList Rebuild(ParamList inOldParams, IVideoFilter& inFilter)
{
    const bool hadNumbers = HadNumbersForSwitches(inFilter.GetMatchName());
    ParamList params;
    for (ORX::UInt32 i = 0; i < inFilter.GetParamCount(); ++i) {
        const auto old = FindOldParam(inOldParams, inFilter, i);
        const bool isThere = old != inOldParams.end();
        if (isThere && (*old)->GetType() == inFilter.GetParamType(i)) {
            // The null left behind keeps the parameter from being found for a second definition
            // and from being appended at the end.
            params.push_back(std::exchange(*old, nullptr));
            TakeOverID(params.back(), inFilter.GetParamID(i));
        } else {
            params.push_back(CreateParam(inFilter, i));
            // The old parameter is only read here. It stays in the old list and is appended below
            // if it has an ID.
            if (isThere && hadNumbers) TakeOverSwitch(*old, params.back());
        }
    }
    // Without an ID none could be found again.
    std::ranges::copy_if(inOldParams, std::back_inserter(params), [](const auto& old) { return old && !HasNoID(old); });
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
    // For other control types the filter is not asked, and the parameter's subtype is left as it
    // was.
    if (controlType == kControlType_WithSubType) param->SetControlSubType(inFilter.GetParamControlSubType(inIndex));
}

void AssignOwners(const Component& inComponent, IVideoFilter& inFilter, ORX::SInt32 inVideoFilterType)
{
    // This relies on the numeric order of the filter types: whatever lies outside KT to ZF is left
    // alone.
    if (inVideoFilterType < kVideoFilterType_KT || inVideoFilterType > kVideoFilterType_ZF) return;
    for (ORX::UInt32 i = 0; i < inFilter.GetParamCount(); ++i) {
        const ORX::UInt32 controlType = inFilter.GetParamControlType(i);
        bool hasOwner = controlType == kControlType_Arbitrary;
        // For QX the value must be binary, and the control may be arbitrary or Ten. For the other
        // types an arbitrary control is enough, whatever the value type.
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
    // One action per definition goes into a single compound. The component needs a parameter at
    // each defined index, while surplus ones beyond them are not reset.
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
    point->SetParameterID(IDOf(inParam));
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
