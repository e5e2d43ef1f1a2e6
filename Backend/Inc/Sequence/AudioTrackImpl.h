#pragma once
#include "AR/AudioRendererFactory.h"
#include "Audio/SilentRenderable.h"
#include "BE/Component/IAudioComponentChain.h"
#include "BE/Component/IAudioPanProcessor.h"
#include "BE/Sequence/IAudioPan.h"
#include "BE/Sequence/IAudioTrack.h"
#include "Component/AudioSend.h"
#include "Component/ComponentOwner.h"
#include "Sequence/Track.h"

namespace BE {

class AudioTrackGroup;

// What clip tracks, submixes and the master track have beside their Track: layout and rate, a chain of effects with
// the fader in it, a panner, an output and the solo state. Chain and panner are child nodes of the track.
class AudioTrackImpl : public IAudioTrack, public SilentRenderable, public IAudioPan, public ComponentOwner {
    ORX_PART(AudioTrackImpl, IAudioTrack, SilentRenderable, IAudioPan, ComponentOwner, AudioTrackImpl)
    ORX_INTERFACE_ID(AudioTrackImpl, "0c9e47b1-6d35-4f8a-a2e0-b81d5c73f964")
    using FrameRate = kelmediatypes::FrameRate;

    Track& GetTrack() const { return mTrack; }
    AudioTrackGroup* GetGroup() const; // null while it is in none

    AudioTrackType GetSubType() const final { return mSubType; }
    MF::AudioChannelType GetChannelType() const final; // that behind the panner while a preview is made
    MF::AudioChannelType GetInputChannelType() const { return mChannelType; }
    FrameRate GetFrameRate() const final { return mFrameRate; }
    void GetFrameRate(FrameRate& outRate) const final { outRate = mFrameRate; }
    ORX::UInt32 GetMaxChannelCount() const final { return 6; }

    // The chain
    IAudioComponentChainRef GetAudioChain() const { return IAudioComponentChainRef(GetComponentChain()); }
    IComponentRef GetFader() const final;
    IAudioMeterRef GetMeter() const final;
    std::vector<AudioSendRef> GetSends() const;
    void SetFaderUpperBound(float inGain) final;
    IActionRef CreateSetIntrinsicFilterAction(ORX::SInt32 inSlot, const AR::IAudioFilterRef& inFilter,
                                              bool inPreFader) final;
    IActionRef CreateRemoveIntrinsicFilterAction(ORX::SInt32 inSlot) final;
    IActionRef CreatePlaceFilterAction(ORX::SInt32 inSlot, bool inPreFader) final;
    IActionRef CreatePlaceSendAction(ORX::UInt32 inSendIndex, bool inPreFader) final;

    ORX::UInt32 GetAutomationMode() const final { return mAutomationMode; }
    void SetAutomationMode(ORX::UInt32 inMode) final;
    IActionRef CreateSetAutomationModeAction(ORX::UInt32 inMode) final;

    // The output. The setters are halves of undo steps; they leave the inlets alone.
    IAudioComponentConfigRef GetPanner() const final { return IAudioComponentConfigRef(mPanner); }
    IAudioPanProcessorRef GetPanProcessor() const { return mPanner; }
    void SetPanner(const IAudioPanProcessorRef& inPanner); // which gets a new ID each time
    PanKind GetPanKind(ORX::UInt32& outDimensions) const final;
    ORX::UInt32 GetOutputAssignment() const final { return mOutputAssignment; }
    void SetOutputAssignment(ORX::UInt32 inTrackID);
    bool HasSources() const override { return false; }
    void GetInletDependencies(std::vector<AR::DelayDependency>&) const override {}

    // The group decides both. A running renderer follows the second.
    bool IsSolo() const final { return mSolo != 0; }
    void SetSolo(bool inIsSolo, bool inNotify);
    bool IsMutedBySolo() const { return *mMutedBySolo != 0; }
    void SetMutedBySolo(bool inIsMuted, bool inNotify);

