#pragma once
#include "MF/ParamValue.h"

namespace BE {

// The box of a control that shows its value in a unit of its own.
class DisplayValue final : public MF::ParamValue<float> {
public:
    using TextFunction = kelcore::UTF16String (*)(float inValue);

    static kelcore::UTF16String Decibels(float inGain);     // "-oo", "0.00", "+6.02"
    static kelcore::UTF16String Position(float inFraction); // "-100.00" to "+100.00"
    static kelcore::UTF16String Percent(float inFraction);  // "0.00" to "100.00"

    explicit DisplayValue(TextFunction inText, float inValue = 0.0f) : ParamValue(inValue), mText(inText) {}

    kelcore::UTF16String ToString() const override { return mText(GetValue()); }
    ORX::ObjectPtr<ParamValue> Clone() const override { return std::make_shared<DisplayValue>(*this); }

private:
    TextFunction mText;
};

} // namespace BE
