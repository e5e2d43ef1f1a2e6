/*
 * Turns one clip on a track into sound, and into the name under which that sound is kept.
 * CreateRenderer builds the effects and the source, then picks a real-time or a time-altering
 * renderer and hands it the run-in, which GetRunIn measures by walking back over the halves of a
 * cut. The same run-in, the chain, the duration, the transitions and a version go into
 * AppendToRenderHash, from which GetName makes the name. Whatever newly affects the sound has to
 * reach that hash too, or an older file would play for it.
 */
#include "Audio/StackAudioRenderContextDescender.h"
#include "BE/Clip/IAudioClip.h"
#include "BE/Content/ISequenceContent.h"
#include "Clip/AudioClip.h"
#include "Sequence/Audio/AudioChains.h"
#include "Sequence/AudioClipTrackItem.h"
#include "Sequence/AudioTrackGroup.h"
#include "Sequence/ClipTrack.h"

using AR::AudioRendererFactory;
using kelmediatypes::FrameRate;
using ORX::ResultSucceeded;

namespace BE {

// The rate of the source does not matter: at 96 kHz, half the speed is no less of a change than at 48.
static bool KeepsPitchAtAnotherSpeed(const IClipRef& inClip)
{
    return inClip->GetMaintainAudioPitch() &&
           (inClip->GetPlaybackSpeed() != 1.0 || !inClip->GetTimeRemapping()->IsIdentity());
}

MF::AudioChannelType AudioClipTrackItem::GetChannelType() const { return GetClipRenderable()->GetChannelType(); }
void AudioClipTrackItem::GetFrameRate(FrameRate& outRate) const { GetClipRenderable()->GetFrameRate(outRate); }
ORX::UInt32 AudioClipTrackItem::GetDelay() const { return GetAudioChain()->GetTotalDelay(); }

bool AudioClipTrackItem::NeedsTimeAlteration(bool inIsRealtimeSpeed) const
{
    if (IsMuted()) return false;
    const IClipRef clip = GetClip();
    if (clip->GetPlayBackwards() || KeepsPitchAtAnotherSpeed(clip)) return true;
    // Without kept pitch, a clip at an effective speed of 0.5 stays with the real-time renderer as
    // long as the context runs at real-time speed, and is altered otherwise. With kept pitch it is
    // altered in both cases.
    return (clip->GetMaintainAudioPitch() || !inIsRealtimeSpeed) && IAudioClipRef(clip)->GetEffectiveSpeed() != 1.0;
}

ORX::Result AudioClipTrackItem::CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                                               AR::IAudioGeneratorRef& outGenerator)
{
    const IClipRef clip = GetClip();
    const StackAudioRenderContextDescender descender(inContext);
    AR::AudioProcessors effects;
    // Comes before the mute check, so an effect that cannot be created fails a muted item too.
    if (const ORX::Result result = CreateProcessorRenderers(*GetAudioChain(), inContext, effects);
        !ResultSucceeded(result))
        return result;
    if (IsMuted()) return AudioRendererFactory::CreateSilentRenderer(GetChannelType(), outGenerator);

    AR::IAudioGeneratorRef sound;
    if (const ORX::Result result = GetClipRenderable()->CreateRenderer(inContext, sound); !ResultSucceeded(result))
        return result;

    FrameRate rate;
    GetFrameRate(rate);
    const TickTime delay(GetDelay(), rate);
    const double speed = IAudioClipRef(clip)->GetEffectiveSpeed();
    const MF::ITimeTransformRef transform = ClipRef(clip)->CopyTimeTransform();
    const ORX::Result result =
        NeedsTimeAlteration(inContext->IsRealtimeSpeed())
            ? AudioRendererFactory::CreateTimeAlteredAudioClipTrackItemRenderer(
                  inContext, rate, sound, effects, speed, clip->GetPlayBackwards(), clip->GetMaintainAudioPitch(),
                  transform, delay, GetDuration(), clip->GetPlaybackSpeed(), clip->GetNativeInPoint(),
                  clip->GetNativeOutPoint(), outGenerator)
            : AudioRendererFactory::CreateRealtimeAudioClipTrackItemRenderer(
                  inContext, rate, sound, effects, speed, clip->GetFrameRate(), transform, delay, outGenerator);
    // The cast is empty for a renderer that takes no run-in, and then this is skipped.
    if (const AR::IAudioItemRunInRef item{outGenerator})
        item->SetRunIn(GetRunIn(), !ISequenceContentRef(clip->GetContent()));
    return result;
}

bool AudioClipTrackItem::HasEffects() const
{
    if (!GetAddedFilters(*GetComponentChain()).empty()) return true;
    const ISequenceContentRef nested(GetClip()->GetContent());
    return nested && AudioTrackGroupRef(nested->GetSequence()->GetTrackGroup(MF::kMediaType_Audio))->HasEffects();
}

