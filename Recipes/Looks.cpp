#include "Looks.h"

#include <algorithm>
#include <ranges>

#include "BE/Component/ComponentFactory.h"
#include "BE/Component/IComponentChainEditor.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Core/IProperties.h"
#include "BE/Core/Keys.h"
#include "BE/Core/SerializeableValue.h"
#include "Clips.h"
#include "Effects.h"
#include "Expect.h"
#include "SourceTimes.h"

using kelcore::utility::Guid;
using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

static constexpr Key kLook{"Room.Look"};

static IComponentChainEditorRef EditorOf(const ITrackItemRef& inClip, const Guid& inMediaType = kMediaType_Video)
{
    Expect(inClip->GetMediaType() == inMediaType, inMediaType == kMediaType_Video ? "a picture" : "a sound");
    return IComponentChainEditorRef(ChainOf(inClip));
}

IActionRef AddLook(const ITrackItemRef& inClip, const IVideoFilterRef& inPlugin)
{
    const IComponentRef look = ComponentFactory::CreateVideoFilterComponent(inPlugin);
    IPropertiesRef(look)->SetValue(kLook, SerializeableValue(true), /*persistent*/ true);
    return EditorOf(inClip)->CreateAppendAction(look);
}

std::vector<IComponentRef> FindLook(const ITrackItemRef& inClip)
{
    std::vector<IComponentRef> look = EffectsOf(inClip);
    std::erase_if(look, [](const IComponentRef& effect) {
        SerializeableValue<bool> isLook;
        return !IPropertiesRef(effect)->GetValue(kLook, isLook);
    });
    return look;
}

IActionRef RemoveLook(const ITrackItemRef& inClip)
{
    const ICompoundActionRef remove = CreateCompoundAction();
    for (const IComponentRef& effect : FindLook(inClip) | std::views::reverse) // or the indices would change
        remove->AddAction(EditorOf(inClip)->CreateRemoveAction(ChainOf(inClip)->GetComponentIndex(effect)));
    return IActionRef(remove);
}

void PasteLook::Commit(ITransaction& transaction) const
{
    std::vector<IComponentRef> look = FindLook(mFrom); // before it is removed, if this is the same clip
    transaction.AddAction(RemoveLook(mTo));
    std::ranges::reverse(look); // each is pasted in front of the others
    transaction.AddAction(
        EditorOf(mTo)->CreatePasteFiltersAction(look, CopyTimes(mFrom), CopyTimes(mTo), mSequence, mTo));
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
    return EditorOf(inClip, inPreset->GetMediaType())
        ->CreatePasteFiltersAction(
            {inPreset->GetComponent()},
            line(inPreset->GetAnchorInPoint(), inPreset->GetAnchorOutPoint(), inPreset->GetSpeed()),
            line(start, end, (end - start) / inClip->GetDuration()), inSequence, inClip);
}

} // namespace Recipes
