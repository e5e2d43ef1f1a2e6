/*
 * An item for a transition on an audio track, which keeps a channel type and a frame rate beside
 * what its base class holds. Asked for a renderer it reports failure, but it does put its span and
 * its match name into the render hash. PostProcess and PostLoad first ask the context whether this
 * item still needs the work.
 */
#include "Sequence/AudioTransitionTrackItem.h"

#include "BE/Audio/AudioHashAccumulator.h"
#include "Core/PostProcessContext.h"

namespace BE {

ITrackItemRef AudioTransitionTrackItem::Clone()
{
    const AudioTransitionTrackItemRef copy = CreateAudioTransitionTrackItem();
    copy->CopyFrom(*this);
    copy->SetFormat(mChannelType, mFrameRate);
    return copy;
}

void AudioTransitionTrackItem::SetFormat(MF::AudioChannelType inChannelType,
                                         const kelmediatypes::FrameRate& inFrameRate)
{
    mChannelType = inChannelType;
    mFrameRate = inFrameRate;
}

ORX::Result AudioTransitionTrackItem::CreateRenderer(const AR::IAudioRenderContextRef&, AR::IAudioGeneratorRef&)
{
    return ORX::kResult_Failure;
}

void AudioTransitionTrackItem::AppendToRenderHash(AudioHashAccumulator& ioHash, bool)
{
    // Both ends and the match name count, so moving an end or changing the name alters the hash.
    ioHash.AddValue(GetStart());
    ioHash.AddValue(GetEnd());
    ioHash.AddRange(GetMatchName().View());
}

void AudioTransitionTrackItem::PostProcess(PostProcessContext& ioContext)
{
    // The base class does its work where MarkVisited answers false, so a repeated visit ends here.
    if (!ioContext.MarkVisited(GetSelfReference())) TransitionTrackItem::PostProcess(ioContext);
}

void AudioTransitionTrackItem::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    if (!ioContext.MarkVisitedAndStep(GetSelfReference())) TransitionTrackItem::PostLoad(inLoadSupport, ioContext);
}

void AudioTransitionTrackItem::Serialize(Archive& ar)
{
    ar.Value("ChannelType", mChannelType);
    ar.Value("FrameRate", mFrameRate);
    SerializePart(ar);
}

} // namespace BE
