#pragma once
#include <unordered_set>

#include "AR/Types.h"
#include "Audio/SilentRenderable.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"

namespace BE {

// What feeds a mix track: the tracks that are assigned to it, and the sends that have it as their target.
class AudioTrackInlet final : public SilentRenderable, public Stored<AudioTrackInlet> {
    ORX_OBJECT(AudioTrackInlet, SilentRenderable, StoredObject, AudioTrackInlet)
    ORX_INTERFACE_ID(AudioTrackInlet, "71e4c0a8-b5d9-4362-9f17-c8a2d6e03b54")
    static constexpr StoredClass kClass{kAudioTrackInletClassID, "AudioTrackInlet", 2, 1};
    using Sources = std::vector<ORX::ORXUnknownRef>;

    AudioTrackInlet() = default;
    AudioTrackInlet(MF::AudioChannelType inChannelType, const kelmediatypes::FrameRate& inFrameRate)
        : mChannelType(inChannelType), mFrameRate(inFrameRate)
    {}

    const Sources& GetSources() const { return mSources; }
    bool IsEmpty() const { return mSources.empty(); }
    void AddSource(const ORX::ORXUnknownRef& inSource) { mSources.push_back(inSource); }
    void InsertSource(const ORX::ORXUnknownRef& inSource, std::ptrdiff_t inPlace)
    {
        mSources.insert(mSources.begin() + inPlace, inSource);
    }
    void RemoveSource(const ORX::ORXUnknownRef& inSource); // once, if it is there
    void RemoveAllSources() { mSources.clear(); }
    void SetSources(Sources inSources); // in the order that they have so far, new ones last
    void GetInletDependencies(std::vector<AR::DelayDependency>& ioTracks) const;

    MF::AudioChannelType GetChannelType() const override { return mChannelType; }
    void GetFrameRate(kelmediatypes::FrameRate& outRate) const override { outRate = mFrameRate; }
    ORX::UInt32 GetDelay() const override; // that of the slowest source
    ORX::Result CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                               AR::IAudioGeneratorRef& outGenerator) override;

    void Serialize(Archive& ar) override;

private:
    ORX::UInt32 FindDelay(std::unordered_set<const AudioTrackInlet*>& ioSeen) const;

    Sources mSources;
    MF::AudioChannelType mChannelType = MF::kAudioChannelType_Stereo;
    kelmediatypes::FrameRate mFrameRate = kelmediatypes::kFrameRate_Audio44100;
};
using AudioTrackInletRef = ORX::InterfaceRef<AudioTrackInlet>;

} // namespace BE
