#pragma once
#include "BE/Core/ClassIDs.h"
#include "BE/Project/IAudioSettings.h"
#include "Core/Stored.h"

namespace BE {

class AudioSettings final : public IAudioSettings, public Stored<AudioSettings> {
    ORX_OBJECT(AudioSettings, IAudioSettings, StoredObject)
public:
    static constexpr StoredClass kClass{kAudioSettingsClassID, "AudioSettings", 7};
    void Serialize(Archive& ar) override;

    kelmediatypes::FrameRate GetFrameRate() const override { return mFrameRate; }
    void SetFrameRate(const kelmediatypes::FrameRate& inRate) override { mFrameRate = inRate; }
    MF::AudioChannelType GetChannelType() const override { return mChannelType; }
    void SetChannelType(MF::AudioChannelType inType) override { mChannelType = inType; }

    void CopyFrom(const IAudioSettingsRef& inAudioSettings) override;

private:
    kelmediatypes::FrameRate mFrameRate = kelmediatypes::kFrameRate_Audio48000;
    MF::AudioChannelType mChannelType = MF::kAudioChannelType_Stereo;
};

} // namespace BE
