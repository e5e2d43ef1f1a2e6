#include "BE/Core/Keys.h"

#include "BE/Core/Conversion.h"

namespace BE {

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
