#pragma once
#include "BE/Component/IComponentParam.h"
#include "BE/Export.h"

namespace BE {

// Prepares a keyframe for its place among the keyframes of a parameter. It need not be in the parameter yet: its
// position says who its neighbours are.
namespace KeyframeUtils {

// No speed and no influence on either side.
BE_EXPORT void ResetKeyframeTemporalEaseData(MF::KeyframeBase& ioKeyframe);

// The ease of an automatic Bezier keyframe.
BE_EXPORT void InitializeKeyframeTemporalEaseData(const IComponentParamRef& inParam, MF::KeyframeBase& ioKeyframe);

// The interpolation that suits the neighbours, and its ease.
BE_EXPORT void InitializeKeyframeTemporalInterpolationMode(const IComponentParamRef& inParam,
                                                           MF::KeyframeBase& ioKeyframe);

} // namespace KeyframeUtils

} // namespace BE
