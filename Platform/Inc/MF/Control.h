#pragma once
#include "MF/ParamValue.h"
#include "ORX/Unknown.h"

namespace MF {

// What the control of an effect's user interface shows and sets. The value objects have the parameter's type.
struct IControl : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IControl, "12D55F20-E9D2-4A23-86EC-FD8CD7F80D8C")
    virtual void GetUpperBound(ParamValueBase& outUpperBound) = 0;
    virtual void GetLowerBound(ParamValueBase& outLowerBound) = 0;
    virtual void GetRangeUpperBound(ParamValueBase& outUpperBound) = 0; // of the slider
    virtual void GetRangeLowerBound(ParamValueBase& outLowerBound) = 0;
    virtual void GetControlValue(ParamValueBase& outValue) = 0;
    virtual void SetControlValue(const ParamValueBase& inValue) = 0; // what is shown; changes no keyframe
    // The user let go of the control. Without automation the project keeps the value of an audio parameter, but has no
    // step of undo for it.
    virtual void CommitControlValue() = 0;
    virtual kelcore::UTF16String GetControlValueText() = 0;
    virtual kelcore::UTF16String GetUnitsText() = 0;
};
using IControlRef = ORX::InterfaceRef<IControl>;

} // namespace MF
