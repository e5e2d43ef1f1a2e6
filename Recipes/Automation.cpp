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

// The curve stays as it is on both sides of the cut, because a keyframe holds it there.
void MoveAutomation(ITransaction& transaction, const IAudioTrackRef& inTrack, const TickTime& inFrom,
                    const TickTime& inShift)
{
    const TickTime last = std::min(inFrom, inFrom + inShift) - TickTime(1, inTrack->GetFrameRate());
    for (const IComponentParamRef& control : ControlsOf(inTrack)) {
        if (!control->IsTimeVarying() || control->HasNoKeyframes()) continue;
        const IComponentParamEditorRef editor(control);
        const auto copyKeyframe = [&](const TickTime& time) {
            if (control->HasKeyframeAt(time)) return control->GetKeyframeRefAtTime(time)->Clone();
            const auto keyframe = control->GetStartKeyframe(); // it has the type of the control
            control->GetValueAtTime(time, nullptr, keyframe.get());
            return keyframe;
        };
        if (last >= kTime_Zero) transaction.AddAction(editor->CreateAddKeyframeAction(copyKeyframe(last)));
        const auto first = copyKeyframe(inFrom); // a ripple can leave behind what stands on the cut
        first->SetPosition(inFrom + inShift);
        transaction.AddAction(editor->CreateRippleAction(inFrom, inShift));
        transaction.AddAction(editor->CreateAddKeyframeAction(first));
    }
}

} // namespace Recipes
