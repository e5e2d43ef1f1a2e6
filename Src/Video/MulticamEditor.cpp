#include "Video/MulticamEditor.h"

#include <optional>

#include "BE/Clip/IChildClip.h"
#include "BE/Core/BackendLock.h"
#include "BE/Core/IExecutor.h"
#include "BE/Host/AudioPreview.h"
#include "BE/Sequence/IClipTrackItem.h"
#include "BE/Sequence/ISequenceEditor.h"
#include "BE/Sequence/SequenceFactory.h"
#include "BE/Sequence/TrackFactory.h"

using kelmediatypes::FrameRate;
using kelmediatypes::TickTime;
using ORX::UInt64;

namespace BE {

namespace {

// Empty for a gap, and for a clip that has no cameras.
SequenceContentRef GetMulticamContent(const ITrackItemRef& inItem)
{
    const IClipTrackItemRef item(inItem);
    const SequenceContentRef content(item ? item->GetChildClip()->GetClip()->GetContent() : nullptr);
    return content && content->IsMulticam() ? content : nullptr;
}

IClipTrackRef GetAudioTrack(const MulticamEditor::TrackPlace& inPlace)
{
    return inPlace.sequence->GetTrackGroup(MF::kMediaType_Audio)->GetClipTrack(inPlace.index);
}

ISequenceRef CreateSilentSequence(const ISequenceRef& inModel, const Deprecated::ISourceFactoryRef& inSourceFactory)
{
    const ISequenceRef sequence = SequenceFactory::CreateSequence(u"Multicam Preview", inModel, inSourceFactory, false);
    MF::AudioChannelType layout = sequence->GetAudioChannelType();
    if (layout == MF::kAudioChannelType_16) layout = MF::kAudioChannelType_Stereo; // no clip track has as many
    const IClipTrackRef track =
        TrackFactory::CreateAudioClipTrack(layout, sequence->GetAudioFrameRate(), inSourceFactory);
    IExecutorRef(sequence)->ExecuteActionWithoutUndo(ISequenceEditorRef(sequence)->CreateAppendClipTrackAction(track),
                                                     true, false);
    return sequence;
}

} // namespace

IMulticamEditorRef MulticamEditorFactory::CreateMulticamEditor(const ISequenceRef& inSequence,
                                                               const ORX::InterfaceRef<IFilterFactory>&,
                                                               const Deprecated::ISourceFactoryRef& inSourceFactory,
                                                               UInt64 inVideoTrackIndex, UInt64 inAudioTrackIndex,
                                                               bool inDoubleWidth)
{
    using TrackPlace = MulticamEditor::TrackPlace;
    const TrackPlace audio = inAudioTrackIndex == kNoAudioTrack
                                 ? TrackPlace{CreateSilentSequence(inSequence, inSourceFactory), 0}
                                 : TrackPlace{inSequence, inAudioTrackIndex};
    GetAudioTrack(audio); // throws now rather than during playback

    const auto editor =
        ORX::NewInstance<MulticamEditor>(TrackPlace{inSequence, inVideoTrackIndex}, audio, inDoubleWidth);
    editor->InvalidateAll();
    editor->Flush(false);
    return editor;
}

MulticamEditor::MulticamEditor(TrackPlace inVideo, TrackPlace inAudio, bool inIsDoubleWidth)
    : mVideo(std::move(inVideo)), mAudio(std::move(inAudio)), mIsDoubleWidth(inIsDoubleWidth)
{}

ITrackGroupRef MulticamEditor::GetVideoTracks() const { return mVideo.sequence->GetTrackGroup(MF::kMediaType_Video); }

FrameRate MulticamEditor::GetFrameRate() const
{
    const ITrackGroupRef tracks = GetVideoTracks();
    return tracks ? tracks->GetFrameRate() : FrameRate();
}

ORX::ParamRect MulticamEditor::GetFrameRect() const
{
    const IVideoSegmentsRef tracks(GetVideoTracks());
    ORX::ParamRect rect = tracks ? tracks->GetFrameRect() : ORX::ParamRect();
    if (mIsDoubleWidth) rect.right += rect.right - rect.left;
    return rect;
}

kelmediatypes::PixelAspectRatio MulticamEditor::GetPixelAspectRatio() const
{
    const IVideoSegmentsRef tracks(GetVideoTracks());
    return tracks ? tracks->GetPixelAspectRatio() : kelmediatypes::PixelAspectRatio();
}

void MulticamEditor::GetCoverage(Coverage& outCoverage) const
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    outCoverage = mCoverage;
}

