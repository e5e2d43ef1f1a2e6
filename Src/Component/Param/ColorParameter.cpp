#include "BE/Component/ColorParameter.h"

#include <cmath>

namespace BE {

void ConvertColorParameterToValue(ORX::UInt64 inColor, float& outFirst, float& outSecond, float& outThird,
                                  float& outFourth)
{
    const auto channel = [inColor](int inShift) { return float(inColor >> inShift & 0xFFFF) / 256.0f; };
    outFirst = channel(48);
    outSecond = channel(32);
    outThird = channel(16);
    outFourth = channel(0);
}

void ConvertValueToColorParameter(float inFirst, float inSecond, float inThird, float inFourth, ORX::UInt64& outColor)
{
    outColor = 0;
    for (const float value : {inFirst, inSecond, inThird, inFourth}) {
        const double steps = std::fmod(value * 256.0, 65536.0); // not a number for an infinite value
        outColor = outColor << 16 | (std::isnan(steps) ? 0 : ORX::UInt64(ORX::SInt64(steps)) & 0xFFFF);
    }
}

} // namespace BE
