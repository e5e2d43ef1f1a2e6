/*
 * Builds parameters and keyframes for tests in one call each. ParamOf picks the type of the
 * parameter from the keyframe class and replaces its keyframes as a whole, while MakeKeyframe and
 * MakePoint fill single keyframes.
 */
#pragma once
#include "BE/Component/IComponentParamPrivate.h"
#include "Component/VideoComponentParamClasses.h"

// A parameter with these keyframes as they are: no edit has fitted their ease.
template <class K>
BE::IComponentParamRef ParamOf(const std::vector<K>& inKeyframes)
{
    // The type code comes from a default keyframe, so an empty list works too.
    const BE::IComponentParamRef param = BE::CreateParamForType(K().GetType());
    MF::KeyframeVector<K> keyframes;
    keyframes.mKeyframes = inKeyframes;
    // The vector lives on the stack of this function, so the parameter gets a clone that can
    // outlive it.
    BE::IComponentParamPrivateRef(param)->ReplaceKeyframes(keyframes.Clone());
    return param;
}

// A keyframe in one line: MakeKeyframe<double>(1.0, 10.0, MF::kInterpolation_Hold).
template <class T>
MF::Keyframe<T> MakeKeyframe(double inSeconds, T inValue, ORX::UInt32 inMode = 0, ORX::UInt32 inFlags = 0)
{
    MF::Keyframe<T> keyframe;
    keyframe.SetPosition(kelmediatypes::TickTime(inSeconds));
    keyframe.SetValue(inValue);
    keyframe.SetTemporalInterpolationMode(inMode);
    keyframe.SetTemporalModeFlags(inFlags);
    return keyframe;
}

inline MF::PointKeyframe MakePoint(double inSeconds, double inX, double inY, ORX::UInt32 inMode = 0)
{
    MF::PointKeyframe keyframe;
    keyframe.SetPosition(kelmediatypes::TickTime(inSeconds));
    keyframe.SetValue({inX, inY});
    keyframe.SetTemporalInterpolationMode(inMode);
    return keyframe;
}
