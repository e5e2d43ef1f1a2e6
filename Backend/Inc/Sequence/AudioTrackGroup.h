#pragma once
#include "Audio/IPreviewedMix.h"
#include "BE/Sequence/IAudioTrackGroup.h"
#include "Sequence/AudioClipTrack.h"
#include "Sequence/AudioMixTrack.h"
#include "Sequence/TrackGroup.h"

namespace BE {

class AudioTrackGroup;
using AudioTrackGroupRef = ORX::InterfaceRef<AudioTrackGroup>;
using AudioTracks = std::vector<AudioTrackImplRef>;

// The clip tracks, submixes and master track of a sequence, all of them child nodes. Sound is routed by track ID, and
// the inlet of each mix track holds exactly the tracks and sends that name it.
class AudioTrackGroup final : public IAudioTrackGroup,
                              public IPreviewedMix,
                              public SilentRenderable,
                              public TrackGroup,
                              public Stored<AudioTrackGroup> {
    ORX_OBJECT(AudioTrackGroup, IAudioTrackGroup, IPreviewedMix, SilentRenderable, TrackGroup, StoredObject,
               AudioTrackGroup)
    ORX_INTERFACE_ID(AudioTrackGroup, "e5c17a42-9b60-4f3d-8a75-d204f9b6c81e")
    static constexpr StoredClass kClass{kAudioTrackGroupClassID, "AudioTrackGroup", 5, 2, true};
    using WaveformGeneratorRef = ORX::InterfaceRef<AR::IAudioWaveformGenerator>;
    static constexpr ORX::SInt64 kWholeMix = -1; // in place of the index of a clip track

    static AudioTrackGroupRef Create(const kelmediatypes::FrameRate& inFrameRate, MF::AudioChannelType inChannelType,
                                     const SourceFactoryRef& inSourceFactory);
    ~AudioTrackGroup() override;
    ITrackGroupRef Clone() override;

    kelcore::utility::Guid GetMediaType() const override { return MF::kMediaType_Audio; }
    MF::AudioChannelType GetChannelType() const override { return mMasterTrack->GetChannelType(); }
    using TrackGroup::GetFrameRate;
    void GetFrameRate(kelmediatypes::FrameRate& outRate) const override { outRate = GetFrameRate(); }

    AudioTrackType GetMasterSubType() const override { return kAudioTrackType_Master; }
    IAudioTrackRef GetMasterTrack() const override { return mMasterTrack; }
    ORX::UInt64 GetNumSubMixTracks() const override { return mSubMixTracks.size(); }
    IAudioTrackRef GetSubMixTrack(ORX::UInt64 inIndex) const override;
    const std::vector<IAudioTrackRef>& GetSubMixTracks() const override { return mSubMixTracks; }
    std::vector<IAudioTrackRef> CopySubMixTracks() const override { return mSubMixTracks; }
    AudioMixTrackRef FindMixTrackByID(ORX::UInt32 inID) const; // or an empty reference
    ORX::UInt32 GetDefaultOutputAssignment(const IAudioTrackRef& inTrack) const override;

    // The clip tracks, the submixes and the master track; or of the mix tracks only those up to one.
    AudioTracks GetAllTracks() const { return GetTracksUpTo(mMasterTrack); }
    AudioTracks GetTracksUpTo(const IAudioTrackRef& inMixTrack) const;

    // The halves of undo steps. They leave outputs and inlets alone.
    void InsertClipTrack(const IClipTrackRef& inTrack, ORX::UInt64 inIndex) override;
    void RemoveClipTrack(ORX::UInt64 inIndex) override;
    void AppendSubMixTrack(const IAudioTrackRef& inSubMixTrack)
    {
        InsertSubMixTrack(inSubMixTrack, mSubMixTracks.size());
    }
    void InsertSubMixTrack(const IAudioTrackRef& inSubMixTrack, ORX::UInt64 inIndex);
    void RemoveLastSubMixTrack();
    void RemoveSubMixTrack(ORX::UInt64 inIndex);

    void SetTrackSolo(const IAudioTrackRef& inTrack, bool inIsSolo) override;
    void SetAutomationSafeFlags(ORX::UInt32 inFlags) override;
    ORX::UInt32 GetAutomationSafeFlags() const override { return mAutomationSafeFlags; }

    // What draws the mix or one clip track is held weakly. An index without a track is ignored.
    void SetWaveformSource(const ORX::ORXUnknownRef& inSource, ORX::SInt64 inIndex);
    WaveformGeneratorRef GetMixWaveformSource() const override;
    WaveformGeneratorRef GetClipTrackWaveformSource(ORX::UInt64 inIndex) const override;

    // AudioTrackGroupEdits.cpp
    IActionRef CreateAppendClipTrackAction(const IClipTrackRef& inClipTrack) override;
    IActionRef CreateInsertClipTrackAction(const IClipTrackRef& inClipTrack, ORX::UInt64 inIndex) override;
    IActionRef CreateRemoveClipTrackAction(ORX::UInt64 inIndex) override;
    IActionRef CreateAutoAddTracksAction(const ITrackItemSelectionRef& inSelection) override;
    IActionRef CreateAppendSubMixTrackAction(const IAudioTrackRef& inMixTrack) override;
    IActionRef CreateInsertSubMixTrackAction(const IAudioTrackRef& inMixTrack, ORX::UInt64 inIndex) override;
    IActionRef CreateRemoveSubMixTrackAction(ORX::UInt64 inIndex) override;
    IActionRef CreateAssignAudioTrackAction(const IAudioTrackRef& inTrack, ORX::UInt32 inOutputID) override;
    IActionRef CreateAssignSendAction(const IAudioTrackRef& inTrack, ORX::UInt32 inSendIndex, ORX::UInt32 inTargetID,
                                      bool inPreFader) override;

    // AudioTrackMapping.cpp
    void MapSelectionTracks(const ITrackItemSelectionRef& inSelection, const ORX::ORXUnknownRef& inLinks,
                            ORX::SInt64 inTrackOffset, TrackIndexMap& outIndexMap) override;

    // AudioMixRendering.cpp
    ORX::UInt32 GetDelay() const override { return mMasterTrack->GetDelay(); }
    ORX::Result CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                               AR::IAudioGeneratorRef& outGenerator) override;
    ORX::Result CreateMulticamRenderer(const AR::IAudioRenderContextRef& inContext, ORX::UInt64 inClipTrackIndex,
                                       AR::IAudioGeneratorRef& outGenerator) override;
    void AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce) override;
    void GetName(kelcore::UTF16String& outName) override;
    ORX::SInt32 GetRenderWeight() const override;
    bool HasEffects(); // added ones, on its tracks, its clips, or within
    void InvalidateDigest();

    // AudioGroupPreviews.cpp. A locked track plays from its preview when all that is assigned to it does.
    AudioTracks UpdatePreviewUse();                           // marks the tracks that may, and answers them
    IAudioRenderableRef FindStandIn(AudioTrackImpl& inTrack); // of a marked track; else empty, and the mark goes
    void GatherSequenceReferences(NestedSequences& ioSequences) override;
    ORX::UInt32 CountPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                                     CountedSequences& ioCounted) override;
    void RenderPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                               const IRenderProgressRef& inProgress) override;
    ORX::UInt64 GetPreviewFilesSize(NestedSequences& ioSequences) override;
    ORX::Result CopyPreviewFiles(NestedSequences& ioSequences, const kelcore::UTF16String& inFolder) override;
    void PreProcess(PreProcessContext& ioContext) override;
    bool HasAnyPreview() const override;
    std::vector<ORX::UInt64> GetCameraOrder() const;
    ORX::UInt64 GetCameraNumber(ORX::UInt64 inClipTrackIndex) const override;
    void GetMulticamPreviewSource(IAudioPreviewSourceRef& outSource, ORX::UInt64 inClipTrackIndex) override;
    void RenderMulticamPreview(ORX::UInt64 inClipTrackIndex, const IRenderProgressRef& inProgress) override;

    void NotifyChanged(const ITrackRef& inTrack, const kelmediatypes::TickTime& inStart,
                       const kelmediatypes::TickTime& inEnd) override;
    void GetChildren(bool inOwnedOnly, NodeList& ioChildren) const override;
    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;
    void Serialize(Archive& ar) override;

