/*
 * Keeps a list that names an output channel for each input channel, and hands it on to the
 * renderer, the render hash, clones and archives. New layouts reset the list to the identity. An
 * edit travels as an action that ends in SetChannelAssignment, which checks the list against the
 * present layouts before it stores it and tells the listeners. Reading fills the list first and
 * checks it afterwards.
 */
#include "Component/Audio/DirectAudioPanProcessor.h"

#include <numeric>

#include "AR/AudioRendererFactory.h"
#include "Audio/AudioChannelType.h"
#include "BE/Audio/AudioHashAccumulator.h"

namespace BE {

namespace {

using DirectAudioPanProcessorSetChannelAssignAction =
    SetAction<&DirectAudioPanProcessor::GetChannelAssignment, &DirectAudioPanProcessor::SetChannelAssignment>;

[[noreturn]] void ThrowInvalidAssignment()
{
    throw exIllegalData(u"DirectAudioPanProcessor - invalid channel assignment");
}

} // namespace

DirectAudioPanProcessor::DirectAudioPanProcessor(const PannerKind& inKind) : AudioPanProcessor(inKind)
{
    // While the base is constructed, a virtual call cannot reach the override below, so the list
    // gets its size here.
    SetChannelTypes(GetInputChannelType(), GetOutputChannelType());
}

void DirectAudioPanProcessor::SetChannelTypes(MF::AudioChannelType inInput, MF::AudioChannelType inOutput)
{
    const ORX::UInt32 numInputChannels = AudioChannelTypeToChannelCount(inInput);
    const ORX::UInt32 numOutputChannels = AudioChannelTypeToChannelCount(inOutput);
    // The identity needs an output for each input: mono to stereo gives {0}, while stereo to mono
    // would name an output that is not there.
    KEL_REQUIRE(numInputChannels <= numOutputChannels);
    mAssignment.resize(numInputChannels);
    std::iota(mAssignment.begin(), mAssignment.end(), 0u);
    AudioPanProcessor::SetChannelTypes(inInput, inOutput);
}

bool DirectAudioPanProcessor::IsValidMapping(const Assignment& inAssignment) const
{
    // An empty list is refused even where the input layout has no channels.
    if (inAssignment.empty() || inAssignment.size() != AudioChannelTypeToChannelCount(GetInputChannelType()))
        return false;
    const ORX::UInt32 outputCount = AudioChannelTypeToChannelCount(GetOutputChannelType());
    return std::all_of(inAssignment.begin(), inAssignment.end(), [&](ORX::UInt32 inChannel) {
        // Numbers at or past the output count may repeat, those below it may not. For a stereo
        // input and 16 outputs, {3, 3} fails and {16, 16} passes.
        return inChannel >= outputCount || std::count(inAssignment.begin(), inAssignment.end(), inChannel) == 1;
    });
}

void DirectAudioPanProcessor::SetChannelAssignment(const Assignment& inAssignment)
{
    KEL_ENSURE_AS(IsValidMapping(inAssignment), "IsValidMapping()");
    mAssignment = inAssignment;
    SendMessage(ComponentChangedMessage(this));
}

IActionRef DirectAudioPanProcessor::CreateSetChannelAssignAction(const Assignment& inAssignment)
{
    return CreateAction(DirectAudioPanProcessorSetChannelAssignAction{this, inAssignment});
}

ORX::Result DirectAudioPanProcessor::CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                                                    AR::IAudioPanProcessorRef& outProcessor)
{
    KEL_REQUIRE(GetInputChannelType() != MF::kAudioChannelType_None &&
                GetOutputChannelType() != MF::kAudioChannelType_None);
    return AR::AudioRendererFactory::CreateDirectAudioPanProcessorRenderer(
        inContext, GetFrameRate(), GetPanProcessorType(), mAssignment, outProcessor);
}

void DirectAudioPanProcessor::AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce)
{
    AudioPanProcessor::AppendToRenderHash(ioHash, inForce);
    AudioHashAccumulator own;
    own.AddRange(mAssignment);
    ioHash.AddDigestOf(own);
}

IComponentRef DirectAudioPanProcessor::Clone()
{
    const IComponentRef copy = AudioPanProcessor::Clone();
    // The cast relies on the base returning an object of this same class.
    static_cast<DirectAudioPanProcessor&>(*copy).mAssignment = mAssignment;
    return copy;
}

void DirectAudioPanProcessor::SerializePart(Archive& outer)
{
    constexpr Key kKey = "DirectPanProcessor";
    // An element without this child leaves the object as it is, base part included.
    if (outer.Element() && !outer.Element()->GetChild(kKey)) return;
    Archive ar = OpenPart(outer, kKey, 1, "DirectAudioPanProcessor");
    AudioPanProcessor::SerializePart(ar);
    SerializeAssignment(ar);
    ar.AfterRead([this] {
        if (!IsValidMapping(mAssignment)) ThrowInvalidAssignment();
    });
}

void DirectAudioPanProcessor::SerializeAssignment(Archive& ar)
{
    auto count = ar.IsWriting() ? ORX::UInt32(mAssignment.size()) : 0;
    ar.Value("NumInputChannels", count);
    // Checked before the loop, so that a damaged count cannot drive it.
    if (count > AudioChannelTypeToChannelCount(MF::kAudioChannelType_16)) ThrowInvalidAssignment();
    if (ar.IsReading()) mAssignment.clear();
    for (ORX::UInt32 i = 0; i < count; ++i) {
        ORX::UInt32 channel = ar.IsWriting() ? mAssignment[i] : 0;
        const bool isThere = ar.Value(CreateKeyWithIndex(Key("AssignedChannel"), i), channel);
        // A missing entry makes the list shorter than its count. A stereo input with one entry of
        // two then fails the size check in IsValidMapping.
        if (ar.IsReading() && isThere) mAssignment.push_back(channel);
    }
}

} // namespace BE
