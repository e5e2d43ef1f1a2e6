#include "Effects.h"

#include "BE/Component/IComponentChainEditor.h"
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

IActionRef Animate(const ITrackItemRef& inClip, const IComponentParamRef& inParam,
                   const std::vector<std::pair<TickTime, float>>& inValues)
{
    const IComponentParamEditorRef editor(inParam);
    const ICompoundActionRef animation = CreateCompoundAction();
    animation->AddAction(editor->CreateSetTimeVaryingAction(true));
    for (const auto& [time, value] : inValues) {
        MF::Keyframe<float> keyframe;
        keyframe.SetPosition(ClipOf(inClip)->GetTimeTransform()->MapTime(time, false));
        keyframe.SetValue(value);
        animation->AddAction(editor->CreateAddKeyframeAction(keyframe));
    }
    return IActionRef(animation);
}

// The animation begins with the clip, ends with it, or lasts as long, as the type of the preset says.
IActionRef ApplyPreset(const IFilterPresetRef& inPreset, const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    const auto line = [type = inPreset->GetPresetType()](const TickTime& start, const TickTime& end, double speed) {
        return MF::CreateTimeTransform(type == kFilterPresetType_AnchorToOutPoint ? end : start,
                                       type == kFilterPresetType_Scale ? (end - start).ToSeconds() : speed, kTime_Min,
                                       kTime_Max);
    };
    const MF::ITimeTransformRef toSource = ClipOf(inClip)->GetTimeTransform();
    const TickTime start = toSource->MapTime(kTime_Zero, false), end = toSource->MapTime(inClip->GetDuration(), false);
    return IComponentChainEditorRef(ChainOf(inClip))
        ->CreatePasteFiltersAction(
            {inPreset->GetComponent()},
            line(inPreset->GetAnchorInPoint(), inPreset->GetAnchorOutPoint(), inPreset->GetSpeed()),
            line(start, end, (end - start) / inClip->GetDuration()), inSequence, inClip);
}

} // namespace Recipes
