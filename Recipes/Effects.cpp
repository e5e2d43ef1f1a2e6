#include "Effects.h"

#include "BE/Component/IComponentOwner.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Core/ICompoundAction.h"
#include "Clips.h"
#include "Expect.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

IComponentChainRef ChainOf(const ORX::ORXUnknownRef& inClipOrTrack)
{
    const IComponentOwnerRef owner(inClipOrTrack);
    Expect(bool(owner), "a clip, and no gap");
    return owner->GetComponentChain();
}

std::vector<IComponentRef> EffectsOf(const ORX::ORXUnknownRef& inClipOrTrack)
{
    std::vector<IComponentRef> effects;
    ChainOf(inClipOrTrack)->GetComponents(effects);
    return effects;
}

template <class T>
IActionRef Animate(const ITrackItemRef& inClip, const IComponentParamRef& inParam,
                   const std::vector<std::pair<TickTime, T>>& inValues)
{
    const IComponentParamEditorRef editor(inParam);
    const ICompoundActionRef animation = CreateCompoundAction();
    animation->AddAction(editor->CreateSetTimeVaryingAction(true));
    for (const auto& [time, value] : inValues) {
        std::conditional_t<std::is_same_v<T, Point>, MF::PointKeyframe, MF::Keyframe<T>> keyframe;
        keyframe.SetPosition(ClipOf(inClip)->GetTimeTransform()->MapTime(time, false));
        keyframe.SetValue(value);
        animation->AddAction(editor->CreateAddKeyframeAction(keyframe));
    }
    return IActionRef(animation);
}

template IActionRef Animate(const ITrackItemRef&, const IComponentParamRef&,
                            const std::vector<std::pair<TickTime, float>>&);
template IActionRef Animate(const ITrackItemRef&, const IComponentParamRef&,
                            const std::vector<std::pair<TickTime, Point>>&);

} // namespace Recipes
