#pragma once
#include "BE/Component/IAudioProcessor.h"
#include "BE/Component/IAudioSendComponent.h"
#include "Component/AudioComponentImpl.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"

namespace BE {

// Its panner is its child, and is made anew when a layout changes. So a new send is told its rate first, then its own
// layout, then that of its target; a pair for which there is no panner throws.
class AudioSend final : public IAudioProcessor,
                        public IAudioSendComponent,
                        public Stored<AudioSend>,
                        public AudioComponentImpl {
    ORX_OBJECT(AudioSend, IAudioProcessor, IAudioSendComponent, StoredObject, AudioComponentImpl, AudioSend)
    ORX_INTERFACE_ID(AudioSend, "564c8b94-7f6c-4e17-bd47-4817584069ff")
public:
    static constexpr StoredClass kClass{kAudioSendClassID, "AudioSend", 5, 4};

    static ORX::InterfaceRef<AudioSend> Create(ORX::SInt32 inSendIndex, ORX::UInt32 inTargetID);
    AudioSend() : AudioComponentImpl(kAudioComponentType_Send) {} // without parameters, for a reader
    ~AudioSend() override;

    ORX::UInt32 GetTargetID() const override { return mTargetID; }
    ORX::SInt32 GetSendIndex() const override { return mSendIndex; }
    IAudioPanProcessorRef GetPanner() const override { return mPanner; }

    void SetChannelType(MF::AudioChannelType inType) override;
    void SetTargetChannelType(MF::AudioChannelType inType);

    // The delay of what stands before it in its chain, which keeps it up to date.
    ORX::UInt32 GetPreroll() const { return mPreroll; }
    void SetPreroll(ORX::UInt32 inFrames) { mPreroll = inFrames; }

    kelcore::UTF16String GetDisplayName() const override;
    std::size_t GetParamCount() const override;
    void GetParams(ParamList& outParams) const override;
    IComponentParamRef GetParam(std::size_t inIndex) const override;
    IComponentRef Clone() override;

    ORX::UInt32 GetDelay() override { return 0; }
    ORX::Result CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                               AR::IAudioProcessorRef& outProcessor) override;
    void AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce) override;

    void GetChildren(bool inOwnedOnly, NodeList& ioChildren) const override;
    void OnChildMessage(const ORX::Message& inMessage) override;
    void Serialize(Archive& ar) override;

private:
    void RemakePanner();
    void SetPanner(const IAudioPanProcessorRef& inPanner);

    ORX::SInt32 mSendIndex = -1;
    ORX::UInt32 mTargetID = 0;
    MF::AudioChannelType mTargetChannelType = MF::kAudioChannelType_Stereo;
    ORX::UInt32 mPreroll = 0;
    IAudioPanProcessorRef mPanner;
};
using AudioSendRef = ORX::InterfaceRef<AudioSend>;

} // namespace BE
