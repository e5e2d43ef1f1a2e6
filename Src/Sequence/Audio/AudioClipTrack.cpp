/*
 * Holds the clips and effects of an audio track and makes the hash that tells whether its sound
 * has changed. One cached digest stands for the items and one for the chain of effects;
 * AppendToRenderHash joins them with the state of the track itself. A change of an item drops the
 * digest of the items before the news goes on. Cloning, loading and saving have two halves, the
 * one of ClipTrack and the audio one, and both must run.
 */
#include "Sequence/AudioClipTrack.h"

#include "Audio/AudioPreview.h"
#include "BE/Clip/IAudioClip.h"
#include "BE/Component/IAudioFilterComponent.h"
#include "Core/PostProcessContext.h"
#include "KTR/Application.h"
#include "Sequence/AudioTrackGroup.h"
#include "Sequence/AudioTransitionTrackItem.h"

namespace BE {

AudioClipTrack::AudioClipTrack()
    : ClipTrack(MF::kMediaType_Audio, "AudioClipTrack"), AudioTrackImpl(static_cast<Track&>(*this))
{
    // Done in the constructor, so that tracks from Create and from Clone both listen.
    ListenToPreviews();
}

AudioClipTrackRef AudioClipTrack::Create(MF::AudioChannelType inChannelType, const FrameRate& inFrameRate,
                                         const Deprecated::ISourceFactoryRef& inSourceFactory)
{
    const auto track = ORX::NewInstance<AudioClipTrack>();
    track->Initialize(kAudioTrackType_Standard, inChannelType, inFrameRate);
    track->mSourceFactory = inSourceFactory;
    return track;
}

ITrackRef AudioClipTrack::Clone()
{
    const auto copy = ORX::NewInstance<AudioClipTrack>();
    copy->mSourceFactory = mSourceFactory;
    copy->ClipTrack::CopyFrom(*this);
    copy->AudioTrackImpl::CopyFrom(*this);
    return copy;
}

void AudioClipTrack::AddItem(const ITrackItemRef& inItem)
{
    // The transition takes on the format of the track before the base class adds it, so it is not
    // met there with another one.
    if (inItem && inItem->GetType() == kTrackItemType_Transition)
        AudioTransitionTrackItemRef(inItem)->SetFormat(GetChannelType(), GetFrameRate());
    if (const AudioClipTrackItemRef clip{inItem}) clip->InvalidateDigests(); // off a track it heard of no change
    ClipTrack::AddItem(inItem);
}

void AudioClipTrack::NotifyItemChanged(const ITrackItemRef& inItem)
{
    // Dropped before the base class passes the news on, since a listener may ask for the hash at
    // once.
    mItemsDigest.Invalidate();
    ClipTrack::NotifyItemChanged(inItem);
}

void AudioClipTrack::OnChildMessage(const ORX::Message& inMessage)
{
    // The audio part is asked first, and the base class sees what that leaves.
    if (!HandleComponentMessage(inMessage)) ClipTrack::OnChildMessage(inMessage);
}

void AudioClipTrack::InvalidateDigests()
{
    mItemsDigest.Invalidate();
    mChainDigest.Invalidate();
}

void AudioClipTrack::AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce)
{
    // A track that cannot sound adds silence and, unless it is muted, its items, but not its
    // chain, output or solo state. Once a track is muted, nothing more is added.
    if (!CanSound()) AppendSilenceToHash(ioHash);
    if (IsMuted()) return;
    const auto appendItems = [&](AudioHashAccumulator& ioItems) { AppendItemsToHash(ioItems, inForce); };
    if (!CanSound()) return mItemsDigest.AppendTo(ioHash, inForce, appendItems);

    // Items and chain are gathered apart and reach the hash of the caller as one digest. The solo
    // state stays outside the cached digests and is read on each call, so a change of it needs no
    // invalidation.
    AudioHashAccumulator sound;
    mItemsDigest.AppendTo(sound, inForce, appendItems);
    mChainDigest.AppendTo(sound, inForce,
                          [&](AudioHashAccumulator& ioChain) { AppendComponentsToHash(ioChain, inForce); });
    AppendOutputToHash(ioHash);
    ioHash.AddValue(IsSolo());
    ioHash.AddDigestOf(sound);
}