    // The answers of a track that holds no clips.
    bool CanRecord() const override { return false; }
    void SetRecordEnabled(bool) override {}
    bool IsRecordEnabled() const override { return false; }
    void SetRecordChannel(ORX::UInt32) override {}
    IActionRef CreateSetRecordChannelIndexAction(ORX::UInt32) override { return {}; }
    ORX::UInt32 GetRecordChannel() const override { return 0; }
    bool IsPreviewPending(const ITrackItemRef&) override { return false; }

    // Rendering
    bool PlaysFromPreview() const final { return mPlaysFromPreview; }
    void SetPlaysFromPreview(bool inPlays) { mPlaysFromPreview = inPlays; }
    void SetPreviewInProgress(bool inIsInProgress) { mIsPreviewInProgress = inIsInProgress; }
    ORX::UInt32 GetTotalDelay() const { return GetAudioChain()->GetTotalDelay(); }     // of the chain alone
    ORX::UInt32 GetDelayDependencies(std::vector<AR::DelayDependency>& ioPaths) const; // the sends, then the output
    void GetName(kelcore::UTF16String& outName) final;
    void ForceRehash() { mForceRehash = true; } // the next name is made without any cache

    // Those of the Track.
    ORX::UInt32 GetID() const override { return mTrack.GetID(); }
    bool IsLocked() const override { return mTrack.IsLocked(); }
    void SendMessage(const ORX::Message& inMessage) override { mTrack.SendMessage(inMessage); }
    ORX::UInt32 GetChangeIndex() override { return mTrack.GetChangeIndex(); }
    void NotifyChanged() final;

protected:
    explicit AudioTrackImpl(Track& ioTrack) : mTrack(ioTrack) {}
    ~AudioTrackImpl() override;

    void Initialize(AudioTrackType inSubType, MF::AudioChannelType inChannelType, const FrameRate& inFrameRate);
    void CopyFrom(const AudioTrackImpl& inSource); // without output, solo and automation mode
    void GetAudioChildren(NodeList& ioChildren) const;
    bool HandleComponentMessage(const ORX::Message& inMessage); // false for any other message
    virtual void OnComponentsChanged() {}

    void ReadOldPanner(Archive& ar); // of the time when it stood among the keys of the class
    void SerializeAudioPart(Archive& outer);
    void PostLoadAudioPart(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext);

    virtual void AppendToName(AudioHashAccumulator& ioHash, bool inForce) { AppendToRenderHash(ioHash, inForce); }
    void AppendOutputToHash(AudioHashAccumulator& ioHash) const;
    void AppendSilenceToHash(AudioHashAccumulator& ioHash) const; // nothing, unless its solo silences others
    void AppendComponentsToHash(AudioHashAccumulator& ioHash, bool inForce) const;

    // What every track's renderer has behind its clips or its inlet.
    struct Strip {
        AR::AudioProcessors processors;
        AR::IAudioPanProcessorRef panner;
        AR::SharedValue mutedBySolo;
    };
    ORX::Result CreateStrip(const AR::IAudioRenderContextRef& inContext, Strip& outStrip) const;

private:
    void HandOnAutomationMode();
    void CompletePanner(bool inGiveID);
    void CompleteChain();
    void ReplaceLostPanner();
    void AdoptReadPanner();
    void NoteSoundChanged() const;

    Track& mTrack;
    AudioTrackType mSubType = kAudioTrackType_None;
    MF::AudioChannelType mChannelType = MF::kAudioChannelType_Stereo;
    FrameRate mFrameRate = kelmediatypes::kFrameRate_Audio48000;
    ORX::UInt32 mAutomationMode = kAutomationMode_Read;
    ORX::UInt32 mOutputAssignment = kAudioTrackID_None;
    IAudioPanProcessorRef mPanner;
    ORX::UInt32 mNextPannerID = 0xFFFFFFF0; // counts down, away from the IDs of the chain
    kelcore::utility::Guid mGuid = kelcore::utility::Guid::CreateUnique();
    ORX::AtomicValue mSolo = 0;
    const AR::SharedValue mMutedBySolo = std::make_shared<ORX::AtomicValue>(0);
    std::atomic<bool> mPlaysFromPreview = false, mIsPreviewInProgress = false, mForceRehash = false;
};
using AudioTrackImplRef = ORX::InterfaceRef<AudioTrackImpl>;

} // namespace BE
