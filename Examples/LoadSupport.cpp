#include "LoadSupport.h"

#include "BE/Project/ProjectLog.h"
#include "Crossfade.h"
#include "Dissolve.h"
#include "IntrinsicEffects.h"
#include "MenuData.h"

using namespace BE;

ITransitionRef LoadSupport::CreateTransition(const ORX::ImmutableString& inMatchName)
{
    if (inMatchName.View() == Dissolve::kMatchName) return ORX::NewInstance<Dissolve>();
    if (inMatchName.View() == Crossfade::kMatchName) return ORX::NewInstance<Crossfade>();
    return nullptr;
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

IInternalDataRef LoadSupport::CreateItemData(const ORX::UInt32&, const ORX::UInt32&)
{
    return ORX::NewInstance<ItemData>();
}

// Asked only for a clip that was stored without its master clip.
IMasterClipRef LoadSupport::FindMasterClipOfClip(const IClipRef&) { return nullptr; }

void LoadSupport::AddLogEntry(const kelcore::UTF16String&, const ProjectLoadLogEntry& inEntry)
{
    mMissingPlugins.emplace_back(inEntry.GetPluginMatchName().View());
}

void LoadSupport::AddMissingMedia(const Deprecated::IMediaRef& inMedia)
{
    mMovedFiles.push_back(inMedia->GetFilePath());
}
