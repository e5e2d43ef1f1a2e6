#include "Project/Settings/DefaultSequenceSettings.h"

#include <algorithm>

namespace BE {

using MF::kAudioChannelType_51;
using MF::kAudioChannelType_Mono;
using MF::kAudioChannelType_Stereo;

void DefaultSequenceSettings::Serialize(Archive& ar)
{
    ar.Value("TotalVideoTracks", mTotalVideoTracks);
    ar.Value("DefaultAudioStandardMonoTracks", mAudioTracks[false][kAudioChannelType_Mono]);
    ar.Value("DefaultAudioStandardStereoTracks", mAudioTracks[false][kAudioChannelType_Stereo]);
    ar.Value("DefaultAudioStandard51Tracks", mAudioTracks[false][kAudioChannelType_51]);
    ar.Value("DefaultAudioSubmixMonoTracks", mAudioTracks[true][kAudioChannelType_Mono]);
    ar.Value("DefaultAudioSubmixStereoTracks", mAudioTracks[true][kAudioChannelType_Stereo]);
    ar.Value("DefaultAudioSubmix51Tracks", mAudioTracks[true][kAudioChannelType_51]);
}

void DefaultSequenceSettings::SetAudioTrackCount(bool inIsSubmix, ORX::UInt32 inCount, MF::AudioChannelType inType)
{
    mAudioTracks[inIsSubmix][std::min(inType, kAudioChannelType_51)] = inCount;
}

ORX::UInt32 DefaultSequenceSettings::GetAudioTrackCount(bool inIsSubmix, MF::AudioChannelType inType) const
{
    return mAudioTracks[inIsSubmix][std::min(inType, kAudioChannelType_51)];
}

void DefaultSequenceSettings::CopyFrom(const IDefaultSequenceSettingsRef& inDefaultSequenceSettings)
{
    if (!inDefaultSequenceSettings) return CopyFrom(ORX::NewInstance<DefaultSequenceSettings>());
    mTotalVideoTracks = inDefaultSequenceSettings->GetTotalVideoTracks();
    for (const bool isSubmix : {false, true})
        for (const auto type : {kAudioChannelType_Mono, kAudioChannelType_Stereo, kAudioChannelType_51})
            mAudioTracks[isSubmix][type] = inDefaultSequenceSettings->GetAudioTrackCount(isSubmix, type);
}

} // namespace BE
