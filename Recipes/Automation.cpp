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

// The curve stays as it is on both sides of the cut, because a keyframe holds it there.
void MoveAutomation(ITransaction& transaction, const IAudioTrackRef& inTrack, const TickTime& inFrom,
                    const TickTime& inShift)
{
    const TickTime last = std::min(inFrom, inFrom + inShift) - TickTime(1, inTrack->GetFrameRate());
    for (const IComponentParamRef& control : ControlsOf(inTrack)) {
        if (!control->IsTimeVarying() || control->HasNoKeyframes()) continue;
        const IComponentParamEditorRef editor(control);
        if (last >= kTime_Zero) transaction.AddAction(editor->CreateAddKeyframeAction(CopyKeyframe(control, last)));
        const auto first = CopyKeyframe(control, inFrom); // a ripple can leave behind what stands on the cut
        first->SetPosition(inFrom + inShift);
        transaction.AddAction(editor->CreateRippleAction(inFrom, inShift));
        transaction.AddAction(editor->CreateAddKeyframeAction(first));
    }
}

void SwapAutomation(ITransaction& transaction, const IAudioTrackRef& inTrack, const TickTime& inStart,
                    const TickTime& inCut, const TickTime& inEnd)
{
    const TickTime frame(1, inTrack->GetFrameRate());
    for (const IComponentParamRef& control : ControlsOf(inTrack)) {
        if (!control->IsTimeVarying() || control->HasNoKeyframes()) continue;
        std::vector<TickTime> times;
        control->GetKeyframeTimes(inStart, inEnd - frame, times);
        times.insert(times.end(), {inStart, inCut - frame, inCut, inEnd - frame, inEnd});
        if (inStart > kTime_Zero) times.push_back(inStart - frame);
        std::vector<ORX::ObjectPtr<MF::KeyframeBase>> keyframes;
        for (const TickTime& time : times) {
            keyframes.push_back(CopyKeyframe(control, time));
            const bool isWithin = time >= inStart && time < inEnd;
            const TickTime way = time < inCut ? inEnd - inCut : inStart - inCut;
            keyframes.back()->SetPosition(isWithin ? time + way : time);
        }
        const IComponentParamEditorRef editor(control);
        transaction.AddAction(editor->CreateRemoveKeyframeRangeAction(inStart, inEnd - frame));
        for (const auto& keyframe : keyframes) transaction.AddAction(editor->CreateAddKeyframeAction(keyframe));
    }
}

} // namespace Recipes
