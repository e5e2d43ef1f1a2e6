#include "VideoEffect.h"

#include "BE/Component/ControlTypes.h"
#include "BE/Sequence/IClipTrackItem.h"

namespace {

// The engine hands in a value object of the parameter's type.
template <class T>
void Fill(MF::ParamValueBase& outValue, const T& inValue)
{
    static_cast<MF::ParamValue<T>&>(outValue).SetValue(inValue);
}

} // namespace

kelcore::UTF16String VideoEffect::GetParamName(ORX::UInt32 inIndex)
{
    return kelcore::UTF16String(mDefinition.params[inIndex].name);
}

ORX::UInt32 VideoEffect::GetParamType(ORX::UInt32 inIndex)
{
    const auto typeOf = []<class T>(const T&) -> ORX::UInt32 { return MF::ParamType<T>::kCode; };
    return std::visit(typeOf, mDefinition.params[inIndex].defaultValue);
}

ORX::UInt32 VideoEffect::GetParamControlType(ORX::UInt32 inIndex)
{
    const auto& value = mDefinition.params[inIndex].defaultValue;
    if (std::holds_alternative<Point>(value)) return BE::kControlType_Point;
    return std::holds_alternative<bool>(value) ? BE::kControlType_Switch : BE::kControlType_Slider;
}

void VideoEffect::GetParamDefaultValue(ORX::UInt32 inIndex, MF::ParamValueBase& outValue)
{
    std::visit([&](const auto& value) { Fill(outValue, value); }, mDefinition.params[inIndex].defaultValue);
}

void VideoEffect::GetParamBounds(ORX::UInt32 inIndex, MF::ParamValueBase& outLower, MF::ParamValueBase& outUpper)
{
    const Param& param = mDefinition.params[inIndex];
    const auto fillBounds = [&]<class T>(const T&) {
        if constexpr (std::is_arithmetic_v<T>) {
            Fill(outLower, T(param.lowerBound));
            Fill(outUpper, T(param.upperBound));
        }
    };
    std::visit(fillBounds, param.defaultValue);
}

void VideoEffect::GetParamRange(ORX::UInt32 inIndex, MF::ParamValueBase& outLower, MF::ParamValueBase& outUpper)
{
    GetParamBounds(inIndex, outLower, outUpper);
}

// Whole numbers are choices, such as a blend mode, so there is nothing between two of them.
bool VideoEffect::GetParamDiscontinuous(ORX::UInt32 inIndex)
{
    return std::holds_alternative<ORX::SInt32>(mDefinition.params[inIndex].defaultValue);
}

BE::IClipTrackItemRef VideoEffect::GetClipTrackItem() { return nullptr; }
