#pragma once
#include "Audio/CachedDigest.h"
#include "FileCache/AudioSourceItem.h"
#include "Sequence/AudioClipTrackItem.h"
#include "Sequence/AudioTrackImpl.h"
#include "Sequence/ClipTrack.h"

namespace BE {

class AudioClipTrack;
using AudioClipTrackRef = ORX::InterfaceRef<AudioClipTrack>;

// A track with clips of sound.
class AudioClipTrack final : public ClipTrack, public AudioTrackImpl, public Stored<AudioClipTrack> {
    ORX_OBJECT(AudioClipTrack, ClipTrack, AudioTrackImpl, StoredObject, AudioClipTrack)
    ORX_INTERFACE_ID(AudioClipTrack, "b6d2f358-1a74-4c09-9e8b-47c0a3e5d1f2")
    static constexpr StoredClass kClass{kAudioClipTrackClassID, "AudioClipTrack", 5, 2};
    using ClipTrack::GetChangeIndex, ClipTrack::GetID, ClipTrack::IsLocked, ClipTrack::SendMessage;

    // It has no panner until it is given an output.
    static AudioClipTrackRef Create(MF::AudioChannelType inChannelType, const FrameRate& inFrameRate,
                                    const Deprecated::ISourceFactoryRef& inSourceFactory);
    AudioClipTrack();
    ITrackRef Clone() override;

    void AddItem(const ITrackItemRef& inItem) override;
    void NotifyItemChanged(const ITrackItemRef& inItem) override;

    // AudioTrackRecording.cpp
    bool CanRecord() const override;
    void SetRecordEnabled(bool inIsEnabled) override;
    bool IsRecordEnabled() const override { return mIsRecordEnabled; }
    void SetRecordChannel(ORX::UInt32 inChannel) override;
    IActionRef CreateSetRecordChannelIndexAction(ORX::UInt32 inChannel) override;
    ORX::UInt32 GetRecordChannel() const override { return mRecordChannel; }

    // AudioTrackRendering.cpp
    ORX::Result CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                               AR::IAudioGeneratorRef& outGenerator) override;
    bool IsRenderSilenced() const { return mIsRenderSilenced; } // while another track is heard alone
    void SetRenderSilenced(bool inIsSilenced) { mIsRenderSilenced = inIsSilenced; }

    ORX::UInt32 GetDelay() const override { return PlaysFromPreview() ? 0 : GetTotalDelay(); }
    void AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce) override;
    void InvalidateDigests();

    ORX::ConstString GetRootString() override;
    ORX::ORXUnknownRef GetSelfReference() override { return IAudioTrackRef(this); }
    void GetChildren(bool inOwnedOnly, NodeList& ioChildren) const override;
    void OnChildMessage(const ORX::Message& inMessage) override;
    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;
    void Serialize(Archive& ar) override;

private:
    class Assembly;

    void OnItemsChanged() override { mItemsDigest.Invalidate(); }
    void OnItemsShifted(Items, Items) override { mItemsDigest.Invalidate(); }
    void OnComponentsChanged() override { mChainDigest.Invalidate(); }

    void AppendItemsToHash(AudioHashAccumulator& ioHash, bool inForce) const;
    void MakeMonoClipsStereo();

    Deprecated::ISourceFactoryRef mSourceFactory;
    std::vector<AudioSourceItemRef> mPreviewItems; // as a file gave them
    CachedDigest mItemsDigest, mChainDigest;
    ORX::UInt32 mRecordChannel = 0;
    bool mIsRecordEnabled = false;
    std::atomic<bool> mIsRenderSilenced = false;
};

} // namespace BE
