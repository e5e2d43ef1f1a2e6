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

// A fade that ends at a cut leads to what begins there.
static Change LeadIn(const IComponentParamRef& inControl, Change ioChange, const TickTime& inFrame)
{
    std::vector<TickTime> times;
    inControl->GetKeyframeTimes(ioChange.end - TickTime(1.0), ioChange.end + inFrame, times);
    if (ioChange.find || times.size() < 2 || times.back() < ioChange.end - inFrame) return ioChange;
    const TickTime lead = ioChange.end - times.front();
    if (lead > ioChange.start) return ioChange; // before the film
    ioChange.start -= lead;
    ioChange.end -= lead;
    return ioChange;
}

// The curve stays as it is on both sides of each cut, because a keyframe holds it there.
void MoveAutomation(ITransaction& transaction, const IAudioTrackRef& inTrack, const Change& inChange, bool inComesIn)
{
    const TickTime frame(1, inTrack->GetFrameRate());
    for (const IComponentParamRef& control : ControlsOf(inTrack)) {
        if (!control->IsTimeVarying() || control->HasNoKeyframes()) continue;
        const Change change = inComesIn ? inChange : LeadIn(control, inChange, frame);
        const TickTime start = change.start, end = change.end;
        std::vector<TickTime> times;
        control->GetKeyframeTimes(start, end, times);
        for (const TickTime& cut : {start, change.movedFrom, change.movedTo, end})
            if (cut >= start) times.insert(times.end(), {cut - frame, cut});
        std::vector<ORX::ObjectPtr<MF::KeyframeBase>> keyframes;
        for (const TickTime& time : times) {
            const std::optional<TickTime> now = change(time);
            if (time < kTime_Zero || !now) continue;
            keyframes.push_back(CopyKeyframe(control, time));
            keyframes.back()->SetPosition(*now);
        }
        const IComponentParamEditorRef editor(control);
        transaction.AddAction(editor->CreateRemoveKeyframeRangeAction(start, end + TickTime::TicksToTime(1)));
        transaction.AddAction(editor->CreateRippleAction(end, change.shift));
        for (const auto& keyframe : keyframes) transaction.AddAction(editor->CreateAddKeyframeAction(keyframe));
    }
}

} // namespace Recipes
