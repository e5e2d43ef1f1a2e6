#include "Sequence/Audio/AudioChains.h"
#include "Sequence/Audio/AudioMix.h"

using AR::AudioRendererFactory;

namespace BE {

namespace {

// A camera sounds different from the whole mix: it must neither be cloned from that, nor serve as its prototype.
class NoCloningScope {
public:
    explicit NoCloningScope(AR::IAudioRenderContext& ioContext)
        : mContext(ioContext), mWasDisabled(ioContext.IsCloningDisabled())
    {
        mContext.SetCloningDisabled(true);
    }
    ~NoCloningScope() { mContext.SetCloningDisabled(mWasDisabled); }
    NoCloningScope(const NoCloningScope&) = delete;
    NoCloningScope& operator=(const NoCloningScope&) = delete;

private:
    AR::IAudioRenderContext& mContext;
    const bool mWasDisabled;
};

// The switch of a mix track is not heard here: its fader has a mute of its own.
ORX::Result CreateLiveRenderer(AudioTrackImpl& inTrack, const AR::IAudioRenderContextRef& inContext,
                               AR::IAudioGeneratorRef& outGenerator)
{
    if (inTrack.GetSubType() == kAudioTrackType_Standard && inTrack.GetTrack().IsMuted())
        return AudioRendererFactory::CreateSilentRenderer(inTrack.GetChannelType(), outGenerator);
    return inTrack.CreateRenderer(inContext, outGenerator);
}

} // namespace

ORX::Result AudioTrackGroup::CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                                            AR::IAudioGeneratorRef& outGenerator)
{
    if (!inContext->IsCloningDisabled() &&
        ORX::ResultSucceeded(AudioRendererFactory::CreateAudioTrackGroupRendererViaCloning(
            inContext, GetFrameRate(), GetSelfReference(), outGenerator)))
        return ORX::kResult_Success;

    UpdatePreviewUse();
    if (const IAudioRenderableRef wholeMix = FindStandIn(*mMasterTrack))
        return wholeMix->CreateRenderer(inContext, outGenerator);

    const auto createTrack = [&](AudioTrackImpl& inTrack, AR::IAudioGeneratorRef& outTrack) {
        if (const IAudioRenderableRef preview = FindStandIn(inTrack))
            return preview->CreateRenderer(inContext, outTrack);
        return CreateLiveRenderer(inTrack, inContext, outTrack);
    };
    return CreateMixRenderer(inContext, *this, GetAllTracks(), createTrack, outGenerator);
}

ORX::Result AudioTrackGroup::CreateMulticamRenderer(const AR::IAudioRenderContextRef& inContext,
                                                    ORX::UInt64 inClipTrackIndex, AR::IAudioGeneratorRef& outGenerator)
{
    const NoCloningScope noCloning(*inContext);
    const auto createTrack = [&](AudioTrackImpl& inTrack, AR::IAudioGeneratorRef& outTrack) {
        if (inTrack.GetSubType() == kAudioTrackType_Standard && inTrack.GetTrack().GetIndex() != inClipTrackIndex)
            return AudioRendererFactory::CreateSilentRenderer(inTrack.GetChannelType(), outTrack);
        return CreateLiveRenderer(inTrack, inContext, outTrack);
    };
    return CreateMixRenderer(inContext, *this, GetAllTracks(), createTrack, outGenerator);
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
