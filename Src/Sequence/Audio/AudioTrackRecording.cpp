#include "Sequence/AudioClipTrack.h"

namespace BE {

namespace {

using SetRecordChannelIndexAction = SetAction<&IAudioTrack::GetRecordChannel, &IAudioTrack::SetRecordChannel>;

} // namespace

bool AudioClipTrack::CanRecord() const
{
    return GetInputChannelType() == MF::kAudioChannelType_Mono || GetInputChannelType() == MF::kAudioChannelType_Stereo;
}

void AudioClipTrack::SetRecordEnabled(bool inIsEnabled)
{
    if (inIsEnabled) KEL_REQUIRE(CanRecord());
    mIsRecordEnabled = inIsEnabled;
}

void AudioClipTrack::SetRecordChannel(ORX::UInt32 inChannel) { mRecordChannel = inChannel; }

IActionRef AudioClipTrack::CreateSetRecordChannelIndexAction(ORX::UInt32 inChannel)
{
    KEL_REQUIRE(CanRecord());
    return CreateAction(SetRecordChannelIndexAction{this, inChannel});
}

} // namespace BE
