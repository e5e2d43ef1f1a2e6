#include "LoadSupport.h"

#include "BE/Clip/IMasterClip.h"
#include "BE/Project/ProjectLog.h"
#include "Crossfade.h"
#include "Dissolve.h"
#include "IntrinsicEffects.h"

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

// Asked only for a clip that was stored without its master clip.
IMasterClipRef LoadSupport::FindMasterClipOfClip(const IClipRef&) { return nullptr; }

void LoadSupport::AddLogEntry(const kelcore::UTF16String&, const ProjectLoadLogEntry& inEntry)
{
    mMissingPlugins.emplace_back(inEntry.GetPluginMatchName().View());
}
