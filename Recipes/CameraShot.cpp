#include "CameraShot.h"

#include <algorithm>

#include "Clips.h"
#include "Expect.h"
#include "SourceTime.h"

using namespace BE;
using namespace kelmediatypes;

ISequenceContentRef CamerasOf(const ITrackItemRef& inClip)
{
    if (!IClipTrackItemRef(inClip)) return nullptr;
    const ISequenceContentRef scene(ClipOf(inClip)->GetContent());
    return scene && scene->IsMulticam() ? scene : nullptr;
}

CameraShot GetCameraShot(const ISequenceRef& inFilm, const TickTime& inTime, int inTrack)
{
    const IClipTrackRef track = inFilm->GetTrackGroup(kMediaType_Video)->GetClipTrack(inTrack);
    const IClipTrackItemRef shot(track->GetItemAt(kTrackItemType_Clip, inTime));
    const ISequenceContentRef scene = CamerasOf(ITrackItemRef(shot));
    if (!scene) return {};
    const ITrackGroup::ClipTrackList cameras = scene->GetSequence()->GetTrackGroup(kMediaType_Video)->CopyClipTracks();
    const auto camera = std::size_t(scene->GetSelectedTrackIndex());
    if (camera >= cameras.size()) return {}; // it was deleted
    const TickTime time = GetSourceTime(shot, inTime);
    const IClipTrackItemRef clip(cameras[camera]->GetItemAt(kTrackItemType_Clip, time));
    return clip ? CameraShot{clip, GetSourceTime(clip, time)} : CameraShot();
}

std::vector<SceneSound> GetSceneSounds(const IClipTrackItemRef& inMix)
{
    const ITrackItemRef shot(inMix);
    const IClipRef mix = ClipOf(shot);
    const ISequenceContentRef content(mix->GetContent());
    Expect(content && mix->GetPlaybackSpeed() == 1 && !mix->GetPlayBackwards() && mix->GetTimeRemapping()->IsIdentity(),
           "the sound of a scene at its own speed");
    const ISequenceRef scene = content->GetSequence();
    const TickTime in = GetSourceTime(inMix, shot->GetStart()), out = in + shot->GetDuration();
    const TickTime toFilm = shot->GetStart() - in;
    std::vector<SceneSound> sounds;
    for (const ITrackItemRef& item : ClipsOf(scene)) {
        const TickTime start = std::max(in, item->GetStart()), end = std::min(out, item->GetEnd());
        if (item->GetMediaType() != kMediaType_Audio || start >= end) continue;
        const IClipTrackItemRef clip(item);
        const bool isChosen = !content->IsMulticam() || int(item->GetTrackIndex()) == content->GetSelectedTrackIndex();
        const bool isHeard = isChosen && !clip->IsMuted() && !TrackOf(scene, item)->IsMuted();
        sounds.push_back({clip, start + toFilm, end + toFilm, GetSourceTime(clip, start), isHeard});
    }
    return sounds;
}
