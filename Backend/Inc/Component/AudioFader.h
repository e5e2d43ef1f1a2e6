#pragma once
#include "BE/Component/IAudioProcessor.h"
#include "Component/AudioComponentImpl.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"

namespace BE {

// The volume and the mute switch of a track, which are its parameters in this order.
class AudioFader final : public IAudioProcessor, public Stored<AudioFader>, public AudioComponentImpl {
    ORX_OBJECT(AudioFader, IAudioProcessor, StoredObject, AudioComponentImpl)
public:
    static constexpr StoredClass kClass{kAudioFaderClassID, "AudioFader", 3};

    static ORX::InterfaceRef<AudioFader> Create(float inUpperBound); // of the gain
    AudioFader() : AudioComponentImpl(kAudioComponentType_Fader) {}  // without parameters, for a reader

    kelcore::UTF16String GetDisplayName() const override;
    IComponentRef Clone() override;

    ORX::UInt32 GetDelay() override { return 0; }
    ORX::Result CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                               AR::IAudioProcessorRef& outProcessor) override;
    void AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce) override;

    void Serialize(Archive& ar) override;
};

} // namespace BE
