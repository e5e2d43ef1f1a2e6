#include "Looks.h"

#include "BE/Component/ComponentFactory.h"
#include "BE/Component/IComponentChainEditor.h"
#include "BE/Core/IProperties.h"
#include "BE/Core/Keys.h"
#include "BE/Core/SerializeableValue.h"
#include "Keyframes.h"
#include "Mixer.h"
#include "Steps.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

constexpr Key kLook{"Room.Look"};

} // namespace

IComponentRef AddLook(Document& ioDocument, const ITrackItemRef& inClip, const IVideoFilterRef& inPlugin)
{
    const IComponentRef look = ComponentFactory::CreateVideoFilterComponent(inPlugin);
    IPropertiesRef(look)->SetValue(kLook, SerializeableValue(true), /*persistent*/ true);
    ioDocument.Do(IComponentChainEditorRef(ChainOf(inClip))->CreateAppendAction(look));
    return look;
}

IComponentRef FindLook(const ITrackItemRef& inClip)
{
    SerializeableValue<bool> isLook;
    for (const IComponentRef& effect : EffectsOf(inClip))
        if (IPropertiesRef(effect)->GetValue(kLook, isLook)) return effect;
    return nullptr;
}

void PasteLook::Commit(ITransaction& transaction) const
{
    const IComponentRef look = FindLook(mFrom);
    const IComponentChainEditorRef effects(ChainOf(mTo));
    if (const IComponentRef old = FindLook(mTo))
        transaction.AddAction(effects->CreateRemoveAction(ChainOf(mTo)->GetComponentIndex(old)));
    transaction.AddAction(effects->CreatePasteFiltersAction({look}, ClipOf(mFrom)->GetTimeTransform(),
                                                            ClipOf(mTo)->GetTimeTransform(), mSequence, mTo));
}
