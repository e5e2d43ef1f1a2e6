#pragma once
#include "BE/Component/IComponentParam.h"
#include "BE/Export.h"

namespace BE {

// Prepares the motion path at a point keyframe, as KeyframeUtils does for its timing.
namespace PointKeyframeUtils {

BE_EXPORT void ResetKeyframeSpatialTangents(MF::PointKeyframe& ioKeyframe);

// The tangents of an automatic Bezier keyframe: parallel to the line between the neighbours.
BE_EXPORT void InitializeKeyframeSpatialTangents(const IComponentParamRef& inParam, MF::PointKeyframe& ioKeyframe);

// The kind of path that suits the neighbours, and its tangents.
BE_EXPORT void InitializeKeyframeSpatialInterpolationMode(const IComponentParamRef& inParam,
                                                          MF::PointKeyframe& ioKeyframe);

// Turns the other tangent against the kept one; its length stays.
BE_EXPORT void ForceContinuousBezierTangent(ORX::UInt32 inDirectionToKeepIntact, MF::PointKeyframe& ioKeyframe);

} // namespace PointKeyframeUtils

} // namespace BE
