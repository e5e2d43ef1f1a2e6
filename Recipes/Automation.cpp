#include "Automation.h"

#include "BE/Component/IAudioComponentConfig.h"
#include "BE/Component/IComponentOwner.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Sequence/IAudioTrackGroup.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

std::vector<IAudioTrackRef> TracksOf(const ISequenceRef& inFilm)
{
    const IAudioTrackGroupRef mixer(inFilm->GetTrackGroup(kMediaType_Audio));
    std::vector<IAudioTrackRef> tracks = mixer->CopySubMixTracks();
    for (const IClipTrackRef& track : ITrackGroupRef(mixer)->CopyClipTracks()) tracks.emplace_back(track);
    tracks.push_back(mixer->GetMasterTrack());
    return tracks;
}

// The fader, the sends and the filters are in the chain. The panner is not.
std::vector<IComponentParamRef> ControlsOf(const IAudioTrackRef& inTrack)
{
    std::vector<IComponentRef> parts;
    IComponentOwnerRef(inTrack)->GetComponentChain()->GetComponents(parts);
    if (const IComponentRef panner{inTrack->GetPanner()}) parts.push_back(panner);
    std::vector<IComponentParamRef> controls;
    for (const IComponentRef& part : parts)
        for (std::size_t i = 0; i < part->GetParamCount(); ++i) controls.push_back(part->GetParam(i));
    return controls;
}

} // namespace Recipes
