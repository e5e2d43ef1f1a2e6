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
#include "SourceTime.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

constexpr Key kLook{"Room.Look"};

} // namespace

void AddEffect::Commit(ITransaction& transaction) const
{
    const IComponentRef effect = ComponentFactory::CreateVideoFilterComponent(mPlugin);
    transaction.AddAction(IComponentChainEditorRef(ChainOf(mClip))->CreateAppendAction(effect));
}

void AddLook::Commit(ITransaction& transaction) const
{
    const IComponentRef look = ComponentFactory::CreateVideoFilterComponent(mPlugin);
    IPropertiesRef(look)->SetValue(kLook, SerializeableValue(true), /*persistent*/ true);
    transaction.AddAction(IComponentChainEditorRef(ChainOf(mClip))->CreateAppendAction(look));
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
        remove->AddAction(
            IComponentChainEditorRef(ChainOf(inClip))->CreateRemoveAction(ChainOf(inClip)->GetComponentIndex(effect)));
    return IActionRef(remove);
}

void PasteLook::Commit(ITransaction& transaction) const
{
    transaction.AddAction(RemoveLook(mTo));
    std::vector<IComponentRef> look = FindLook(mFrom);
    std::ranges::reverse(look); // each is pasted in front of the others
    const MF::ITimeTransformRef from = CopyTimes(mKeep == Keep::kPicture ? mTo : mFrom),
                                to = mKeep == Keep::kEnds ? FitEnds(mTo, mFrom->GetDuration(), mEnds) : CopyTimes(mTo);
    transaction.AddAction(
        IComponentChainEditorRef(ChainOf(mTo))->CreatePasteFiltersAction(look, from, to, mSequence, mTo));
}
