#pragma once
#include "Component/Component.h"

namespace BE {

template <class T>
bool IsStatic(const IComponentParamRef& inParam, const T& inValue)
{
    if (!inParam || inParam->GetType() != MF::ParamType<T>::kCode || !inParam->HasNoKeyframes()) return false;
    return static_cast<const MF::Keyframe<T>&>(*inParam->GetStartKeyframe()).GetValue() == inValue;
}

// Whether the parameters have these values and no keyframes, and there are no others.
template <class... Values>
bool AreStatic(const Component& inComponent, const Values&... inValues)
{
    const Component::ParamList& params = inComponent.GetParamVector();
    std::size_t index = 0;
    return params.size() == sizeof...(Values) && (IsStatic(params[index++], inValues) && ...);
}

} // namespace BE
