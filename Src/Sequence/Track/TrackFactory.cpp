#include "BE/Sequence/TrackFactory.h"

#include "Sequence/AudioClipTrack.h"
#include "Sequence/AudioMixTrack.h"
#include "Sequence/VideoClipTrack.h"

namespace BE {

IClipTrackRef TrackFactory::CreateVideoClipTrack(const kelmediatypes::FrameRate& inFrameRate)
{
    KEL_REQUIRE(inFrameRate != kelmediatypes::kFrameRate_Zero);
    return ORX::NewInstance<VideoClipTrack>();
}

IClipTrackRef TrackFactory::CreateAudioClipTrack(MF::AudioChannelType inChannelType,
                                                 const kelmediatypes::FrameRate& inFrameRate,
                                                 const Deprecated::ISourceFactoryRef& inSourceFactory)
{
    KEL_REQUIRE(inFrameRate != kelmediatypes::kFrameRate_Zero);
    if (inChannelType > MF::kAudioChannelType_51) return {};
    return AudioClipTrack::Create(inChannelType, inFrameRate, inSourceFactory);
}

// The previews of a mix track are made by its group, which has a source factory of its own.
IAudioTrackRef TrackFactory::CreateAudioMixTrack(MF::AudioChannelType inChannelType,
                                                 const kelmediatypes::FrameRate& inFrameRate,
                                                 const Deprecated::ISourceFactoryRef&)
{
    return AudioMixTrack::Create(kAudioTrackType_Submix, inChannelType, inFrameRate);
}

} // namespace BE
