#pragma once
#include "ORX/Values.h"
#include "kelmediatypes/VideoFormat.h"

namespace MF {

// Older projects counted all 720 samples of a standard-definition line as the picture, though 704 of them make it up.
// Gives the true ratio for theirs, and every other ratio back unchanged.
kelmediatypes::PixelAspectRatio CorrectedPixelAspectRatio(const kelmediatypes::PixelAspectRatio& inRatio);

// Both keep the left edge and scale the width to the nearest pixel.
ORX::ParamRect AdjustPixelAspectRectToSquarePixelRect(const ORX::ParamRect& inRect,
                                                      const kelmediatypes::PixelAspectRatio& inRatio);
ORX::ParamRect AdjustSquarePixelRectToPixelAspectRect(const ORX::ParamRect& inRect,
                                                      const kelmediatypes::PixelAspectRatio& inRatio);

} // namespace MF
