#pragma once
#include "BE/Core/Action.h"
#include "BE/Core/Keys.h"
#include "BE/Host/Plugins.h"
#include "Component/Component.h"

namespace BE {

// Match names of effects that are treated in a way of their own.
inline constexpr Key kMatchName_Motion = "QX.VRLK Motion", kMatchName_Opacity = "QX.VRLK Opacity";

// How the parameters of an effect follow the definitions of its plug-in. A definition and its parameter have one index.
namespace VideoFilterParams {

using ParamList = Component::ParamList;

ParamList Create(IVideoFilter& inFilter);

// Whether the parameters are those that the plug-in defines; some of another version of it may follow. Parameters
// without an ID take over the plug-in's, unless another one has it.
bool Match(const ParamList& inParams, IVideoFilter& inFilter);

// The parameters that the plug-in defines, with the old ones where it still has them. The other old ones follow.
ParamList Rebuild(ParamList inOldParams, IVideoFilter& inFilter);

// Takes over names, bounds and controls. Values and keyframes stay.
void Refresh(const IComponentParamRef& inParam, IVideoFilter& inFilter, ORX::UInt32 inIndex);

// Hands the parameters whose values only the plug-in understands to the objects that it has for them.
void AssignOwners(const Component& inComponent, IVideoFilter& inFilter, ORX::SInt32 inVideoFilterType);

// Gives every parameter its default value: at the time if it is time varying.
IActionRef CreateResetAction(const Component& inComponent, IVideoFilter& inFilter,
                             const kelmediatypes::TickTime& inTime);

// Long ago a point was stored as a number with the two coordinates in its halves. Null for other parameters.
IComponentParamRef ConvertLegacyPoint(const IComponentParamRef& inParam);

} // namespace VideoFilterParams

} // namespace BE
