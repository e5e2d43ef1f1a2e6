#include "Project/Settings/AudioCompileSettings.h"

#include "Project/Settings/OwnPart.h"
#include "kelcore/Contract.h"

namespace BE {

void AudioCompileSettings::Serialize(Archive& ar)
{
    if (ar.Version() < 5) throw exIncomingObjectVersionTooOld("AudioCompileSettingsImpl", ar.Version());
    SerializeOwnPart(ar, "AudioSettings", mAudioSettings);
    ar.Value("Compressor", mCompressor);
    ar.Value("Interleave", mInterleave);
    ar.Value("SampleType", mSampleType);
    ar.Value("CodecPrivateData", mCodecPrivateData);
}

void AudioCompileSettings::SetAudioSettings(const IAudioSettingsRef& inAudioSettings)
{
    KEL_REQUIRE(inAudioSettings != NULL);
    mAudioSettings = inAudioSettings;
}

void AudioCompileSettings::CopyFrom(const IAudioCompileSettingsRef& inAudioCompileSettings)
{
    KEL_REQUIRE(inAudioCompileSettings != NULL);
    mAudioSettings->CopyFrom(inAudioCompileSettings->GetAudioSettings());
    mCompressor = inAudioCompileSettings->GetCompressor();
    mInterleave = inAudioCompileSettings->GetInterleave();
    mSampleType = inAudioCompileSettings->GetSampleType();
    mCodecPrivateData = inAudioCompileSettings->GetCodecPrivateData();
}

} // namespace BE