// An effect may ring on behind the last clip. The preview ends with the sequence, and has to be another when that
// grows.
void AudioClipTrack::AppendToName(AudioHashAccumulator& ioHash, bool inForce)
{
    AppendToRenderHash(ioHash, inForce);
    const AudioTrackGroup* const group = GetGroup();
    // If the track ends at 40 and the sequence at 60, a single filter in the chain is enough to
    // add 60, and the name changes when the sequence grows to 70. Without a filter nothing is
    // added.
    if (!group || GetEnd() == group->GetEnd()) return;
    const IComponentChainRef chain = GetComponentChain();
    for (std::size_t index = 0; index < chain->GetComponentCount(); ++index)
        if (IAudioFilterComponentRef(chain->GetComponent(index))) return ioHash.AddValue(group->GetEnd());
}

// From a list of its own: a nested sequence is not to be entered under the lock of the track.
void AudioClipTrack::AppendItemsToHash(AudioHashAccumulator& ioHash, bool inForce) const
{
    ItemList items;
    CollectItems(items);
    for (const ITrackItemRef& item : items) {
        const IAudioRenderableRef renderable(item);
        if (!renderable) continue;
        renderable->AppendToRenderHash(ioHash, inForce);
        if (const IClipTrackItemRef clip{item}) {
            // With the start in the hash, a clip that merely moves gives the track another one.
            // The mute adds a value just when it is set, so a clip that sounds leaves no trace of
            // it.
            ioHash.AddValue(item->GetStart());
            if (clip->IsMuted()) ioHash.AddValue(true);
        } else if (!TransitionTrackItemRef(item)->HasOutgoingClip()) {
            ioHash.AddValue(true); // over a whole clip, nothing else tells a fade-in from a fade-out
        }
    }
}

// One kind of host keeps the previews of all its projects together.
ORX::ConstString AudioClipTrack::GetRootString()
{
    constexpr std::int32_t kApplicationWithSharedPreviews = 8;
    if (KTR::GetApplicationType() != kApplicationWithSharedPreviews) return ClipTrack::GetRootString();
    return u"36D7582B-0ACE-45f9-B52B-B7DCCC669DA9";
}

void AudioClipTrack::GetChildren(bool inOwnedOnly, NodeList& ioChildren) const
{
    ClipTrack::GetChildren(inOwnedOnly, ioChildren);
    GetAudioChildren(ioChildren);
}

void AudioClipTrack::PostProcess(PostProcessContext& ioContext)
{
    // A track that is reached a second time in the same pass is not processed again.
    if (ioContext.MarkVisited(GetSelfReference())) return;
    ClipTrack::PostProcess(ioContext);
    PostProcessChain(ioContext);
}

void AudioClipTrack::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    KEL_REQUIRE(inLoadSupport != NULL);
    if (ioContext.MarkVisitedAndStep(GetSelfReference())) return;
    ClipTrack::PostLoad(inLoadSupport, ioContext);
    PostLoadAudioPart(inLoadSupport, ioContext);
    mSourceFactory = inLoadSupport->GetSourceFactory();
    // Comes after both halves have loaded, so that no digest from before that remains. The
    // previews are registered last, when the loaded state is in place.
    InvalidateDigests();
    RegisterPreviews(inLoadSupport->GetLoadMode() == kLoadMode_KeepAudioPreviews);
}

void AudioClipTrack::Serialize(Archive& ar)
{
    // Read ahead of the other values, and for this version alone, so the call has to stay in
    // front.
    if (ar.Version() == 2) ReadOldPanner(ar);
    ar.Value("RecordChannel", mRecordChannel);
    ClipTrack::SerializePart(ar);
    SerializeAudioPart(ar);
    SerializePreviewItems(ar, "PreviewItems", "PreviewItem", mPreviewItems, [this] { return CollectPreviewItems(); });
    // Stands behind both halves, as it needs the channel type of the track and its stored clips.
    if (ar.Reader() && GetChannelType() == MF::kAudioChannelType_Stereo) MakeMonoClipsStereo();
    // Waits for the end of the read, and drops the entries that are still null then.
    ar.AfterRead([this] { std::erase(mPreviewItems, nullptr); });
}

void AudioClipTrack::MakeMonoClipsStereo()
{
    for (TrackItem* const item : GetClipItemTrack().GetStoredItems()) {
        const IAudioClipRef clip(AsClip(item).GetClip());
        // Clips with other channel types are left alone, so a second pass changes nothing.
        if (clip->GetChannelType() == MF::kAudioChannelType_Mono) clip->SetChannelType(MF::kAudioChannelType_Stereo);
    }
}

} // namespace BE
