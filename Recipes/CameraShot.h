#pragma once
#include "BE/Content/ISequenceContent.h"
#include "BE/Editing.h"

// Several cameras have filmed the same. Each is a track of pictures in a scene, and the film plays a clip of that
// scene, which shows one of them. Answers this scene, and is empty for other clips, and for gaps.
BE::ISequenceContentRef CamerasOf(const BE::ITrackItemRef& inClip);

// The clip in the scene that a track of the film shows at a time, and the time in its file. Empty where the chosen
// camera was not running, or where another shot lies.
struct CameraShot {
    BE::IClipTrackItemRef clip;
    kelmediatypes::TickTime time;
};
CameraShot GetCameraShot(const BE::ISequenceRef& inFilm, const kelmediatypes::TickTime& inTime, int inTrack = 0);

// The sounds of a scene in one clip of its mix, each microphone apart: the clip in the scene, its start and end in the
// film, and the time in its file at which that begins. Muted ones are there, too, but not heard. Refuses a clip of
// other footage, and one that plays at another speed, or backwards.
struct SceneSound {
    BE::IClipTrackItemRef clip;
    kelmediatypes::TickTime start, end, time;
    bool isHeard;
};
std::vector<SceneSound> GetSceneSounds(const BE::IClipTrackItemRef& inMix);
