#include "Project/Settings/AudioSettings.h"

#include "kelcore/Contract.h"

namespace BE {

void AudioSettings::Serialize(Archive& ar)
{
    if (ar.Version() < 6) throw exIncomingObjectVersionTooOld("AudioSettingsImpl", ar.Version());
    ar.Value("FrameRate", mFrameRate);
    ar.Value("ChannelType", mChannelType);
}

void AudioSettings::CopyFrom(const IAudioSettingsRef& inAudioSettings)
{
    KEL_REQUIRE(inAudioSettings != NULL);
    mFrameRate = inAudioSettings->GetFrameRate();
    mChannelType = inAudioSettings->GetChannelType();
}

} // namespace BE
