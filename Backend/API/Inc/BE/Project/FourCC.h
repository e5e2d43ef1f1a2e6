#pragma once
#include <string_view>

#include "ORX/Types.h"

namespace BE {

// A code of four characters, by which hosts name exporters, file types and codecs. The first is the highest byte.
using FourCC = ORX::UInt32;

// Characters that the text lacks are zero.
constexpr FourCC MakeFourCC(std::string_view inText)
{
    FourCC code = 0;
    for (std::size_t i = 0; i < 4; ++i) code = code << 8 | (i < inText.size() ? ORX::UInt8(inText[i]) : 0);
    return code;
}

} // namespace BE
