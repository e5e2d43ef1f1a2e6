#pragma once
#include "BE/Core/ClassIDs.h"
#include "BE/Project/IAudioCompileSettings.h"
#include "Core/Stored.h"
#include "Project/Settings/AudioSettings.h"

namespace BE {

class AudioCompileSettings final : public IAudioCompileSettings, public Stored<AudioCompileSettings> {
    ORX_OBJECT(AudioCompileSettings, IAudioCompileSettings, StoredObject)
public:
    static constexpr StoredClass kClass{kAudioCompileSettingsClassID, "AudioCompileSettings", 6};
    void Serialize(Archive& ar) override;

    IAudioSettingsRef GetAudioSettings() const override { return mAudioSettings; }
    void SetAudioSettings(const IAudioSettingsRef& inAudioSettings) override;
    FourCC GetCompressor() const override { return mCompressor; }
    void SetCompressor(FourCC inCode) override { mCompressor = inCode; }
    ORX::SInt32 GetInterleave() const override { return mInterleave; }
    void SetInterleave(ORX::SInt32 inValue) override { mInterleave = inValue; }
    ORX::SInt32 GetSampleType() const override { return mSampleType; }
    void SetSampleType(ORX::SInt32 inValue) override { mSampleType = inValue; }
    MF::BinaryData GetCodecPrivateData() const override { return mCodecPrivateData; }
    void SetCodecPrivateData(const MF::BinaryData& inData) override { mCodecPrivateData = inData; }

    void CopyFrom(const IAudioCompileSettingsRef& inAudioCompileSettings) override;

private:
    IAudioSettingsRef mAudioSettings = ORX::NewInstance<AudioSettings>();
    FourCC mCompressor = MakeFourCC("RAW ");
    ORX::SInt32 mInterleave = 1;
    ORX::SInt32 mSampleType = 3;
    MF::BinaryData mCodecPrivateData;
};

} // namespace BE
