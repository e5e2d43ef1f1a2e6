#include "DVD/MenuBackground.h"

#include "BE/Core/MediaTypes.h"
#include "Core/Archive.h"

namespace BE {

MenuBackground::Timing MenuBackground::GetVideoTiming(IDVDMenuData& inData)
{
    Timing timing;
    inData.GetBackgroundVideoClipTiming(timing.inPoint, timing.duration);
    return timing;
}

MenuBackground::Timing MenuBackground::GetAudioTiming(IDVDMenuData& inData)
{
    Timing timing;
    inData.GetBackgroundAudioClipTiming(timing.inPoint, timing.duration);
    return timing;
}

MenuBackground MenuBackground::Of(IDVDMenuData& inData)
{
    return {.defaultClip = inData.GetDefaultBackgroundClip(),
            .defaultAudioClip = inData.GetDefaultBackgroundAudioClip(),
            .videoClip = inData.GetBackgroundVideoClip(),
            .audioClip = inData.GetBackgroundAudioClip(),
            .video = GetVideoTiming(inData),
            .audio = GetAudioTiming(inData),
            .motionButtonDuration = inData.GetMotionButtonDuration(),
            .videoDissolves = inData.HasCrossDissolve(kMediaType_Video),
            .audioDissolves = inData.HasCrossDissolve(kMediaType_Audio),
            .isSynched = inData.IsSynchedAudioVideo(),
            .usesStillFrame = inData.GetUseStillFrame()};
}

void MenuBackground::PushTiming(IDVDMenuData& ioData) const
{
    ioData.SetBackgroundTiming(video.inPoint, video.duration, audio.inPoint, audio.duration, motionButtonDuration,
                               videoDissolves, audioDissolves);
}

void MenuBackground::SerializeTimingAndClips(Archive& ar)
{
    ar.Value("BackgroundVideoClipInPoint", video.inPoint);
    ar.Value("BackgroundVideoClipDuration", video.duration);
    ar.Value("BackgroundAudioClipInPoint", audio.inPoint);
    ar.Value("BackgroundAudioClipDuration", audio.duration);
    ar.Value("MotionButtonpDuration", motionButtonDuration); // as files spell it
    ar.Value("MenuBackgroundVideoTransition", videoDissolves);
    ar.Value("MenuBackgroundAudioTransition", audioDissolves);
    ar.Ref("DefaultBackgroundClip", defaultClip);
    if (ar.Version() >= 5) ar.Ref("DefaultBackgroundAudioClip", defaultAudioClip);
    ar.Ref("BackgroundVideoClip", videoClip);
    ar.Ref("BackgroundAudioClip", audioClip);
}

void MenuBackground::SerializeFlags(Archive& ar)
{
    ar.Value("MenuBackgroundSynchedAudioVideo", isSynched);
    if (ar.Version() >= 2) ar.Value("MenuBackgroundUseStillFrame", usesStillFrame);
}

} // namespace BE
