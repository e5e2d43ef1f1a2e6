/*
 * Adds to the general transition what sound needs: an audio media type, a channel layout and a
 * frame rate. A new item has the media type from its constructor but no layout yet; SetFormat
 * takes layout and rate together, and the getters answer from those two fields. Position and
 * alignment are no concern of the code here.
 */
#pragma once
#include "Audio/SilentRenderable.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "Sequence/TransitionTrackItem.h"

namespace BE {

// A transition on an audio track, which gives it its layout and rate and makes its renderer.
class AudioTransitionTrackItem final : public TransitionTrackItem,
                                       public SilentRenderable,
                                       public Stored<AudioTransitionTrackItem> {
    ORX_OBJECT(AudioTransitionTrackItem, TransitionTrackItem, SilentRenderable, StoredObject, AudioTransitionTrackItem)
    ORX_INTERFACE_ID(AudioTransitionTrackItem, "d83b5a09-72c6-4e1f-b4d8-0f6e9a217c35")
    static constexpr StoredClass kClass{kAudioTransitionTrackItemClassID, "AudioTransitionTrackItem", 2, 1};

    // The base is built without arguments, so the media type is set in the body, once the base
    // exists.
    AudioTransitionTrackItem() { SetMediaType(MF::kMediaType_Audio); }
    ITrackItemRef Clone() override;
    // Both kinds of copy are the same here, so a change to Clone reaches this one too.
    ITrackItemRef CloneDetached() override { return Clone(); }

    MF::AudioChannelType GetChannelType() const override { return mChannelType; } // none before it is on a track
    kelmediatypes::FrameRate GetFrameRate() const override { return mFrameRate; }
    // The form that SilentRenderable asks for; it reads the same field as the one above, so both
    // answers agree.
    void GetFrameRate(kelmediatypes::FrameRate& outRate) const override { outRate = mFrameRate; }
    void SetFormat(MF::AudioChannelType inChannelType, const kelmediatypes::FrameRate& inFrameRate);

    ORX::Result CreateRenderer(const AR::IAudioRenderContextRef&, AR::IAudioGeneratorRef&) override;
    void AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce) override;

    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;
    void Serialize(Archive& ar) override;

private:
    // Not stereo, as in AudioTrackImpl and AudioTrackInlet, so an item without a format can be
    // told apart.
    MF::AudioChannelType mChannelType = MF::kAudioChannelType_None;
    kelmediatypes::FrameRate mFrameRate;
};
using AudioTransitionTrackItemRef = ORX::InterfaceRef<AudioTransitionTrackItem>;

inline AudioTransitionTrackItemRef CreateAudioTransitionTrackItem()
{
    return ORX::NewInstance<AudioTransitionTrackItem>();
}

} // namespace BE
