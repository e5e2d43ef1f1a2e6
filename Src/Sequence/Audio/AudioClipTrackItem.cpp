/*
 * Joins a clip on an audio track to a chain of effects at the rate of its source, and works out
 * which stretch is heard and which whole frames cover it. One cached digest belongs to the clip
 * and one to the chain. A change drops the digest it concerns and then goes on to the base class,
 * so that whoever hears of it finds no stale one. Loading drops both, after the base class has
 * loaded.
 */
#include "Sequence/AudioClipTrackItem.h"

#include "BE/Clip/IAudioClip.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Media/IAudioStream.h"
#include "BE/Media/IMedia.h"
#include "BE/Sequence/ISequence.h"
#include "BE/Sequence/ITrackGroup.h"
#include "Component/AudioComponentChain.h"
#include "Core/PostProcessContext.h"

using kelmediatypes::FrameRate, kelmediatypes::TickTime;

namespace BE {

namespace {

// A nested sequence gives the rate of its audio tracks, and a file that of its audio stream. A
// file without such a stream counts as 48000, and without media the clip has to tell its own rate.
FrameRate GetSourceRate(const IClip& inClip)
{
    const IContentRef content = inClip.GetContent();
    if (const ISequenceContentRef nested{content})
        return nested->GetSequence()->GetTrackGroup(MF::kMediaType_Audio)->GetFrameRate();
    const IMediaContentRef file{content};
    const Deprecated::IMediaRef media = file ? file->GetMedia() : nullptr;
    if (!media) return inClip.GetFrameRate(); // a stream that comes straight from an importer
    const Deprecated::IAudioStreamRef stream(media->GetStream(MF::kMediaType_Audio));
    return stream ? stream->GetFrameRate() : kelmediatypes::kFrameRate_Audio48000;
}

// A time that went through a speed may be some ticks short of its frame.
TickTime AlignDown(TickTime inTime, const FrameRate& inRate)
{
    // In frames, 4.9995 goes just over 5 and gives 5, where it would otherwise fall to 4. A time
    // of 4.5 gives 4: if the alignment goes up to 5, one frame is taken off again.
    inTime += TickTime(1, inRate) / 1024;
    TickTime aligned = inTime;
    return aligned.AlignToFrame(inRate) > inTime ? aligned - TickTime(1, inRate) : aligned;
}

} // namespace

AudioClipTrackItemRef AudioClipTrackItem::Create(const IChildClipRef& inChildClip, const TickTime& inStart,
                                                 const TickTime& inEnd, ORX::UInt64 inTrackIndex,
                                                 const Deprecated::ISourceFactoryRef& inSourceFactory,
                                                 MF::AudioChannelType inChannelType)
{
    const auto item = ORX::NewInstance<AudioClipTrackItem>();
    // The channel type is the choice of the caller, but the rate comes from the source.
    // CreateChain takes both from the clip.
    const IComponentChainRef chain = AudioComponentChain::Create(inChannelType, GetSourceRate(*inChildClip->GetClip()));
    item->Initialize(inChildClip, inStart, inEnd, MF::kMediaType_Audio, inTrackIndex, chain);
    item->mSourceFactory = inSourceFactory;
    return item;
}

IComponentChainRef AudioClipTrackItem::CreateChain() const
{
    return AudioComponentChain::Create(IAudioClipRef(GetClip())->GetChannelType(), GetSourceRate(*GetClip()));
}

AudioClipTrackItemRef AudioClipTrackItem::CreateCopy(bool inDetach, const IComponentChainRef& inComponents) const
{
    const auto copy = ORX::NewInstance<AudioClipTrackItem>();
    copy->CopyFrom(*this, inDetach, inComponents);
    copy->mSourceFactory = mSourceFactory;
    return copy;
}

IClipTrackItemRef AudioClipTrackItem::CloneDetachedWithNewChain()
{
    // The new chain takes over the format of the old one and none of its effects. An item without
    // a chain gets stereo at 48000.
    const AudioComponentChainRef chain(GetComponentChain());
    return CreateCopy(
        true, chain ? AudioComponentChain::Create(chain->GetChannelType(), chain->GetFrameRate())
                    : AudioComponentChain::Create(MF::kAudioChannelType_Stereo, kelmediatypes::kFrameRate_Audio48000));
}

IAudioComponentChainRef AudioClipTrackItem::GetAudioChain() const
{
    return IAudioComponentChainRef(GetComponentChain());
}

ORX::UInt32 AudioClipTrackItem::GetAutomationMode() const { return GetAudioChain()->GetAutomationMode(); }

// The mode decides whether keyframes are heard, so a preview may have gone out of date.
void AudioClipTrackItem::SetAutomationMode(ORX::UInt32 inMode)
{
    // Compared before the mode is set, as afterwards the two would be equal. The notice drops the
    // digest of the chain, so setting the same mode again keeps it.
    const bool isNew = inMode != GetAutomationMode();
    GetAudioChain()->SetAutomationMode(inMode);
    if (isNew) NotifyComponentsChanged(GetComponentChain());
}

AudioClipTrackItem::Range AudioClipTrackItem::GetHeardRange() const
{
    // Transitions widen the range past the clip. A clip from 100 to 200 with a head from 90 and a
    // tail up to 205 gives an offset of -10 and a duration of 115.
    const TickTime start = GetHead() ? GetHead()->GetStart() : GetStart();
    const TickTime end = GetTail() ? GetTail()->GetEnd() : GetEnd();
    return {start - GetStart(), end - start};
}

//     frames of the clip:  |     |     |     |     |  ->  |     |     |     |     |
//                             [ heard ]                   [   file    ]
AudioClipTrackItem::Range AudioClipTrackItem::GetFileRange(const FrameRate& inRate) const
{
    const auto [offset, duration] = GetHeardRange();
    const TickTime in = GetClip()->GetInPoint(), start = in + offset;
    // Negating before and after turns rounding down into rounding up for the end. In frames, an in
    // point of 10.5 with 3.2 heard from there runs to 13.7, so whole frames 10 to 14 are taken: an
    // offset of -0.5 and a duration of 4. An end of 13.0005 still gives 13.
    const TickTime first = AlignDown(start, inRate), end = -AlignDown(-start - duration, inRate);
    return {first - in, end - first};
}

void AudioClipTrackItem::InvalidateDigests()
{
    mClipDigest.Invalidate();
    mChainDigest.Invalidate();
}

void AudioClipTrackItem::SetChildClip(const IChildClipRef& inChildClip)
{
    // The chain stays when the clip is replaced, so its digest is kept.
    mClipDigest.Invalidate();
    ClipTrackItem::SetChildClip(inChildClip);
}

void AudioClipTrackItem::NotifyChanged(const ORX::ORXUnknownRef& inSender)
{
    mClipDigest.Invalidate();
    ClipTrackItem::NotifyChanged(inSender);
}

void AudioClipTrackItem::NotifyComponentsChanged(const ORX::ORXUnknownRef& inSender)
{
    // A change of the effects leaves the digest of the clip valid.
    mChainDigest.Invalidate();
    ClipTrackItem::NotifyComponentsChanged(inSender);
}

void AudioClipTrackItem::PostProcess(PostProcessContext& ioContext)
{
    // An item that was visited in this pass already is skipped.
    if (!ioContext.MarkVisited(GetSelfReference())) ClipTrackItem::PostProcess(ioContext);
}

void AudioClipTrackItem::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    KEL_REQUIRE(inLoadSupport != NULL);
    if (ioContext.MarkVisitedAndStep(GetSelfReference())) return;
    ClipTrackItem::PostLoad(inLoadSupport, ioContext);
    mSourceFactory = inLoadSupport->GetSourceFactory();
    // Replaces the ID that Serialize has read, so that an item loaded in this mode does not share
    // it with the saved one.
    if (inLoadSupport->GetLoadMode() == kLoadMode_NewAudioIDs) mID = kelcore::utility::Guid::CreateUnique();
    InvalidateDigests();
}

void AudioClipTrackItem::Serialize(Archive& ar)
{
    SerializePart(ar);
    // Stored with the item, so the ID lasts from one session to the next unless PostLoad makes a
    // new one.
    ar.Value("ID", mID);
}

} // namespace BE
