#include "MF/PixelAspect.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace MF {

namespace {

using kelmediatypes::PixelAspectRatio;

// The product is exact and divided once, so that halves are seen as halves and go to the even pixel.
ORX::ParamRect WithScaledWidth(ORX::ParamRect inRect, double inNumerator, double inDenominator)
{
    if (inNumerator == 0.0 || inDenominator == 0.0) return inRect;
    const double width = double(inRect.right) - inRect.left;
    const double right = inRect.left + std::nearbyint(width * inNumerator / inDenominator);
    using Limits = std::numeric_limits<ORX::SInt32>;
    inRect.right = ORX::SInt32(std::clamp<double>(right, Limits::min(), Limits::max()));
    return inRect;
}

} // namespace

PixelAspectRatio CorrectedPixelAspectRatio(const PixelAspectRatio& inRatio)
{
    static constexpr struct {
        PixelAspectRatio older, corrected;
    } kCorrections[] = {
        {{9, 10}, {10, 11}},
        {{6, 5}, {40, 33}},
        {{16, 15}, {12, 11}},
        {{64, 45}, {16, 11}},
    };
    for (const auto& correction : kCorrections)
        if (inRatio == correction.older) return correction.corrected;
    return inRatio;
}

ORX::ParamRect AdjustPixelAspectRectToSquarePixelRect(const ORX::ParamRect& inRect, const PixelAspectRatio& inRatio)
{
    return WithScaledWidth(inRect, inRatio.GetNumerator(), inRatio.GetDenominator());
}

ORX::ParamRect AdjustSquarePixelRectToPixelAspectRect(const ORX::ParamRect& inRect, const PixelAspectRatio& inRatio)
{
    return WithScaledWidth(inRect, inRatio.GetDenominator(), inRatio.GetNumerator());
}

} // namespace MF
