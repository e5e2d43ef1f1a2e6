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

static auto CopyKeyframe(const IComponentParamRef& inControl, const TickTime& inTime)
{
    if (inControl->HasKeyframeAt(inTime)) return inControl->GetKeyframeRefAtTime(inTime)->Clone();
    const auto keyframe = inControl->GetStartKeyframe(); // it has the type of the control
    inControl->GetValueAtTime(inTime, nullptr, keyframe.get());
    return keyframe;
}

// The curve stays as it is on both sides of each cut, because a keyframe holds it there.
void MoveAutomation(ITransaction& transaction, const IAudioTrackRef& inTrack, const Change& inChange)
{
    const TickTime start = inChange.start, end = inChange.end, frame(1, inTrack->GetFrameRate());
    for (const IComponentParamRef& control : ControlsOf(inTrack)) {
        if (!control->IsTimeVarying() || control->HasNoKeyframes()) continue;
        std::vector<TickTime> times;
        control->GetKeyframeTimes(start, end, times);
        for (const TickTime& cut : {start, inChange.movedFrom, inChange.movedTo, end})
            if (cut >= start) times.insert(times.end(), {cut - frame, cut});
        std::vector<ORX::ObjectPtr<MF::KeyframeBase>> keyframes;
        for (const TickTime& time : times) {
            const std::optional<TickTime> now = inChange(time);
            if (time < kTime_Zero || !now) continue;
            keyframes.push_back(CopyKeyframe(control, time));
            keyframes.back()->SetPosition(*now);
        }
        const IComponentParamEditorRef editor(control);
        transaction.AddAction(editor->CreateRemoveKeyframeRangeAction(start, end + TickTime::TicksToTime(1)));
        transaction.AddAction(editor->CreateRippleAction(end, inChange.shift));
        for (const auto& keyframe : keyframes) transaction.AddAction(editor->CreateAddKeyframeAction(keyframe));
    }
}

} // namespace Recipes
