/*
 * Makes and stores the pass-through panner, which Create gives the same layout on both sides. The
 * renderer type comes from the present output layout, not from the fixed type in the row of the
 * class.
 */
#include "Component/DefaultPanProcessor.h"

#include "Component/Audio/PannerKinds.h"

namespace BE {

IAudioPanProcessorRef DefaultPanProcessor::Create(MF::AudioChannelType inType)
{
    const auto panner = ORX::NewInstance<DefaultPanProcessor>(GetPassThroughKind());
    panner->SetChannelTypes(inType, inType);
    return panner;
}

AR::PanProcessorType DefaultPanProcessor::GetPanProcessorType() const
{
    return GetPassThroughType(GetOutputChannelType());
}

// One of the first version has no layouts until its track gives it some.
void DefaultPanProcessor::Serialize(Archive& ar)
{
    SerializePart(ar);
    if (ar.Version() < 2) return;
    MF::AudioChannelType input = ar.IsWriting() ? GetInputChannelType() : MF::kAudioChannelType_Mono;
    MF::AudioChannelType output = ar.IsWriting() ? GetOutputChannelType() : MF::kAudioChannelType_Mono;
    ar.Value("DefaultPannerInputChannelType", input);
    ar.Value("DefaultPannerOutputChannelType", output);
    // Both layouts are read before this, since they are set as a pair.
    if (ar.IsReading()) SetChannelTypes(input, output);
}

} // namespace BE
