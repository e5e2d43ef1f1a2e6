#include "Sequence/Audio/MixTrackSourceAudioGenerator.h"

#include "Sequence/Audio/AudioMix.h"

namespace BE {

IAudioRenderableRef CreateMixTrackSourceAudioGenerator(const IAudioTrackGroupRef& inGroup,
                                                       const IAudioTrackRef& inMixTrack)
{
    // All submixes, since they may feed each other in any order. The renderer plays those that do feed the last track.
    AudioTracks tracks = AudioTrackGroupRef(inGroup)->GetAllTracks();
    tracks.pop_back(); // the master track: what it feeds into a submix is silent
    std::erase(tracks, AudioTrackImplRef(inMixTrack));
    tracks.emplace_back(inMixTrack);
    return ORX::NewInstance<MixTrackSourceAudioGenerator>(std::move(tracks));
}

ORX::UInt32 MixTrackSourceAudioGenerator::CountPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                                                               CountedSequences& ioCounted)
{
    ORX::UInt32 count = 0;
    for (const AudioTrackImplRef& track : mTracks) count += track->CountPendingPreviews(inMode, inSequences, ioCounted);
    return count;
}

void MixTrackSourceAudioGenerator::RenderPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                                                         const IRenderProgressRef& inProgress)
{
    for (const AudioTrackImplRef& track : mTracks) track->RenderPendingPreviews(inMode, inSequences, inProgress);
}

// Unlike in the mix of the group, a muted mix track is silent here. The tracks that feed it may play their previews.
ORX::Result MixTrackSourceAudioGenerator::CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                                                         AR::IAudioGeneratorRef& outGenerator)
{
    AudioTrackGroup* const group = GetMixTrack()->GetGroup();
    if (group) group->UpdatePreviewUse();

    const auto createTrack = [&](AudioTrackImpl& inTrack, AR::IAudioGeneratorRef& outTrack) {
        if (group && &inTrack != GetMixTrack().Get())
            if (const IAudioRenderableRef preview = group->FindStandIn(inTrack))
                return preview->CreateRenderer(inContext, outTrack);
        if (inTrack.GetTrack().IsMuted())
            return AR::AudioRendererFactory::CreateSilentRenderer(inTrack.GetChannelType(), outTrack);
        return inTrack.CreateRenderer(inContext, outTrack);
    };
    return CreateMixRenderer(inContext, *this, mTracks, createTrack, outGenerator);
}

} // namespace BE
