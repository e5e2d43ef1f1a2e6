#pragma once
#include "Component/Audio/DisplayValue.h"
#include "ORX/Strings.h"
#include "kelcore/Localizer.h"

namespace BE {

// A slider of a built-in audio component. Name and units are keys for the localizer.
struct ParamSpec {
    const char* name;
    const char* units;
    float start;
    bool isInverted;
    DisplayValue::TextFunction text;
};

inline kelcore::UTF16String Localize(const char* inKey) { return kelcore::config::Localizer::Get().GetText(inKey); }
inline ORX::ImmutableString LocalizeName(const char* inKey)
{
    return ORX::ImmutableString::CreateDynamic(Localize(inKey));
}

} // namespace BE
