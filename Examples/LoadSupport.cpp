#include "LoadSupport.h"

#include "Dissolve.h"
#include "IntrinsicEffects.h"
#include "MenuData.h"

using namespace BE;

ITransitionRef LoadSupport::CreateTransition(const ORX::ImmutableString& inMatchName)
{
    return inMatchName.View() == Dissolve::kMatchName ? ORX::NewInstance<Dissolve>() : nullptr;
}

IVideoFilterRef LoadSupport::CreateVideoFilter(const ORX::ImmutableString& inMatchName)
{
    return IntrinsicEffects::CreateVideoFilter(inMatchName.View());
}

AR::IAudioFilterRef LoadSupport::CreateAudioFilter(const ORX::ImmutableString& inMatchName, MF::AudioChannelType,
                                                   const kelmediatypes::FrameRate&)
{
    return IntrinsicEffects::CreateAudioFilter(inMatchName.View());
}

IDVDMenuDataRef LoadSupport::CreateMenuData(const kelcore::UTF16String& inMenuInfoPath)
{
    return ORX::NewInstance<MenuData>(inMenuInfoPath);
}

IInternalDataRef LoadSupport::CreateItemData(const ORX::UInt32&, const ORX::UInt32&) { return nullptr; }

// Asked only for a clip that was stored without its master clip.
IMasterClipRef LoadSupport::FindMasterClipOfClip(const IClipRef&) { return nullptr; }
