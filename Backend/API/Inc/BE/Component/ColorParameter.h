#pragma once
#include "BE/Export.h"
#include "ORX/Types.h"

namespace BE {

// A colour parameter holds four channels of 16 bits, the first in the highest bits. Each is a value from 0 up to 256 in
// steps of 1/256; what lies outside wraps around. Colours have no eases: for those, let a number from 0 to 1 blend two
// colours.
BE_EXPORT void ConvertColorParameterToValue(ORX::UInt64 inColor, float& outFirst, float& outSecond, float& outThird,
                                            float& outFourth);
BE_EXPORT void ConvertValueToColorParameter(float inFirst, float inSecond, float inThird, float inFourth,
                                            ORX::UInt64& outColor);

} // namespace BE
