#pragma once
#include <string_view>

#include "BE/Export.h"
#include "ORX/Strings.h"

namespace BE {

// Keys that depend on data. Equal texts give equal keys.
BE_EXPORT ORX::ImmutableString CreateKey(const kelcore::UTF16String& inText);
BE_EXPORT ORX::ImmutableString CreateKeyWithIndex(ORX::ImmutableString inKey, ORX::UInt32 inIndex);      // "Track", 12 -> "Track12"
BE_EXPORT ORX::ImmutableString CreateKeyWithSuffix(ORX::ImmutableString inKey, std::string_view inSuffix);

} // namespace BE
