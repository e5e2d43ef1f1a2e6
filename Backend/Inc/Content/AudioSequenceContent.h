/*
 * Lets a sequence be used as sound inside another one, choosing between rendered previews and live
 * mixing of its tracks. Questions about the format go through GetMix to the track group. Previews
 * come from two places: those found or made while the project is open, and those that a file
 * brought along, which are opened, attached and published by their own group of methods. A render
 * hash identifies the sound, and the last one published is remembered.
 */
#pragma once
#include "Audio/StoredPreviews.h"
#include "BE/Audio/IAudioRenderable.h"
#include "BE/Core/MediaTypes.h"
#include "Content/AudioSequenceShim.h"
#include "Content/SequenceContent.h"
#include "ORX/Hash.h"

namespace BE {

// Only references to it are passed on here; code that calls its methods needs the full definition.
struct IAudioTrackGroup;
class AudioSequenceContent;
using AudioSequenceContentRef = ORX::InterfaceRef<AudioSequenceContent>;

// The sound of a nested sequence. It plays a preview of the mix when a complete one is in the cache, and else the
// tracks themselves; as a multicam source, the same for each camera.
class AudioSequenceContent final : public IAudioRenderable,
                                   public SequenceContent,
                                   public Stored<AudioSequenceContent> {
    ORX_BROKERED_OBJECT(AudioSequenceContent, IAudioRenderable, StoredObject, AudioSequenceContent, SequenceContent)
    ORX_INTERFACE_ID(AudioSequenceContent, "d7672a57-5a66-45e3-85c8-8b18999199da")
    static constexpr StoredClass kClass{kAudioSequenceContentClassID, "AudioSequenceSource", 7};

    AudioSequenceContent();

    // Without a factory no previews are made.
    static AudioSequenceContentRef Create(const ISequenceRef& inSequence,
                                          const Deprecated::ISourceFactoryRef& inSourceFactory,
                                          const ORX::InterfaceRef<IAudioTrackGroup>& inTrackGroup);

    // Unlike CreateRenderer, this one is told the frame rate that the caller wants.
    ORX::Result CreateAudioRenderer(const AR::IAudioRenderContextRef& inContext,
                                    const kelmediatypes::FrameRate& inTargetRate, AR::IAudioGeneratorRef& outGenerator);

    kelcore::utility::Guid GetMediaType() const override { return kMediaType_Audio; }
    IContentRef Clone(bool inQuiet) const override;
    double GetSpeedRatio(const kelmediatypes::FrameRate& inTargetRate) const override;
    void Retarget(const ORX::ORXUnknownRef& inNewTarget) override;
    void ClearSource() override;
    void PreProcess(PreProcessContext& ioContext) override;
    void Serialize(Archive& ar) override;
    void OnMessage(const ORX::Message& inMessage) override;

    using SequenceContent::GetName;
    // Declaring this overload would hide those of SequenceContent, hence the using line above. As
    // a renderable the content has no name, and whatever the caller passed in is cleared.
    void GetName(kelcore::UTF16String& outName) override { outName.clear(); }
    // Needs a track group that can be rendered, as do GetFrameRate and GetDelay: all three use
    // GetMix directly.
    MF::AudioChannelType GetChannelType() const override { return GetMix()->GetChannelType(); }
    void GetFrameRate(kelmediatypes::FrameRate& outRate) const override { GetMix()->GetFrameRate(outRate); }
    ORX::UInt32 GetDelay() const override { return GetMix()->GetDelay(); }
    void GatherSequenceReferences(NestedSequences& ioSequences) override;
    ORX::UInt32 CountPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                                     CountedSequences& ioCounted) override;
    void RenderPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                               const IRenderProgressRef& inProgress) override;
    // The set of sequences can be changed on the way, unlike that of CountPendingPreviews, which
    // is const and has ioCounted beside it.
    ORX::UInt64 GetPreviewFilesSize(NestedSequences& ioSequences) override;
    ORX::Result CopyPreviewFiles(NestedSequences& ioSequences, const kelcore::UTF16String& inFolder) override;
    ORX::Result CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                               AR::IAudioGeneratorRef& outGenerator) override;
    void AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce) override;

private:
    void OnTracksChanged() override;
    void OnSequenceLoaded(const IProjectLoadSupportRef& inLoadSupport) override;

    // Asks the track group for its renderable interface on each call, so it follows a change of
    // the group. It is empty when there is no group.
    IAudioRenderableRef GetMix() const { return IAudioRenderableRef(mTrackGroup); }
    ORX::InterfaceRef<IAudioTrackGroup> GetAudioTracks() const;
    kelcore::UTF16String GetMixName() const;
    kelmediatypes::FrameRate GetMixRate() const;
    ORX::HashValue ComputeRenderHash();
    // With the number in the hash, choosing another camera changes the hash though the sequence
    // stays the same.
    ORX::SInt32 GetSelectedCameraNumber() const; // for the render hash
    bool IsTooCostlyToPlayLive(const NestedSequences& inSequences) const;

    // The plain mix and the multicam source have a renderer each, with the same arguments as
    // CreateAudioRenderer. GetCameraCount tells the two cases apart.
    ORX::Result CreateMixRenderer(const AR::IAudioRenderContextRef& inContext,
                                  const kelmediatypes::FrameRate& inTargetRate, AR::IAudioGeneratorRef& outGenerator);
    ORX::Result CreateMulticamRenderer(const AR::IAudioRenderContextRef& inContext,
                                       const kelmediatypes::FrameRate& inTargetRate,
                                       AR::IAudioGeneratorRef& outGenerator);

    // Only looks for a preview, so the result may be empty. FindOrCreateMixPreview may make one,
    // but not without a source factory.
    IAudioPreviewSourceRef FindMixPreview();
    IAudioPreviewSourceRef FindOrCreateMixPreview();
    std::size_t GetCameraCount() const; // 0 unless it is a multicam source
    IAudioPreviewSourceRef FindCameraPreview(std::size_t inCamera) const;
    AudioSourceItemRef DescribeMixPreview(); // empty until it is complete
    // Takes the context of PreProcess, so it belongs to that step of a save.
    void PreparePreviewsForSave(PreProcessContext& ioContext);
    AudioSourceItemRef ChooseItemToSave();
    // Asking and opening are const and leave this object as it is; attaching and publishing may
    // change it.
    bool CanOpenStoredPreview() const;
    IAudioPreviewSourceRef OpenStoredPreview() const;
    void AttachStoredPreview();
    void PublishStoredPreviews();

    void RenderCameraPreviews(const IRenderProgressRef& inProgress);
    void RenderMixPreview(const IRenderProgressRef& inProgress);
    // Being const, it cannot record mLastRenderHash; that is left to the caller.
    void PublishWaveform(const IAudioPreviewSourceRef& inPreview, ORX::SInt64 inIndex) const;
    void PostInfoChanged();

    AudioSequenceShimRef mShim;
    // May be empty, and then no previews are made.
    Deprecated::ISourceFactoryRef mSourceFactory;
    AudioSourceItemRef mAudioPreview; // from a file; kept after the load only by a project whose files are collected
    StoredPreviews mStoredPreviews;
    // While ComputeRenderHash still gives this value, the published waveform fits the sound.
    ORX::HashValue mLastRenderHash; // of the sound whose waveform was published
};

} // namespace BE
