#pragma once
#include "BE/Component/IComponentParam.h"

namespace BE {

// What a keyframe draws from its neighbours. Each touches the keyframe alone and does nothing for types that have no
// such thing (64-bit integers, texts, bools, binary data).
void InitializeAutoBezierEase(const IComponentParamRef& inParam, MF::KeyframeBase& ioKeyframe);
void InitializeLinearEase(const IComponentParamRef& inParam, MF::KeyframeBase& ioKeyframe);
void InitializeLinearEase(std::vector<MF::Keyframe<float>>& ioRun); // of keyframes that are in no parameter yet
void InitializeAutoSpatialTangents(const IComponentParamRef& inParam, MF::PointKeyframe& ioKeyframe);

// The mode and flags of a keyframe, in time or in space.
struct Interpolation {
    ORX::UInt32 mode, flags;
    bool operator==(const Interpolation&) const = default;
};

// What suits a keyframe between two others. Its flags are the Bezier kind alone.
Interpolation ChooseInterpolationFromNeighbours(Interpolation inPrevious, Interpolation inNext);

} // namespace BE
