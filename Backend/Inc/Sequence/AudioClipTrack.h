#pragma once
#include "Audio/CachedDigest.h"
#include "Audio/InputAudioGenerator.h"
#include "FileCache/AudioSourceItem.h"
#include "Sequence/AudioClipTrackItem.h"
#include "Sequence/AudioTrackImpl.h"
#include "Sequence/ClipTrack.h"

namespace BE {

struct AudioPreview;
class AudioClipTrack;
using AudioClipTrackRef = ORX::InterfaceRef<AudioClipTrack>;

// A track with clips of sound.
class AudioClipTrack final : public ClipTrack,
                             public AudioTrackImpl,
                             public ORX::Listener,
                             public Stored<AudioClipTrack> {
    ORX_BROKERED_OBJECT(AudioClipTrack, ClipTrack, AudioTrackImpl, StoredObject, AudioClipTrack)
    ORX_INTERFACE_ID(AudioClipTrack, "b6d2f358-1a74-4c09-9e8b-47c0a3e5d1f2")
    static constexpr StoredClass kClass{kAudioClipTrackClassID, "AudioClipTrack", 5, 2, true};
    using ClipTrack::GetChangeIndex, ClipTrack::GetID, ClipTrack::IsLocked, ClipTrack::SendMessage;

    // It has no panner until it is given an output.
    static AudioClipTrackRef Create(MF::AudioChannelType inChannelType, const FrameRate& inFrameRate,
                                    const Deprecated::ISourceFactoryRef& inSourceFactory);
    AudioClipTrack();
    ~AudioClipTrack() override { DisarmRecording(); }
    ITrackRef Clone() override;

    void AddItem(const ITrackItemRef& inItem) override;
    void NotifyItemChanged(const ITrackItemRef& inItem) override;

    // AudioTrackRecording.cpp
    bool CanRecord() const override;
    void SetRecordEnabled(bool inIsEnabled) override;
    bool IsRecordEnabled() const override { return bool(mRecordGenerator); }
    bool RecordsIn(const AR::IAudioRenderContextRef& inContext) const;
    void SetRecordChannel(ORX::UInt32 inChannel) override;
    IActionRef CreateSetRecordChannelIndexAction(ORX::UInt32 inChannel) override;
    ORX::UInt32 GetRecordChannel() const override { return mRecordChannel; }

    // AudioTrackPreviews.cpp
    bool IsPreviewPending(const ITrackItemRef& inItem) override;
    void GatherSequenceReferences(NestedSequences& ioSequences) override;
    ORX::UInt32 CountPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                                     CountedSequences& ioCounted) override;
    void RenderPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                               const IRenderProgressRef& inProgress) override;
    ORX::UInt64 GetPreviewFilesSize(NestedSequences& ioSequences) override;
    ORX::Result CopyPreviewFiles(NestedSequences& ioSequences, const kelcore::UTF16String& inFolder) override;
    void PreProcess(PreProcessContext& ioContext) override;
    void OnMessage(const ORX::Message& inMessage) override;
    static ORX::ImmutableString GetSharedStationName(); // where a track without a message pipe tells of its previews

    // AudioTrackRendering.cpp
    ORX::Result CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                               AR::IAudioGeneratorRef& outGenerator) override;
    bool CanSound() const { return !IsMuted() && GetItemCount(kTrackItemType_Clip) > 0; }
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

    void AppendToName(AudioHashAccumulator& ioHash, bool inForce) override;
    void AppendItemsToHash(AudioHashAccumulator& ioHash, bool inForce) const;
    void MakeMonoClipsStereo();

    void ArmRecording();
    void DisarmRecording();

    void ListenToPreviews();
    std::vector<AudioClipTrackItemRef> CopyClips() const;
    AudioPreview GetPreview(AudioClipTrackItem& inClip);
    IAudioPreviewSourceRef FindOrCreatePreview(AudioClipTrackItem& inClip); // empty without a factory
    std::vector<AudioSourceItemRef> CollectPreviewItems();
    void RegisterPreviews(bool inKeepsItems);

    Deprecated::ISourceFactoryRef mSourceFactory;
    std::vector<AudioSourceItemRef> mPreviewItems; // from a file; kept only while its previews are collected
    CachedDigest mItemsDigest, mChainDigest;
    ORX::UInt32 mRecordChannel = 0;
    InputAudioGeneratorRef mRecordGenerator; // while it is armed
};

} // namespace BE
