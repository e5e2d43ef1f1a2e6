#pragma once
#include "BE/Component/IAudioPanProcessor.h"
#include "Component/AudioComponentImpl.h"
#include "Core/Stored.h"

namespace BE {

struct PannerKind;

// The panner from one layout to another. There is none from 16 channels, or for a layout that is not known.
IAudioPanProcessorRef CreatePanProcessor(MF::AudioChannelType inInput, MF::AudioChannelType inOutput);

// The base of all panners. What tells one from another is a row of the table in PannerKinds.cpp.
class AudioPanProcessor : public IAudioPanProcessor, public StoredObject, public AudioComponentImpl {
    ORX_PART(AudioPanProcessor, IAudioPanProcessor, StoredObject, AudioComponentImpl)
public:
    MF::AudioChannelType GetInputChannelType() const override { return mInputChannelType; }
    MF::AudioChannelType GetOutputChannelType() const override { return mOutputChannelType; }
    void SetChannelTypes(MF::AudioChannelType inInput, MF::AudioChannelType inOutput) override;
    AR::PanProcessorType GetPanProcessorType() const override;

    ORX::Result CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                               AR::IAudioPanProcessorRef& outProcessor) override;
    void AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce) override;

    kelcore::UTF16String GetDisplayName() const override;
    IComponentRef Clone() override;
    void CreateParams(); // for one that is not read from a file

    const StoredClass& GetStoredClass() const final;
    void Serialize(Archive& ar) override { SerializePart(ar); }
    void SerializePart(Archive& outer) override;

protected:
    explicit AudioPanProcessor(const PannerKind& inKind);

private:
    const PannerKind& mKind;
    MF::AudioChannelType mInputChannelType, mOutputChannelType;
};

} // namespace BE
