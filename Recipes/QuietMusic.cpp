#include "QuietMusic.h"

#include <algorithm>
#include <map>

#include "BE/Component/IComponentParamEditor.h"
#include "BE/Editing.h"
#include "Mixer.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

constexpr float kQuiet = 0.25f;
constexpr TickTime kRamp(0.5);

// In a short pause the music stays quiet.
std::map<TickTime, TickTime> FindSpeech(const ISequenceRef& inFilm, const std::vector<ORX::UInt64>& inTracks)
{
    std::map<TickTime, TickTime> clips, speech;
    for (const ORX::UInt64 index : inTracks) {
        const IClipTrackRef track = inFilm->GetTrackGroup(kMediaType_Audio)->GetClipTrack(index);
        if (ITrackRef(track)->IsMuted()) continue;
        IClipTrack::ItemList items;
        track->GetItems(kTrackItemType_Clip, items);
        for (const ITrackItemRef& item : items)
            if (const IClipTrackItemRef clip{item}; clip && !clip->IsMuted())
                clips[item->GetStart()] = std::max(clips[item->GetStart()], item->GetEnd());
    }
    for (const auto& [start, end] : clips)
        if (!speech.empty() && start <= speech.rbegin()->second + kRamp + kRamp)
            speech.rbegin()->second = std::max(speech.rbegin()->second, end);
        else
            speech[start] = end;
    return speech;
}

} // namespace

void EditWithQuietMusic::Commit(ITransaction& transaction) const
{
    transaction.AddAction(mEdit);
    const IComponentParamRef level = mMusic->GetFader()->GetParam(0);
    transaction.AddAction(IComponentParamEditorRef(level)->CreateRemoveKeyframeRangeAction(kTime_Min, kTime_Max));
    transaction.AddAction(SetLevel(level, 1)); // for a film in which nobody speaks any more
    const auto reach = [&](const TickTime& time, float value) {
        MF::Keyframe<float> keyframe;
        keyframe.SetPosition(time);
        keyframe.SetValue(value);
        keyframe.SetTemporalInterpolationMode(MF::kInterpolation_Linear);
        transaction.AddAction(IComponentParamEditorRef(level)->CreateAddKeyframeAction(keyframe));
    };
    for (const auto& [start, end] : FindSpeech(mFilm, mSpeech)) {
        reach(start - kRamp, 1);
        reach(start, kQuiet);
        reach(end, kQuiet);
        reach(end + kRamp, 1);
    }
}
