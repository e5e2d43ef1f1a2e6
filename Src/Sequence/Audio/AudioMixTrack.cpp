#include "Sequence/AudioMixTrack.h"

#include "Audio/StackAudioRenderContextDescender.h"
#include "Component/DefaultPanProcessor.h"
#include "Core/PostProcessContext.h"
#include "Sequence/AudioTrackGroup.h"

namespace BE {

AudioMixTrack::AudioMixTrack()
    : Track(MF::kMediaType_Audio, "AudioMixTrack"), AudioTrackImpl(static_cast<Track&>(*this))
{}

AudioMixTrackRef AudioMixTrack::Create(AudioTrackType inSubType, MF::AudioChannelType inChannelType,
                                       const FrameRate& inFrameRate)
{
    KEL_REQUIRE((inSubType == kAudioTrackType_Submix) || (inSubType == kAudioTrackType_Master));
    const auto track = ORX::NewInstance<AudioMixTrack>();
    track->Initialize(inSubType, inChannelType, inFrameRate);
    if (inSubType == kAudioTrackType_Master) track->SetIndex(0);
    track->mInlet = ORX::NewInstance<AudioTrackInlet>(inChannelType, inFrameRate);
    track->SetPanner(DefaultPanProcessor::Create(inChannelType));
    return track;
}

ITrackRef AudioMixTrack::Clone()
{
    const auto copy = ORX::NewInstance<AudioMixTrack>();
    copy->Track::CopyFrom(*this);
    copy->AudioTrackImpl::CopyFrom(*this);
    copy->mInlet = ORX::NewInstance<AudioTrackInlet>(GetInputChannelType(), GetFrameRate());
    return copy;
}

void AudioMixTrack::GetInletDependencies(std::vector<AR::DelayDependency>& ioTracks) const
{
    mInlet->GetInletDependencies(ioTracks);
}

ORX::Result AudioMixTrack::CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                                          AR::IAudioGeneratorRef& outGenerator)
{
    const StackAudioRenderContextDescender descender(inContext);
    Strip strip;
    AR::IAudioGeneratorRef inlet;
    ORX::Result result = CreateStrip(inContext, strip);
    if (ORX::ResultSucceeded(result)) result = mInlet->CreateRenderer(inContext, inlet);
    if (!ORX::ResultSucceeded(result)) return result;
    return AR::AudioRendererFactory::CreateAudioMixTrackRenderer(inContext, GetFrameRate(), inlet, GetSelfReference(),
                                                                 strip.mutedBySolo, strip.processors, strip.panner,
                                                                 GetInputChannelType(), outGenerator);
}

void AudioMixTrack::AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce)
{
    IsMuted() ? AppendSilenceToHash(ioHash) : AppendSoundToHash(ioHash, inForce);
}

void AudioMixTrack::AppendSoundToHash(AudioHashAccumulator& ioHash, bool inForce) const
{
    if (!HasSources()) return AppendSilenceToHash(ioHash);
    AudioHashAccumulator track;
    AppendOutputToHash(track);
    track.AddValue(IsMuted());
    track.AddValue(IsSolo());
    AppendComponentsToHash(track, inForce);
    ioHash.AddDigestOf(track);
}

void AudioMixTrack::AppendToName(AudioHashAccumulator& ioHash, bool inForce)
{
    const AudioTrackGroup* const group = GetGroup();
    if (!group) return AppendToRenderHash(ioHash, inForce);
    for (const AudioTrackImplRef& track : group->GetTracksUpTo(this)) track->AppendToRenderHash(ioHash, inForce);
}

void AudioMixTrack::PostProcess(PostProcessContext& ioContext)
{
    if (!ioContext.MarkVisited(GetSelfReference())) PostProcessChain(ioContext);
}

void AudioMixTrack::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    KEL_REQUIRE(inLoadSupport != NULL);
    if (!ioContext.MarkVisitedAndStep(GetSelfReference())) PostLoadAudioPart(inLoadSupport, ioContext);
}

void AudioMixTrack::Serialize(Archive& ar)
{
    if (ar.Version() == 2) ReadOldPanner(ar);
    ar.Ref("Inlet", mInlet);
    SerializeAudioPart(ar);
    Track::SerializePart(ar);
    ar.AfterRead([this] {
        if (!mInlet) mInlet = ORX::NewInstance<AudioTrackInlet>(GetInputChannelType(), GetFrameRate());
    });
    if (ar.IsReading() && GetSubType() == kAudioTrackType_Master && GetIndex() == kTrackIndex_None) SetIndex(0);
}

} // namespace BE