private:
    std::vector<AudioMixTrackRef> GetMixTracks() const; // the submixes, then the master track
    void SetMasterTrack(const AudioMixTrackRef& inTrack);
    void CopyRouting(const AudioTrackGroup& inSource);
    void OnSubMixesChanged();
    void ApplySolo();
    void AdoptReadMixTracks();
    void ReplaceLostMasterTrack();
    void ReplaceLostOutputs();
    void FillInlets();
    ORX::Result CreateWholeRenderer(const AR::IAudioRenderContextRef& inContext, AR::IAudioGeneratorRef& outGenerator);

    AudioPreview GetTrackPreview(AudioTrackImpl& inTrack);
    AudioPreview GetCameraPreview(ORX::UInt64 inClipTrackIndex);
    void RenderPreviewsOfTracks(PreviewMode inMode, const NestedSequences& inSequences,
                                const IRenderProgressRef& inProgress);
    void RenderTrackPreview(AudioTrackImpl& inTrack, const IRenderProgressRef& inProgress);
    void PreparePreviewsForSave(PreProcessContext& ioContext);
    std::vector<AudioSourceItemRef> CollectTrackPreviewItems();
    std::vector<AudioSourceItemRef> CollectMulticamPreviewItems();
    void RegisterPreviews(bool inKeepsItems);
    void RegisterTrackPreviews(bool inKeepsItems);
    void RegisterMulticamPreviews(bool inKeepsItems);

    AudioMixTrackRef mMasterTrack;
    std::vector<IAudioTrackRef> mSubMixTracks; // the index of each is its position
    ORX::UInt32 mAutomationSafeFlags = 0;
    kelcore::utility::Guid mID = kelcore::utility::Guid::CreateUnique();
    std::vector<AudioSourceItemRef> mTrackPreviews, mMulticamPreviews; // from a file; kept only to be collected
    StoredPreviews mStoredTrackPreviews, mStoredMulticamPreviews;
    ORX::WeakReference mMixWaveformSource;
    std::vector<ORX::WeakReference> mClipTrackWaveformSources; // one for each clip track

    CachedDigest mDigest, mEffects;
    mutable std::atomic<ORX::SInt32> mRenderWeight = 0; // 0: not known
};

} // namespace BE
