#include "Sequence/Audio/AudioChains.h"
#include "Sequence/Audio/AudioMix.h"

using AR::AudioRendererFactory;

namespace BE {

namespace {

// The switch of a mix track is not heard here: its fader has a mute of its own. A muted track that records goes on,
// unheard.
ORX::Result CreateLiveRenderer(AudioTrackImpl& inTrack, const AR::IAudioRenderContextRef& inContext,
                               AR::IAudioGeneratorRef& outGenerator)
{
    const AudioClipTrackRef clipTrack{AudioTrackImplRef(&inTrack)};
    if (clipTrack && clipTrack->IsMuted() && !clipTrack->RecordsIn(inContext))
        return AudioRendererFactory::CreateSilentRenderer(inTrack.GetChannelType(), outGenerator);
    return inTrack.CreateRenderer(inContext, outGenerator);
}

} // namespace

ORX::Result AudioTrackGroup::CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                                            AR::IAudioGeneratorRef& outGenerator)
{
    ORX::Result result = AudioRendererFactory::CreateAudioTrackGroupRendererViaCloning(
        inContext, GetFrameRate(), GetSelfReference(), outGenerator);
    if (!ORX::ResultSucceeded(result)) result = CreateWholeRenderer(inContext, outGenerator);
    if (const AR::IAudioCameraMixRef mix{outGenerator}) mix->SetHasEffects(HasEffects());
    return result;
}

// For the first place at which it plays.
ORX::Result AudioTrackGroup::CreateWholeRenderer(const AR::IAudioRenderContextRef& inContext,
                                                 AR::IAudioGeneratorRef& outGenerator)
{
    UpdatePreviewUse();
    const bool isRecording = std::ranges::any_of(
        GetClipTracks(), [&](const IClipTrackRef& track) { return AudioClipTrackRef(track)->RecordsIn(inContext); });
    if (const IAudioRenderableRef wholeMix = FindStandIn(*mMasterTrack); wholeMix && !isRecording)
        return wholeMix->CreateRenderer(inContext, outGenerator);

    const auto createTrack = [&](AudioTrackImpl& inTrack, AR::IAudioGeneratorRef& outTrack) {
        if (const IAudioRenderableRef preview = FindStandIn(inTrack))
            return preview->CreateRenderer(inContext, outTrack);
        return CreateLiveRenderer(inTrack, inContext, outTrack);
    };
    return CreateMixRenderer(inContext, *this, GetAllTracks(), createTrack, outGenerator);
}

// A camera is the same mix with one of its tracks, and shares its live controls. Only where that plays previews, in
// which several tracks may be heard, do the cameras have a mix of their own.
ORX::Result AudioTrackGroup::CreateMulticamRenderer(const AR::IAudioRenderContextRef& inContext,
                                                    ORX::UInt64 inClipTrackIndex, AR::IAudioGeneratorRef& outGenerator)
{
    const auto createTrack = [&](AudioTrackImpl& inTrack, AR::IAudioGeneratorRef& outTrack) {
        return CreateLiveRenderer(inTrack, inContext, outTrack);
    };
    const auto playsPreview = [&](const AudioTrackImplRef& inTrack) { return bool(FindStandIn(*inTrack)); };
    const bool isOwnMix = std::ranges::any_of(UpdatePreviewUse(), playsPreview);
    const IAudioRenderableRef mix = isOwnMix ? IAudioRenderableRef(mMasterTrack) : IAudioRenderableRef(this);
    ORX::Result result =
        AudioRendererFactory::CreateAudioTrackGroupRendererViaCloning(inContext, GetFrameRate(), mix, outGenerator);
    if (!ORX::ResultSucceeded(result))
        result = CreateMixRenderer(inContext, *mix, GetAllTracks(), createTrack, outGenerator);
    if (!ORX::ResultSucceeded(result)) return result;
    const AR::IAudioCameraMixRef camera(outGenerator);
    camera->PlayOnly(inClipTrackIndex);
    camera->SetHasEffects(HasEffects());
    return result;
}

void AudioTrackGroup::AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce)
{
    mDigest.AppendTo(ioHash, inForce, [&](AudioHashAccumulator& ioTracks) {
        for (const IClipTrackRef& track : GetClipTracks())
            IAudioRenderableRef(track)->AppendToRenderHash(ioTracks, inForce);
        for (const AudioMixTrackRef& track : GetMixTracks()) track->AppendSoundToHash(ioTracks, inForce);
    });
    ioHash.AddValue(mAutomationSafeFlags);
}

void AudioTrackGroup::GetName(kelcore::UTF16String& outName)
{
    AudioHashAccumulator hash;
    AppendToRenderHash(hash, false);
    outName = MakeRenderIdentity(mID, hash);
}

// Asked for every cut of a nested sequence, so it is kept. The first effect of a clip is its volume, which is cheap.
ORX::SInt32 AudioTrackGroup::GetRenderWeight() const
{
    if (const ORX::SInt32 weight = mRenderWeight) return weight;

    constexpr std::size_t kClipsPerUnit = 5, kUnitsPerEffect = 8;
    IClipTrack::ItemList items;
    CollectItems(items);
    std::size_t clips = 0, effects = 0;
    for (const ITrackItemRef& item : items) {
        const IComponentOwnerRef clip(item);
        if (!clip) continue;
        ++clips;
        effects += std::max<std::size_t>(clip->GetComponentChain()->GetComponentCount(), 1) - 1;
    }
    return mRenderWeight = ORX::SInt32(1 + clips / kClipsPerUnit + effects * kUnitsPerEffect);
}

// Kept for the same reason, so that each sequence is asked once however many cuts lead to it.
bool AudioTrackGroup::HasEffects()
{
    const auto collect = [&](AudioHashAccumulator& ioEffects) {
        IClipTrack::ItemList items;
        CollectItems(items);
        const auto clipHasEffects = [](const ITrackItemRef& inItem) {
            const AudioClipTrackItemRef clip(inItem);
            return clip && clip->HasEffects();
        };
        const auto trackHasEffects = [](const AudioTrackImplRef& inTrack) {
            return !GetAddedFilters(*inTrack->GetComponentChain()).empty();
        };
        if (std::ranges::any_of(GetAllTracks(), trackHasEffects) || std::ranges::any_of(items, clipHasEffects))
            ioEffects.AddValue(true);
    };
    return mEffects.Get(false, collect).has_value();
}

void AudioTrackGroup::InvalidateDigest()
{
    mDigest.Invalidate();
    mEffects.Invalidate();
    mRenderWeight = 0;
}

} // namespace BE
