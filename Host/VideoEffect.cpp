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

void Fill(MF::ParamValueBase& outValue, std::u16string_view inText) { Fill(outValue, kelcore::UTF16String(inText)); }

template <class T> constexpr ORX::UInt32 kType = MF::ParamType<T>::kCode;
template <> constexpr ORX::UInt32 kType<std::u16string_view> = MF::ParamType<kelcore::UTF16String>::kCode;

} // namespace

kelcore::UTF16String VideoEffect::GetParamName(ORX::UInt32 inIndex)
{
    return kelcore::UTF16String(mDefinition.params[inIndex].name);
}

ORX::UInt32 VideoEffect::GetParamType(ORX::UInt32 inIndex)
{
    const auto typeOf = []<class T>(const T&) { return kType<T>; };
    return std::visit(typeOf, mDefinition.params[inIndex].defaultValue);
}

ORX::UInt32 VideoEffect::GetParamControlType(ORX::UInt32 inIndex)
{
    const auto& value = mDefinition.params[inIndex].defaultValue;
    if (std::holds_alternative<Point>(value)) return BE::kControlType_Point;
    if (std::holds_alternative<std::u16string_view>(value)) return BE::kControlType_Arbitrary;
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

// Whole numbers are choices, such as a blend mode, so there is nothing between two of them. Nor is there with texts.
bool VideoEffect::GetParamDiscontinuous(ORX::UInt32 inIndex)
{
    const auto& value = mDefinition.params[inIndex].defaultValue;
    return std::holds_alternative<ORX::SInt32>(value) || std::holds_alternative<std::u16string_view>(value);
}

BE::IClipTrackItemRef VideoEffect::GetClipTrackItem() { return nullptr; }
