#pragma once
#include "Sequence/AudioTrackGroup.h"

namespace BE {

// A mix track with all that can feed it, as the group was when this was made. The preview of the track is rendered
// from it.
class MixTrackSourceAudioGenerator final : public SilentRenderable {
    ORX_OBJECT(MixTrackSourceAudioGenerator, SilentRenderable, MixTrackSourceAudioGenerator)
    ORX_INTERFACE_ID(MixTrackSourceAudioGenerator, "9a36e0d5-c71b-48f4-b2a9-5e80d4c3f167")

    explicit MixTrackSourceAudioGenerator(AudioTracks inTracks) : mTracks(std::move(inTracks)) {} // the mix track last

    const AudioTrackImplRef& GetMixTrack() const { return mTracks.back(); }

    MF::AudioChannelType GetChannelType() const override { return GetMixTrack()->GetChannelType(); }
    void GetFrameRate(kelmediatypes::FrameRate& outRate) const override { mTracks.front()->GetFrameRate(outRate); }
    ORX::UInt32 GetDelay() const override { return GetMixTrack()->GetDelay(); }
    ORX::UInt32 CountPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                                     CountedSequences& ioCounted) override;
    void RenderPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                               const IRenderProgressRef& inProgress) override;
    ORX::Result CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                               AR::IAudioGeneratorRef& outGenerator) override;

private:
    const AudioTracks mTracks;
};

} // namespace BE
