#pragma once
#include <cstddef>
#include <string_view>
#include <type_traits>

#include "kelcore/String.h"

namespace kelcore::utility {

UTF16String AsciiToUTF16(std::string_view inText);                  // each byte becomes one unit

// A malformed sequence or lone surrogate becomes U+FFFD.
UTF8String UTF16to8(std::u16string_view inText);
UTF16String UTF8to16(std::string_view inText);

} // namespace kelcore::utility
