#include <unordered_map>

#include "Audio/SourceAudioGenerator.h"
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
            if (const ORX::Result result = CreateItem(span.item, generator); !ResultSucceeded(result)) return result;
            const TickTime origin = span.item ? span.item->GetStart() : kelmediatypes::kTime_Zero;
            outItems.emplace_back(generator)->Place(span.start, span.end, origin, mTrack.GetFrameRate());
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
        if (mTrack.IsMuted() && mTrack.RecordsIn(mContext)) return PlanRecording();
        ItemList items;
        mTrack.CollectItems(items);
        std::vector<AudioSpan> clips, transitions;
        for (const ITrackItemRef& item : items) {
            const IClipTrackItemRef clip(item);
            if (!clip || !clip->IsMuted())
                (clip ? clips : transitions).push_back({item->GetStart(), item->GetEnd(), item});
        }
        return Overlay(Overlay(clips, transitions), PlanRecording());
    }

    // Its span is the one without an item.
    std::vector<AudioSpan> PlanRecording() const
    {
        if (!mTrack.RecordsIn(mContext)) return {};
        const TickTime start = mContext->GetRecordStart().AlignToFrame(mTrack.GetFrameRate());
        const TickTime end = mContext->GetRecordEnd().AlignToFrame(mTrack.GetFrameRate());
        if (start >= end) return {};
        return {{start, end, nullptr}};
    }

    ORX::Result CreateItem(const ITrackItemRef& inItem, AR::IAudioGeneratorRef& outGenerator)
    {
        if (const TransitionTrackItemRef transition{inItem}) return CreateTransition(*transition, outGenerator);
        if (inItem) return TakeClip(*AudioClipTrackItemRef(inItem), outGenerator);
        mTrack.mRecordGenerator->SetTrackIndex(mTrack.GetIndex());
        return mTrack.mRecordGenerator->CreateRenderer(mContext, outGenerator);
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
            const IAudioRenderableRef sound = inClip.NeedsTimeAlteration(mContext->IsRealtimeSpeed())
                                                  ? SourceAudioGenerator::Create(mTrack.FindOrCreatePreview(inClip))
                                                  : IAudioRenderableRef(&inClip);
            if (const ORX::Result result = sound->CreateRenderer(mContext, generator); !ResultSucceeded(result))
                return result;
            AR::IAudioTrackRenderableItemRef(generator)->Place(inClip.GetStart(), inClip.GetEnd(), inClip.GetStart(),
                                                               mTrack.GetFrameRate());
            if (const AR::IAudioItemOffsetRef file{generator})
                file->SetOffset(inClip.GetFileRange(mTrack.GetFrameRate()).offset);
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
    const StackAudioRenderContextDescender descender(inContext);
    std::vector<AR::IAudioTrackRenderableItemRef> items;
    Strip strip;
    ORX::Result result = Assembly(*this, inContext).CreateItems(items);
    if (ResultSucceeded(result)) result = CreateStrip(inContext, strip);
    if (!ResultSucceeded(result)) return result;
    if (IsMuted() && RecordsIn(inContext)) strip.mutedBySolo = std::make_shared<ORX::AtomicValue>(1);
    return AudioRendererFactory::CreateAudioClipTrackRenderer(inContext, GetFrameRate(), items, GetSelfReference(),
                                                              strip.mutedBySolo, strip.processors, strip.panner,
                                                              GetInputChannelType(), outGenerator);
}

} // namespace BE
