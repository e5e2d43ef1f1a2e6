#pragma once
#include "BE/Component/IComponentChain.h"
#include "BE/Editing.h"

namespace Recipes {

// The effects of a clip, Opacity and Motion first, or those of an audio track, with its fader and its sends.
BE::IComponentChainRef ChainOf(const ORX::ORXUnknownRef& inClipOrTrack);
std::vector<BE::IComponentRef> EffectsOf(const ORX::ORXUnknownRef& inClipOrTrack);

// The values of a parameter change in the course of a clip. The times count from its start. The keyframes lie in the
// time of the source, so they stay on their pictures whatever happens to the clip. A Position has Animate<Point>.
//
// Older keyframes at other times stay. To begin anew, execute CreateSetTimeVaryingAction(false) before it.
using Point = ORX::ParamPoint<double>;
template <class T = float>
BE::IActionRef Animate(const BE::ITrackItemRef& inClip, const BE::IComponentParamRef& inParam,
                       const std::vector<std::pair<kelmediatypes::TickTime, T>>& inValues);

} // namespace Recipes
