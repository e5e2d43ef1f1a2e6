#pragma once
#include "BE/Component/IAudioComponentChain.h"
#include "Component/ComponentChain.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"

namespace BE {

// Nearly every audio clip begins with a volume that changes nothing, so files leave it out while it is as the host
// makes it, and the host makes it again.
class AudioComponentChain final : public IAudioComponentChain,
                                  public Stored<AudioComponentChain>,
                                  public ComponentChain {
    ORX_OBJECT(AudioComponentChain, IAudioComponentChain, StoredObject, ComponentChain, AudioComponentChain)
    ORX_INTERFACE_ID(AudioComponentChain, "f383f882-11b3-41fc-98db-dc297b923d5c")
public:
    static constexpr StoredClass kClass{kAudioComponentChainClassID, "AudioComponentChain", 2, 1};

    static ORX::InterfaceRef<AudioComponentChain> Create(MF::AudioChannelType inChannelType,
                                                         const kelmediatypes::FrameRate& inFrameRate);

    MF::AudioChannelType GetChannelType() const { return mChannelType; }
    kelmediatypes::FrameRate GetFrameRate() const { return mFrameRate; }
    ORX::UInt32 GetAutomationMode() const override { return mAutomationMode; }
    void SetAutomationMode(ORX::UInt32 inMode) override;

    void GetAudioProcessors(std::vector<IAudioProcessorRef>& ioProcessors) const override;
    ORX::UInt32 GetTotalDelay() const override;
    void GetSendDelays(std::vector<AR::DelayDependency>& ioDelays) const override;
    void GetFader(IComponentRef& outFader) const override;
    void GetMeter(IAudioMeterRef& outMeter) const override;

    void CreateSetIntrinsicFilterAction(IActionRef& outAction, ORX::SInt32 inIndex, const AR::IAudioFilterRef& inFilter,
                                        bool inIsPreFader) override;
    void CreateRemoveIntrinsicFilterAction(IActionRef& outAction, ORX::SInt32 inIndex) override;

    // A component that is no audio processor is refused before anything changes.
    void AppendComponentPrimitive(const IComponentRef& inComponent, bool inNotify) override;
    void InsertComponentPrimitive(const IComponentRef& inComponent, std::size_t inIndex, bool inNotify) override;
    void RemoveComponentPrimitive(std::size_t inIndex, bool inNotify) override;

    IComponentChainRef Clone() override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;
    void Serialize(Archive& ar) override;

private:
    bool Accepts(const IComponentRef& inComponent) const override;
    void Prepare(const IComponentRef& inComponent) const;
    void FinishChange(bool inNotify);
    void UpdatePrerolls();
    void AgreeOnFrameRate();
    void RestoreDefaultVolume();

    MF::AudioChannelType mChannelType = MF::kAudioChannelType_None;
    kelmediatypes::FrameRate mFrameRate;
    ORX::UInt32 mAutomationMode = kAutomationMode_Read;
    bool mIsVolumeLeftOut = false; // of the file; later, whether the host has failed to make it
};
using AudioComponentChainRef = ORX::InterfaceRef<AudioComponentChain>;

} // namespace BE
