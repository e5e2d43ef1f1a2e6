/*
 * Implements a panner whose parameters, processor type and stored class come from the PannerKind
 * given at construction. The channel types start as those of the kind and can be changed with
 * SetChannelTypes; CreateRenderer needs both to be other than None. The constructor adds no
 * parameters, which is left to CreateParams.
 */
#include "Component/AudioPanProcessor.h"

#include "AR/AudioRendererFactory.h"
#include "BE/Audio/AudioHashAccumulator.h"
#include "BE/Sequence/IAudioTrack.h"
#include "Component/Audio/PannerKinds.h"

namespace BE {

AudioPanProcessor::AudioPanProcessor(const PannerKind& inKind)
    : mKind(inKind), mInputChannelType(inKind.in), mOutputChannelType(inKind.out)
{}

void AudioPanProcessor::CreateParams() { AddParams(mKind.params); }

void AudioPanProcessor::SetChannelTypes(MF::AudioChannelType inInput, MF::AudioChannelType inOutput)
{
    // Parents that are not audio tracks are passed over. An input of None fits any track,
    // otherwise it must equal the track's channel type. The members change only after these
    // checks.
    for (Node* const parent : GetParents())
        if (const IAudioTrackRef track{INodeRef(parent)})
            KEL_REQUIRE(inInput == MF::kAudioChannelType_None || inInput == track->GetChannelType());
    mInputChannelType = inInput;
    mOutputChannelType = inOutput;
}

AR::PanProcessorType AudioPanProcessor::GetPanProcessorType() const { return mKind.type; }

ORX::Result AudioPanProcessor::CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                                              AR::IAudioPanProcessorRef& outProcessor)
{
    KEL_REQUIRE(mInputChannelType != MF::kAudioChannelType_None && mOutputChannelType != MF::kAudioChannelType_None);
    return AR::AudioRendererFactory::CreateAudioPanProcessorRenderer(inContext, GetFrameRate(), GetPanProcessorType(),
                                                                     GetRenderParams(), outProcessor);
}

void AudioPanProcessor::AppendToRenderHash(AudioHashAccumulator& ioHash, bool /*inForce*/)
{
    AudioHashAccumulator own;
    AppendParamsToRenderHash(own);
    ioHash.AddDigestOf(own);
}

kelcore::UTF16String AudioPanProcessor::GetDisplayName() const
{
    return Localize("$$$/Velmora/Backend/AudioPanProcessor/Panner=Panner");
}

IComponentRef AudioPanProcessor::Clone()
{
    // The kind is fixed at construction, so the copy is made with it. The channel types may differ
    // from the kind's by now and are carried over separately.
    const auto copy = CreateBarePanner(mKind);
    copy->CopyFrom(*this);
    copy->SetChannelTypes(mInputChannelType, mOutputChannelType);
    return copy;
}

const StoredClass& AudioPanProcessor::GetStoredClass() const { return mKind.stored; }

void AudioPanProcessor::SerializePart(Archive& outer)
{
    // The base class's part goes into this nested part and not directly into outer.
    Archive ar = OpenPart(outer, "PanProcessor", 2, "AudioPanProcessor");
    AudioComponentImpl::SerializePart(ar);
    ar.AfterRead([this] { RestoreTexts(mKind.params); });
}

} // namespace BE