void MulticamEditor::RebuildSegments(const TickTime&, const TickTime&, bool)
{
    mCutlistContext = nullptr;
    mCoverage.clear();
    const ITrackGroupRef tracks = GetVideoTracks();
    if (!tracks) return;

    IClipTrack::ItemList items;
    tracks->GetClipTrack(mVideo.index)->GetItems(kTrackItemType_Clip, items);
    std::optional<UInt64> onAir;
    for (const ITrackItemRef& item : items) {
        const SequenceContentRef content = GetMulticamContent(item);
        if (!content) continue;
        const bool continuesRun = mCoverage.erase(item->GetStart()) != 0;
        if (!continuesRun) mCoverage[item->GetStart()] = true;
        mCoverage[item->GetEnd()] = false;

        const auto camera = UInt64(content->GetSelectedTrackIndex());
        if (std::exchange(onAir, camera) != camera) mSwitches.Set(item->GetStart(), camera);
    }
}

void MulticamEditor::SetCamera(const TickTime& inTime, UInt64 inCamera)
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    Flush(false);
    mSwitches.Set(inTime, inCamera);
    mCutlist = nullptr;
}

void MulticamEditor::SetRecording(const TickTime& inTime, UInt64 inCamera, bool inIsRecording)
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    Flush(false);
    if (inIsRecording)
        mSwitches.StartRecording(inTime, inCamera);
    else
        mSwitches.StopRecording(inTime);
    mCutlist = nullptr;
}

MF::IRenderableCutlistRef MulticamEditor::GetRenderableCutlist(bool)
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    Flush(false);
    if (!mCutlist) mCutlist = BuildCutlist();
    return mCutlist;
}

// When there can be no list of the cameras, the sequence is shown as it is.
MF::IRenderableCutlistRef MulticamEditor::BuildCutlist()
{
    mSwitches.RemoveRepeats();
    const ITrackGroupRef tracks = GetVideoTracks();
    if (!tracks) return {};
    const IClipTrackRef track = tracks->GetClipTrack(mVideo.index);

    Cutlist cutlist;
    const MF::IRenderableCutlistFactoryRef factory = MF::GetCutlistFactory();
    const bool isBuilt =
        factory &&
        ORX::ResultSucceeded(factory->CreateMulticamCutlist(mCutlistContext, tracks, track, mSwitches.Get(),
                                                            mIsDoubleWidth, mSwitches.IsRecording(), cutlist));
    return isBuilt && cutlist ? cutlist : MF::IRenderableCutlistProviderRef(tracks)->GetRenderableCutlist(true);
}

void MulticamEditor::SetAudioCamera(const TickTime& inTime, UInt64 inCamera)
{
    const ORX::CriticalSectionLock backendLock(GetBackendLock());
    IClipTrack::ItemList items;
    GetAudioTrack(mAudio)->GetItemsInRange(kTrackItemType_Clip, inTime, kelmediatypes::kTime_Max, items);
    const std::lock_guard lock(mAudioLock);
    for (const ITrackItemRef& item : items) {
        const SequenceContentRef content = GetMulticamContent(item);
        if (!content) continue;
        mInitialAudioCameras.try_emplace(content, content->GetSelectedTrackIndex());
        content->ApplySelectedTrackIndex(ORX::SInt32(inCamera));
    }
}

void MulticamEditor::RestoreAudioCameras()
{
    decltype(mInitialAudioCameras) cameras; // the contents are released after the lock
    const std::lock_guard lock(mAudioLock);
    cameras.swap(mInitialAudioCameras);
    for (const auto& [content, camera] : cameras) content->ApplySelectedTrackIndex(camera);
}

IAudioRenderableRef MulticamEditor::GetMix() const
{
    return IAudioRenderableRef(mAudio.sequence->GetTrackGroup(MF::kMediaType_Audio));
}

void MulticamEditor::GatherSequenceReferences(NestedSequences& ioSequences)
{
    GetMix()->GatherSequenceReferences(ioSequences);
}

ORX::UInt32 MulticamEditor::CountPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                                                 CountedSequences& ioCounted)
{
    return GetMix()->CountPendingPreviews(inMode, inSequences, ioCounted);
}

void MulticamEditor::RenderPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                                           const IRenderProgressRef& inProgress)
{
    GetMix()->RenderPendingPreviews(inMode, inSequences, inProgress);
}

UInt64 MulticamEditor::GetPreviewFilesSize(NestedSequences& ioSequences)
{
    return GetMix()->GetPreviewFilesSize(ioSequences);
}

ORX::Result MulticamEditor::CopyPreviewFiles(NestedSequences& ioSequences, const kelcore::UTF16String& inFolder)
{
    return GetMix()->CopyPreviewFiles(ioSequences, inFolder);
}

ORX::Result MulticamEditor::CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                                           AR::IAudioGeneratorRef& outGenerator)
{
    return GetMix()->CreateRenderer(inContext, outGenerator);
}

void MulticamEditor::AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce)
{
    GetMix()->AppendToRenderHash(ioHash, inForce);
}

} // namespace BE
