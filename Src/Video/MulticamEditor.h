#pragma once
#include "BE/Audio/IAudioRenderable.h"
#include "BE/Sequence/IClipTrack.h"
#include "BE/Video/IMulticamEditor.h"
#include "Content/SequenceContent.h"
#include "Content/VideoSegmentsImpl.h"
#include "MF/Cutlist.h"
#include "Video/CameraSwitches.h"

namespace BE {

// The backend lock guards switches, coverage and cut list. The cameras of the sound change without waiting for it.
class MulticamEditor final : public IMulticamEditor,
                             public IAudioRenderable,
                             public MF::IRenderableCutlistProvider,
                             public VideoSegmentsImpl {
    ORX_BROKERED_OBJECT(MulticamEditor, IMulticamEditor, IAudioRenderable, MF::IRenderableCutlistProvider,
                        VideoSegmentsImpl)
public:
    using TickTime = kelmediatypes::TickTime;

    // A clip track that is looked up each time.
    struct TrackPlace {
        ISequenceRef sequence;
        ORX::UInt64 index;
    };
    MulticamEditor(TrackPlace inVideo, TrackPlace inAudio, bool inIsDoubleWidth);
    ~MulticamEditor() override { RestoreAudioCameras(); }

    kelmediatypes::FrameRate GetFrameRate() const override;
    TickTime GetEnd() const override { return mVideo.sequence->GetEnd(); }
    ORX::ParamRect GetFrameRect() const override;
    kelmediatypes::FieldType GetFieldType() const override { return {}; }
    kelmediatypes::PixelAspectRatio GetPixelAspectRatio() const override;
    void GetCoverage(Coverage& outCoverage) const override;

    void SetRecording(const TickTime& inTime, ORX::UInt64 inCamera, bool inIsRecording) override;
    void SetCamera(const TickTime& inTime, ORX::UInt64 inCamera) override;
    void SetAudioCamera(const TickTime& inTime, ORX::UInt64 inCamera) override;
    void RestoreAudioCameras() override;

    // The three are the same list.
    using Cutlist = MF::IRenderableCutlistRef;
    Cutlist GetRenderableCutlist(bool) override;
    Cutlist GetRenderableCutlistWithPreviews(bool) override { return GetRenderableCutlist(true); }
    Cutlist GetRenderableCutlistWithMatchingPreviews(bool) override { return GetRenderableCutlist(true); }

    // Its sound is the mix of the audio sequence.
    MF::AudioChannelType GetChannelType() const override { return GetMix()->GetChannelType(); }
    void GetFrameRate(kelmediatypes::FrameRate& outRate) const override { GetMix()->GetFrameRate(outRate); }
    ORX::UInt32 GetDelay() const override { return GetMix()->GetDelay(); }
    void GetName(kelcore::UTF16String& outName) override { GetMix()->GetName(outName); }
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

    ORX::ORXUnknownRef GetSelfReference() override { return IMulticamEditorRef(this); }

private:
    void RebuildSegments(const TickTime&, const TickTime&, bool) override;
    void SegmentsChanged(const TickTime&, const TickTime&) override { mCutlist = nullptr; }

    ITrackGroupRef GetVideoTracks() const; // may be empty
    IAudioRenderableRef GetMix() const;
    Cutlist BuildCutlist();

    const TrackPlace mVideo, mAudio;
    const bool mIsDoubleWidth;

    CameraSwitches mSwitches;
    Coverage mCoverage;
    Cutlist mCutlist;                   // empty: to be built
    ORX::ORXUnknownRef mCutlistContext; // whatever the factory keeps between builds

    std::mutex mAudioLock;
    std::map<SequenceContentRef, ORX::SInt32> mInitialAudioCameras; // of the contents that were changed
};

} // namespace BE
