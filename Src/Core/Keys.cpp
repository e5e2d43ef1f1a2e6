#include "BE/Core/Keys.h"

#include <unordered_map>

#include "BE/Core/Conversion.h"

namespace BE {

ORX::ImmutableString Key::Interned(const char* inLiteral)
{
    thread_local std::unordered_map<const char*, ORX::ImmutableString> sTexts;
    ORX::ImmutableString& text = sTexts[inLiteral];
    if (text.empty()) text = ORX::ImmutableString::CreateStatic(inLiteral);
    return text;
}

ORX::ImmutableString CreateKey(const kelcore::UTF16String& inText)
{
    return ORX::ImmutableString::CreateDynamic(inText);
}

ORX::ImmutableString CreateKeyWithIndex(ORX::ImmutableString inKey, ORX::UInt32 inIndex)
{
    return CreateKeyWithSuffix(inKey, ValueToUTF8(inIndex));
}

ORX::ImmutableString CreateKeyWithSuffix(ORX::ImmutableString inKey, std::string_view inSuffix)
{
    return ORX::ImmutableString::CreateDynamic(std::string(inKey.View()).append(inSuffix));
}

} // namespace BE
