#pragma once
#include "BE/Core/ClassIDs.h"
#include "BE/Project/IDefaultSequenceSettings.h"
#include "Core/Stored.h"

namespace BE {

class DefaultSequenceSettings final : public IDefaultSequenceSettings, public Stored<DefaultSequenceSettings> {
    ORX_OBJECT(DefaultSequenceSettings, IDefaultSequenceSettings, StoredObject)
public:
    static constexpr StoredClass kClass{kDefaultSequenceSettingsClassID, "DefaultSequenceSettings", 2, 2};
    void Serialize(Archive& ar) override;

    ORX::UInt32 GetTotalVideoTracks() const override { return mTotalVideoTracks; }
    void SetTotalVideoTracks(ORX::UInt32 inCount) override { mTotalVideoTracks = inCount; }
    void SetAudioTrackCount(bool inIsSubmix, ORX::UInt32 inCount, MF::AudioChannelType inType) override;
    ORX::UInt32 GetAudioTrackCount(bool inIsSubmix, MF::AudioChannelType inType) const override;

    void CopyFrom(const IDefaultSequenceSettingsRef& inDefaultSequenceSettings) override;

private:
    ORX::UInt32 mTotalVideoTracks = 1;
    ORX::UInt32 mAudioTracks[2][3] = {{0, 1, 0}, {0, 0, 0}}; // standard and submix: mono, stereo, 5.1
};

} // namespace BE
