#pragma once
#include "Audio/CachedDigest.h"
#include "Audio/StoredPreviews.h"
#include "BE/Audio/IAudioRenderable.h"
#include "BE/Host/AudioPreview.h"
#include "BE/Sequence/IAudioClipTrackItem.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "Sequence/ClipTrackItem.h"

namespace BE {

struct IAudioComponentChain;
class AudioClipTrackItem;
using AudioClipTrackItemRef = ORX::InterfaceRef<AudioClipTrackItem>;

// A clip on an audio track. As a renderable it is the clip through its effects, in the time since its start.
class AudioClipTrackItem final : public ClipTrackItem,
                                 public IAudioClipTrackItem,
                                 public IAudioRenderable,
                                 public Stored<AudioClipTrackItem> {
    ORX_OBJECT(AudioClipTrackItem, IAudioClipTrackItem, ClipTrackItem, IAudioRenderable, StoredObject,
               AudioClipTrackItem)
    ORX_INTERFACE_ID(AudioClipTrackItem, "4a8f1c6e-e093-4b57-8d21-95b7c2f6a0d3")
    using TickTime = kelmediatypes::TickTime;
    static constexpr StoredClass kClass{kAudioClipTrackItemClassID, "AudioClipTrackItem", 5, 3};

    static AudioClipTrackItemRef Create(const IChildClipRef& inChildClip, const TickTime& inStart,
                                        const TickTime& inEnd, ORX::UInt64 inTrackIndex,
                                        const Deprecated::ISourceFactoryRef& inSourceFactory,
                                        MF::AudioChannelType inChannelType);
    AudioClipTrackItem() { SetMediaType(MF::kMediaType_Audio); }

    ITrackItemRef Clone() override { return CreateCopy(false, nullptr); }
    ITrackItemRef CloneDetached() override { return CreateCopy(true, nullptr); }
    IClipTrackItemRef CloneDetachedWithNewChain() override;

    ORX::UInt32 GetAutomationMode() const override;
    void SetAutomationMode(ORX::UInt32 inMode) override;

    // All of it that is heard, with the parts of its transitions that lie outside it. The offset is from its start.
    struct Range {
        TickTime offset, duration;
    };
    Range GetHeardRange() const;

    // The same in whole frames, counted from where the whole clip would begin. So a cut does not move them.
    Range GetFileRange(const kelmediatypes::FrameRate& inRate) const;

    // Whether it is more than resampling can play: backwards, or at another speed with the pitch kept. A mere change of
    // speed counts unless that may be made while playing.
    bool NeedsTimeAlteration(bool inIsRealtimeSpeed) const;

    // Added ones, of its own or within the sequence that it plays. Any of them may remember what came before.
    bool HasEffects() const;

    // AudioItemRendering.cpp
    MF::AudioChannelType GetChannelType() const override;
    void GetFrameRate(kelmediatypes::FrameRate& outRate) const override;
    ORX::UInt32 GetDelay() const override;
    void GetName(kelcore::UTF16String& outName) override;
    void GatherSequenceReferences(NestedSequences& ioSequences) override;
    ORX::UInt32 CountPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                                     CountedSequences& ioCounted) override;
    void RenderPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                               const IRenderProgressRef& inProgress) override;
    ORX::UInt64 GetPreviewFilesSize(NestedSequences& ioSequences) override;
    ORX::Result CopyPreviewFiles(NestedSequences& ioSequences, const kelcore::UTF16String& inFolder) override;
    ORX::Result CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                               AR::IAudioGeneratorRef& outGenerator) override;
    void AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce) override;
    void InvalidateDigests();
    StoredPreviews& GetStoredPreviews() { return mStoredPreviews; }

    void SetChildClip(const IChildClipRef& inChildClip) override;
    void NotifyChanged(const ORX::ORXUnknownRef& inSender) override;
    void NotifyComponentsChanged(const ORX::ORXUnknownRef& inSender) override;

    ORX::ORXUnknownRef GetSelfReference() override { return IAudioClipTrackItemRef(this); }
    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;
    void Serialize(Archive& ar) override;

private:
    IComponentChainRef CreateChain() const override;
    AudioClipTrackItemRef CreateCopy(bool inDetach, const IComponentChainRef& inComponents) const;
    IAudioRenderableRef GetClipRenderable() const { return IAudioRenderableRef(GetClip()); }
    ORX::InterfaceRef<IAudioComponentChain> GetAudioChain() const;
    ORX::UInt8 GetRenderVersion() const;
    TickTime GetRunIn() const;
    AudioClipTrackItemRef FindFirstHalf() const;

    kelcore::utility::Guid mID = kelcore::utility::Guid::CreateUnique();
    Deprecated::ISourceFactoryRef mSourceFactory;
    CachedDigest mClipDigest, mChainDigest;
    std::atomic<bool> mForceRehash = false; // for the next name
    StoredPreviews mStoredPreviews;
};

} // namespace BE
