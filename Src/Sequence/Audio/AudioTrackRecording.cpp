#include "Audio/AudioChannelType.h"
#include "BE/Audio/IAudioInputBuffer.h"
#include "BE/Core/BackendLock.h"
#include "Sequence/AudioClipTrack.h"

namespace BE {

namespace {

using SetRecordChannelIndexAction = SetAction<&IAudioTrack::GetRecordChannel, &IAudioTrack::SetRecordChannel>;

} // namespace

bool AudioClipTrack::CanRecord() const
{
    return GetInputChannelType() == MF::kAudioChannelType_Mono || GetInputChannelType() == MF::kAudioChannelType_Stereo;
}

bool AudioClipTrack::RecordsIn(const AR::IAudioRenderContextRef& inContext) const
{
    return IsRecordEnabled() && !IsLocked() && inContext->IsRecording();
}

void AudioClipTrack::SetRecordEnabled(bool inIsEnabled)
{
    if (inIsEnabled) KEL_REQUIRE(CanRecord());
    const ORX::CriticalSectionLock lock(GetBackendLock());
    DisarmRecording();
    if (inIsEnabled) ArmRecording();
}

void AudioClipTrack::SetRecordChannel(ORX::UInt32 inChannel)
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    const bool wasArmed = IsRecordEnabled();
    DisarmRecording();
    mRecordChannel = inChannel;
    if (wasArmed) ArmRecording();
    SendInfoChangedMessage(kelmediatypes::kTime_Zero, kelmediatypes::kTime_Max);
}

void AudioClipTrack::ArmRecording()
{
    mRecordGenerator = InputAudioGeneratorRef(CreateAudioInputBufferRef()->CreateInputGenerator(
        mRecordChannel, AudioChannelTypeToChannelCount(GetInputChannelType()), GetFrameRate()));
}

void AudioClipTrack::DisarmRecording()
{
    if (!std::exchange(mRecordGenerator, nullptr)) return;
    CreateAudioInputBufferRef()->ReleaseChannels(mRecordChannel, AudioChannelTypeToChannelCount(GetInputChannelType()));
}

IActionRef AudioClipTrack::CreateSetRecordChannelIndexAction(ORX::UInt32 inChannel)
{
    KEL_REQUIRE(CanRecord());
    return CreateAction(SetRecordChannelIndexAction{this, inChannel});
}

} // namespace BE