// The clip that this one was cut from, as long as they play like one.
AudioClipTrackItemRef AudioClipTrackItem::FindFirstHalf() const
{
    // The run-in is there for the effects, so without any there is nothing to look for. A
    // transition at the head also ends the search here.
    if (GetHead() || IsMuted() || !HasEffects()) return {};
    const auto effects = GetAddedFilters(*GetComponentChain());
    for (Node* const parent : GetParents()) {
        const auto* const track = dynamic_cast<ClipTrack*>(parent);
        const AudioClipTrackItemRef before(track ? track->FindClipEndingAt(GetStart()) : nullptr);
        // The earlier clip counts only if it sounds, has equal filters, and its source leads on
        // into this one after its duration.
        if (before && !before->IsMuted() && GetAddedFilters(*before->GetComponentChain()) == effects &&
            AudioClipRef(GetClip())->GoesOnFrom(*AudioClipRef(before->GetClip()), before->GetDuration()))
            return before;
    }
    return {};
}

// A razor cut gives each half effects of its own. If they knew nothing of the sound before, an equalizer would click,
// and an echo would stop. A short piece hears less, so that many cuts stay cheap.
kelmediatypes::TickTime AudioClipTrackItem::GetRunIn() const
{
    // Four times the clip's own duration, within limits: 0.05 gives 0.2, which is raised to 0.25.
    const TickTime longest = std::clamp(GetDuration() * 4, TickTime(0.25), AR::IAudioItemRunIn::kLongest);
    TickTime runIn;
    for (AudioClipTrackItemRef half = FindFirstHalf(); half && runIn < longest; half = half->FindFirstHalf())
        runIn += half->GetDuration() - half->GetHeardRange().offset; // also what a transition plays before its start
    // The last half added may overshoot: with a limit of 4, two halves of 3 add up to 6 and are
    // cut to 4.
    return std::min(runIn, longest);
}

// Goes up for the clips that a release renders to another sound than the one before, since older files must not play
// for them. All others keep theirs.
ORX::UInt8 AudioClipTrackItem::GetRenderVersion() const
{
    // Asks as for a render that is not in real time, since the version is there for files. Version
    // 0 is left out of the hash.
    if (!NeedsTimeAlteration(false)) return 0;
    const IClipRef clip = GetClip();
    FrameRate rate;
    GetFrameRate(rate);
    const bool isReversedSequence = clip->GetPlayBackwards() && ISequenceContentRef(clip->GetContent());
    // A start that lies no more than 1/512 of a frame behind that of the file range does not count
    // as a cut between frames.
    const bool isCutBetweenFrames = GetHeardRange().offset - GetFileRange(rate).offset > TickTime(1, rate) / 512;
    return KeepsPitchAtAnotherSpeed(clip) || isReversedSequence || isCutBetweenFrames ? 1 : 0;
}

void AudioClipTrackItem::AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce)
{
    AudioHashAccumulator item;
    mClipDigest.AppendTo(
        item, inForce, [&](AudioHashAccumulator& ioClip) { GetClipRenderable()->AppendToRenderHash(ioClip, inForce); });
    mChainDigest.AppendTo(item, inForce, [&](AudioHashAccumulator& ioChain) {
        AppendProcessorsToHash(*GetAudioChain(), ioChain, inForce);
    });
    item.AddValue(GetDuration());
    // Added only when there is one, as is the run-in, so that clips with neither keep their names.
    if (const ORX::UInt8 version = GetRenderVersion(); version > 0) item.AddValue(version);
    if (const TickTime runIn = GetRunIn(); runIn > kelmediatypes::kTime_Zero) item.AddValue(runIn);
    for (const TransitionTrackItemRef& transition : {GetHead(), GetTail()}) {
        if (!transition) continue;
        item.AddValue(transition->GetDuration());
        // A distance, not a position: a clip at 10 with a transition from 9.5 adds 0.5, and still
        // does after both have moved by the same amount.
        item.AddValue(GetStart() - transition->GetStart());
    }
    ioHash.AddDigestOf(item);
}

void AudioClipTrackItem::GetName(kelcore::UTF16String& outName)
{
    AudioHashAccumulator hash;
    // Reads and clears the flag in one step, so that a copy forces one full rehash, at the next
    // name.
    AppendToRenderHash(hash, mForceRehash.exchange(false));
    outName = MakeRenderIdentity(mID, hash);
}

// The previews below an item are those of the sequences that it plays. Its own is kept by its track.

void AudioClipTrackItem::GatherSequenceReferences(NestedSequences& ioSequences)
{
    GetClipRenderable()->GatherSequenceReferences(ioSequences);
}

ORX::UInt32 AudioClipTrackItem::CountPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                                                     CountedSequences& ioCounted)
{
    return GetClipRenderable()->CountPendingPreviews(inMode, inSequences, ioCounted);
}

void AudioClipTrackItem::RenderPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                                               const IRenderProgressRef& inProgress)
{
    GetClipRenderable()->RenderPendingPreviews(inMode, inSequences, inProgress);
}

ORX::UInt64 AudioClipTrackItem::GetPreviewFilesSize(NestedSequences& ioSequences)
{
    return GetClipRenderable()->GetPreviewFilesSize(ioSequences);
}

ORX::Result AudioClipTrackItem::CopyPreviewFiles(NestedSequences& ioSequences, const kelcore::UTF16String& inFolder)
{
    mForceRehash = true;
    return GetClipRenderable()->CopyPreviewFiles(ioSequences, inFolder);
}

} // namespace BE
