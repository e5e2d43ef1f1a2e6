#include <unordered_map>

#include "Audio/StackAudioRenderContextDescender.h"
#include "Sequence/Audio/Overlay.h"
#include "Sequence/AudioClipTrack.h"

using AR::AudioRendererFactory;
using kelmediatypes::TickTime;
using ORX::ResultSucceeded;

namespace BE {

// Plans what is heard when, and then makes the renderers. A clip and its transitions share one, so that its effects
// run on from one to the other.
class AudioClipTrack::Assembly {
public:
    Assembly(AudioClipTrack& inTrack, const AR::IAudioRenderContextRef& inContext)
        : mTrack(inTrack), mContext(inContext)
    {}

    ORX::Result CreateItems(std::vector<AR::IAudioTrackRenderableItemRef>& outItems)
    {
        const std::vector<AudioSpan> plan = Plan();
        outItems.reserve(plan.size());
        mClips.reserve(plan.size());
        for (const AudioSpan& span : plan) {
            AR::IAudioGeneratorRef generator;
            const TransitionTrackItemRef transition(span.item);
            const ORX::Result result = transition ? CreateTransition(*transition, generator)
                                                  : TakeClip(*AudioClipTrackItemRef(span.item), generator);
            if (!ResultSucceeded(result)) return result;
            outItems.emplace_back(generator)->Place(span.start, span.end, span.item->GetStart(), mTrack.GetFrameRate());
        }
        return ORX::kResult_Success;
    }

private:
    struct ClipRenderer {
        AR::IAudioGeneratorRef generator;
        bool hasSpan = false;
    };

    std::vector<AudioSpan> Plan() const
    {
        ItemList items;
        mTrack.CollectItems(items);
        std::vector<AudioSpan> clips, transitions;
        for (const ITrackItemRef& item : items) {
            const IClipTrackItemRef clip(item);
            if (!clip || !clip->IsMuted())
                (clip ? clips : transitions).push_back({item->GetStart(), item->GetEnd(), item});
        }
        return Overlay(clips, transitions);
    }

    // A renderer has one place, so the second part of a clip that was split gets one of its own.
    ORX::Result TakeClip(AudioClipTrackItem& inClip, AR::IAudioGeneratorRef& outGenerator)
    {
        ClipRenderer& renderer = mClips[&inClip];
        if (std::exchange(renderer.hasSpan, true)) renderer.generator = nullptr;
        return GetClip(inClip, outGenerator);
    }

    ORX::Result GetClip(AudioClipTrackItem& inClip, AR::IAudioGeneratorRef& outGenerator)
    {
        AR::IAudioGeneratorRef& generator = mClips[&inClip].generator;
        if (!generator) {
            if (const ORX::Result result = inClip.CreateRenderer(mContext, generator); !ResultSucceeded(result))
                return result;
            AR::IAudioTrackRenderableItemRef(generator)->Place(inClip.GetStart(), inClip.GetEnd(), inClip.GetStart(),
                                                               mTrack.GetFrameRate());
            if (const AR::IAudioItemOffsetRef file{generator}) file->SetOffset(inClip.GetExtendedRange().offset);
        }
        outGenerator = generator;
        return ORX::kResult_Success;
    }

    struct Side {
        AR::IAudioGeneratorRef generator;
        TickTime origin;
    };

    ORX::Result GetSide(const ClipTrackItemRef& inClip, Side& outSide)
    {
        if (!inClip || inClip->IsMuted())
            return AudioRendererFactory::CreateSilentRenderer(mTrack.GetInputChannelType(), outSide.generator);
        outSide.origin = inClip->GetStart();
        return GetClip(*AudioClipTrackItemRef(inClip), outSide.generator);
    }

    ORX::Result CreateTransition(const TransitionTrackItem& inTransition, AR::IAudioGeneratorRef& outGenerator)
    {
        Side outgoing, incoming;
        ORX::Result result = GetSide(mTrack.FindOutgoingClip(inTransition), outgoing);
        if (ResultSucceeded(result)) result = GetSide(mTrack.FindIncomingClip(inTransition), incoming);
        if (!ResultSucceeded(result)) return result;
        return AudioRendererFactory::CreateAudioTransitionRenderer(
            mContext, mTrack.GetFrameRate(), AR::IAudioTransitionRef(inTransition.GetTransition()), outgoing.generator,
            incoming.generator, outgoing.origin, incoming.origin, inTransition.GetStart(), inTransition.GetDuration(),
            outGenerator);
    }

    AudioClipTrack& mTrack;
    const AR::IAudioRenderContextRef mContext;
    std::unordered_map<const AudioClipTrackItem*, ClipRenderer> mClips;
};

ORX::Result AudioClipTrack::CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                                           AR::IAudioGeneratorRef& outGenerator)
{
    if (mIsRenderSilenced) return AudioRendererFactory::CreateSilentRenderer(GetChannelType(), outGenerator);

    const StackAudioRenderContextDescender descender(inContext);
    std::vector<AR::IAudioTrackRenderableItemRef> items;
    Strip strip;
    ORX::Result result = Assembly(*this, inContext).CreateItems(items);
    if (ResultSucceeded(result)) result = CreateStrip(inContext, strip);
    if (!ResultSucceeded(result)) return result;
    return AudioRendererFactory::CreateAudioClipTrackRenderer(inContext, GetFrameRate(), items, GetSelfReference(),
                                                              strip.mutedBySolo, strip.processors, strip.panner,
                                                              GetInputChannelType(), outGenerator);
}

} // namespace BE
