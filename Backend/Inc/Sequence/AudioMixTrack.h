#pragma once
#include "Sequence/AudioTrackImpl.h"
#include "Sequence/AudioTrackInlet.h"

namespace BE {

class AudioMixTrack;
using AudioMixTrackRef = ORX::InterfaceRef<AudioMixTrack>;

// A submix or the master track. It holds no items; its sound is what its inlet gathers.
class AudioMixTrack final : public Track, public AudioTrackImpl, public Stored<AudioMixTrack> {
    ORX_OBJECT(AudioMixTrack, Track, AudioTrackImpl, StoredObject, AudioMixTrack)
    ORX_INTERFACE_ID(AudioMixTrack, "2f95d7e3-48ab-4d16-a0c9-63e1b8f4527a")
    static constexpr StoredClass kClass{kAudioMixTrackClassID, "AudioMixTrack", 3};
    using Track::GetChangeIndex, Track::GetID, Track::IsLocked, Track::SendMessage;

    static AudioMixTrackRef Create(AudioTrackType inSubType, MF::AudioChannelType inChannelType,
                                   const FrameRate& inFrameRate);
    AudioMixTrack();
    ITrackRef Clone() override; // without sources

    AudioTrackInlet& GetInlet() const { return *mInlet; }
    void AddSource(const ORX::ORXUnknownRef& inSource) { mInlet->AddSource(inSource); }
    void RemoveSource(const ORX::ORXUnknownRef& inSource) { mInlet->RemoveSource(inSource); }
    bool HasSources() const override { return mInlet && !mInlet->IsEmpty(); }
    void GetInletDependencies(std::vector<AR::DelayDependency>& ioTracks) const override;

    Time GetEnd() const override { return {}; }
    IActionRef CreateRazorAction(const Time&) override { return {}; }
    IActionRef CreateRippleAction(const Time&, const Time&, bool) override { return {}; }
    IActionRef CreateLiftAction(const Time&, const Time&) override { return {}; }

    // By itself it renders silence: the tracks that feed it play in a mix. Its hash is its own; its name, under which
    // a preview of all that is filed, takes in theirs.
    ORX::UInt32 GetDelay() const override { return mInlet->GetDelay() + GetTotalDelay(); }
    ORX::Result CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                               AR::IAudioGeneratorRef& outGenerator) override;
    void AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce) override;
    void AppendSoundToHash(AudioHashAccumulator& ioHash, bool inForce) const; // muted or not, as its group plays it

    void GetChildren(bool, NodeList& ioChildren) const override { GetAudioChildren(ioChildren); }
    void OnChildMessage(const ORX::Message& inMessage) override { HandleComponentMessage(inMessage); }
    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;
    void Serialize(Archive& ar) override;

private:
    void AppendToName(AudioHashAccumulator& ioHash, bool inForce) override;

    AudioTrackInletRef mInlet;
};

} // namespace BE
