#pragma once
#include "BE/Component/IComponentParam.h"

namespace BE {

// A parameter that can be animated. The box holds the value of its control, gives that its text, and at first the
// static value. Types other than float and bool give an empty reference.
IComponentParamRef CreateAudioComponentParam(ORX::UInt32 inType, const ORX::ImmutableString& inName,
                                             const ORX::ImmutableString& inUnits,
                                             const ORX::ObjectPtr<MF::ParamValueBase>& inBox,
                                             const MF::ParamValueBase& inLowerBound,
                                             const MF::ParamValueBase& inUpperBound, bool inIsRangeLocked,
                                             bool inIsInverted, ORX::UInt32 inControlType);

// The same as a slider, and as a switch.
IComponentParamRef CreateFloatAudioParam(const ORX::ImmutableString& inName, const ORX::ImmutableString& inUnits,
                                         const ORX::ObjectPtr<MF::ParamValue<float>>& inBox, float inLowerBound,
                                         float inUpperBound, bool inIsRangeLocked, bool inIsInverted);
IComponentParamRef CreateBoolAudioParam(const ORX::ImmutableString& inName,
                                        const ORX::ObjectPtr<MF::ParamValue<bool>>& inBox);

// One without name, value or bounds.
IComponentParamRef CreateDefaultAudioComponentParam(ORX::UInt32 inType);

void RegisterAudioComponentParamClasses();

} // namespace BE
