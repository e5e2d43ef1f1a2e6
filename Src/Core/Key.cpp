#include "Core/Key.h"

#include <unordered_map>

namespace BE {

ORX::ImmutableString Key::Interned(const char* inLiteral)
{
    thread_local std::unordered_map<const char*, ORX::ImmutableString> sTexts;
    ORX::ImmutableString& text = sTexts[inLiteral];
    if (text.empty()) text = ORX::ImmutableString::CreateStatic(inLiteral);
    return text;
}

} // namespace BE
