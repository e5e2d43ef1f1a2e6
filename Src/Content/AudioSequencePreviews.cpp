// How an AudioSequenceContent finds, renders, stores and copies the previews of its sequence.
#include <algorithm>

#include "AR/AudioRenderer.h"
#include "AR/AudioSource.h"
#include "Audio/AudioPreview.h"
#include "Audio/IPreviewedMix.h"
#include "BE/Audio/AudioHashAccumulator.h"
#include "BE/Content/ContentMessages.h"
#include "BE/Host/ProjectLoadSupport.h"
#include "BE/Sequence/IAudioTrackGroup.h"
#include "BE/Sequence/ISequencePrivate.h"
#include "Content/AudioSequenceContent.h"
#include "Core/PreProcessContext.h"
#include "FileCache/AudioSourceCacheItem.h"

namespace BE {

using kelcore::UTF16String;
using kelmediatypes::kTime_Zero;

namespace {

AR::IAudioWaveformGeneratorRef GetWaveform(const IAudioPreviewSourceRef& inPreview)
{
    return inPreview ? AR::IAudioWaveformGeneratorRef(AR::IAudioSourceRef(inPreview)->GetWaveformSource()) : nullptr;
}

} // namespace

// The name of a preview goes through the sound of every clip.
IAudioPreviewSourceRef AudioSequenceContent::FindMixPreview()
{
    if (!IPreviewedMixRef(mTrackGroup)->HasAnyPreview()) return {};
    return AudioSourceCacheItem(GetMixName(), GetRootString()).GetCachedSource();
}

IAudioPreviewSourceRef AudioSequenceContent::FindOrCreateMixPreview()
{
    const UTF16String name = GetMixName();
    const AudioSourceCacheItem place(name, GetRootString());
    IAudioPreviewSourceRef preview = place.GetCachedSource();
    if (preview || !mSourceFactory) return preview;

    mSourceFactory->CreatePreviewSource(preview, GetMix(), mTrackGroup->GetEnd(), kTime_Zero,
                                        mTrackGroup->GetFrameRate(), name);
    return ORX::ResultSucceeded(preview->GetStatus()) ? place.StoreOn(preview, true) : preview;
}

std::size_t AudioSequenceContent::GetCameraCount() const
{
    return IsMulticam() ? std::min<std::size_t>(mTrackGroup->GetClipTrackCount(), kMulticamCameraCount) : 0;
}

IAudioPreviewSourceRef AudioSequenceContent::FindCameraPreview(std::size_t inCamera) const
{
    IAudioPreviewSourceRef preview;
    GetAudioTracks()->GetMulticamPreviewSource(preview, inCamera);
    return preview;
}

void AudioSequenceContent::PublishWaveform(const IAudioPreviewSourceRef& inPreview, ORX::SInt64 inIndex) const
{
    ISequencePrivateRef(mSequence)->SetAudioWaveformForIndex(GetWaveform(inPreview), inIndex);
}

// Goes to this content alone: a time line may have thousands of contents of one sequence, and each of them posts.
void AudioSequenceContent::PostInfoChanged()
{
    ORX::AsyncCallFromMainThread([content = AudioSequenceContentRef(this)] {
        content->ExecuteWithMessagePoolUnlocked(ContentInfoChangedMessage(content));
    });
}

ORX::HashValue AudioSequenceContent::ComputeRenderHash()
{
    AudioHashAccumulator bytes;
    AppendToRenderHash(bytes, false);
    return bytes.GetDigest();
}

// The waveforms follow the sound: they are those of its previews, when it has been rendered before, and else none.
void AudioSequenceContent::OnTracksChanged()
{
    // The hash goes through every clip of the changed tracks, which no edit is to pay when there is nothing to find.
    const bool hadWaveform = bool(GetAudioTracks()->GetMixWaveformSource());
    if (!hadWaveform && !IsMulticam() && !IPreviewedMixRef(mTrackGroup)->HasAnyPreview()) {
        mLastRenderHash = {};
        return;
    }

    const ORX::HashValue hash = ComputeRenderHash();
    if (hash == mLastRenderHash) return;

    const IAudioPreviewSourceRef preview = FindMixPreview();
    PublishWaveform(preview, kWaveformIndex_Mix);
    if (IsComplete(preview)) // after an undo it is the latest again
        mStoredPreviews.AddRendered(DescribeMixPreview(), INodeRef(mSequence));
    if (hadWaveform || GetWaveform(preview)) PostInfoChanged();
    mLastRenderHash = hash;
    for (std::size_t camera = 0; camera < GetCameraCount(); ++camera)
        PublishWaveform(FindCameraPreview(camera), camera);
}

void AudioSequenceContent::GatherSequenceReferences(NestedSequences& ioSequences)
{
    if (!ioSequences.contains(mSequence.Get())) GetMix()->GatherSequenceReferences(ioSequences);
    ioSequences[mSequence.Get()].emplace(this);
}

bool AudioSequenceContent::IsTooCostlyToPlayLive(const NestedSequences& inSequences) const
{
    const auto uses = inSequences.find(mSequence.Get());
    const ORX::SInt64 useCount = uses == inSequences.end() ? 0 : std::ssize(uses->second);
    return GetAudioTracks()->GetRenderWeight() * useCount >= ORX::SInt64(AR::GetMaxNestableSequenceInstances());
}

ORX::UInt32 AudioSequenceContent::CountPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                                                       CountedSequences& ioCounted)
{
    const bool isCostly = IsTooCostlyToPlayLive(inSequences);
    const PreviewMode innerMode = GetModeWithin(inMode, isCostly);
    const bool isFirstUse = ioCounted[mSequence.Get()].modes.insert(innerMode).second;
    ORX::UInt32 count = isFirstUse ? GetMix()->CountPendingPreviews(innerMode, inSequences, ioCounted) : 0;

    if (inMode == kPreviewMode_All && IsMulticam()) {
        if (std::exchange(ioCounted[mSequence.Get()].cameras, true)) return count;
        for (std::size_t camera = 0; camera < GetCameraCount(); ++camera)
            count += !IsComplete(FindCameraPreview(camera));
    } else if (inMode == kPreviewMode_All || isCostly) {
        if (std::exchange(ioCounted[mSequence.Get()].mix, true)) return count;
        const IAudioPreviewSourceRef preview = FindOrCreateMixPreview();
        count += preview && !(IsComplete(preview) && ORX::ResultSucceeded(preview->GetStatus()));
    }
    return count;
}

void AudioSequenceContent::RenderPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                                                 const IRenderProgressRef& inProgress)
{
    const bool isCostly = IsTooCostlyToPlayLive(inSequences);
    GetMix()->RenderPendingPreviews(GetModeWithin(inMode, isCostly), inSequences, inProgress);
    if (IsCancelled(inProgress)) return;
    if (inMode == kPreviewMode_All && IsMulticam())
        RenderCameraPreviews(inProgress);
    else if (inMode == kPreviewMode_All || isCostly)
        RenderMixPreview(inProgress);
}

void AudioSequenceContent::RenderCameraPreviews(const IRenderProgressRef& inProgress)
{
    for (std::size_t camera = 0; camera < GetCameraCount(); ++camera) {
        if (IsComplete(FindCameraPreview(camera))) continue;
        GetAudioTracks()->RenderMulticamPreview(camera, inProgress);
        if (IsCancelled(inProgress)) return;
        if (const IAudioPreviewSourceRef preview = FindCameraPreview(camera)) PublishWaveform(preview, camera);
    }
    GetCurrentMessagePipe() ? SendMessage(SequenceSourceCompleteMessage(this)) : PostInfoChanged();
}

void AudioSequenceContent::RenderMixPreview(const IRenderProgressRef& inProgress)
{
    const IAudioPreviewSourceRef preview = FindOrCreateMixPreview();
    if (!preview) return;
    if (!IsComplete(preview)) {
        preview->Render(inProgress, {});
        mStoredPreviews.AddRendered(DescribeMixPreview(), INodeRef(mSequence));
        if (IsCancelled(inProgress)) return;
        mLastRenderHash = ComputeRenderHash();
    }
    PublishWaveform(preview, kWaveformIndex_Mix); // another project may have rendered it
    GetCurrentMessagePipe() ? SendMessage(ContentInfoChangedMessage(this)) : PostInfoChanged();
}

void AudioSequenceContent::PreProcess(PreProcessContext& ioContext)
{
    SequenceContent::PreProcess(ioContext);
    TryToAsk([&] { PreparePreviewsForSave(ioContext); });
}

void AudioSequenceContent::PreparePreviewsForSave(PreProcessContext& ioContext)
{
    if (const IAudioPreviewSourceRef preview = FindMixPreview(); IsComplete(preview))
        PreparePreviewForSave(*preview, ioContext);
    for (std::size_t camera = 0; camera < GetCameraCount(); ++camera)
        if (const IAudioPreviewSourceRef preview = FindCameraPreview(camera))
            PreparePreviewForSave(*preview, ioContext);
    mStoredPreviews.PrepareForSave(ioContext, INodeRef(mSequence), [&] { return StoredPreviews::Names{GetMixName()}; });
}

AudioSourceItemRef AudioSequenceContent::DescribeMixPreview()
{
    const IAudioPreviewSourceRef preview = FindMixPreview();
    if (!IsComplete(preview)) return {};
    return CreateAudioSourceItem(kTime_Zero, mTrackGroup->GetEnd(), 0, preview->GetFilePath(), GetMixName());
}

// There is room for one. While the footage is missing, that is the last one of the whole sound, and not of the silence.
AudioSourceItemRef AudioSequenceContent::ChooseItemToSave()
{
    AudioSourceItems items;
    TryToAsk([&] {
        if (const AudioSourceItemRef current = DescribeMixPreview()) items.push_back(current);
    });
    mStoredPreviews.AppendMissing(items);
    return items.empty() ? nullptr : items.back();
}

void AudioSequenceContent::OnSequenceLoaded(const IProjectLoadSupportRef& inLoadSupport)
{
    mShim = AudioSequenceShim::GetForSequence(mSequence);
    mSourceFactory = inLoadSupport->GetSourceFactory();
    if (inLoadSupport->GetLoadMode() == kLoadMode_KeepAudioPreviews) {
        TryToAsk([&] { AttachStoredPreview(); });
        return;
    }
    TryToAsk([&] { PublishStoredPreviews(); });
    if (CanOpenStoredPreview()) mStoredPreviews.AddNamed(mAudioPreview, GetRootString());
    mAudioPreview = nullptr;
}

bool AudioSequenceContent::CanOpenStoredPreview() const
{
    return mSourceFactory && mAudioPreview && mAudioPreview->GetStart() == kTime_Zero &&
           mAudioPreview->GetEnd() == mTrackGroup->GetEnd();
}

IAudioPreviewSourceRef AudioSequenceContent::OpenStoredPreview() const
{
    IAudioPreviewSourceRef preview;
    mSourceFactory->OpenPreviewSource(preview, GetMix(), mTrackGroup->GetEnd(), GetMixRate(),
                                      mAudioPreview->GetPreviewID(), mAudioPreview->GetFilePath());
    return preview;
}

void AudioSequenceContent::AttachStoredPreview()
{
    if (!CanOpenStoredPreview() || mAudioPreview->GetPreviewID() != GetMixName()) return;
    const AudioSourceItemRef item = mAudioPreview->Clone();
    item->SetPreviewSource(OpenStoredPreview());
    item->SetOwnerObject(GetMix());
    mAudioPreview = item;
}

// The preview goes by its stored name. The mix will have that again once its media are online.
void AudioSequenceContent::PublishStoredPreviews()
{
    if (CanOpenStoredPreview()) {
        const AudioSourceCacheItem place(mAudioPreview->GetPreviewID(), GetRootString());
        IAudioPreviewSourceRef preview = place.GetCachedSource();
        if (!preview && (preview = OpenStoredPreview())) preview = place.StoreOn(preview, false);
        if (preview) PublishWaveform(preview, kWaveformIndex_Mix);
    }
    for (std::size_t camera = 0; camera < GetCameraCount(); ++camera)
        if (const IAudioPreviewSourceRef preview = FindCameraPreview(camera)) PublishWaveform(preview, camera);
}

ORX::UInt64 AudioSequenceContent::GetPreviewFilesSize(NestedSequences& ioSequences)
{
    if (!ioSequences.erase(mSequence.Get())) return 0;
    const IAudioPreviewSourceRef preview = FindMixPreview();
    return IsComplete(preview) ? preview->GetFileSize() : 0;
}

// The first content of a sequence makes the one copy, for all of them.
ORX::Result AudioSequenceContent::CopyPreviewFiles(NestedSequences& ioSequences, const UTF16String& inFolder)
{
    const IAudioPreviewSourceRef preview = mAudioPreview ? mAudioPreview->GetPreviewSource() : nullptr;
    const auto uses = ioSequences.find(mSequence.Get());
    if (uses == ioSequences.end() || !IsComplete(preview)) return 0;

    const UTF16String path = inFolder + kelcore::utility::Guid::CreateUnique().AsString() +
                             ORX::PathUtils::GetExtensionPart(preview->GetFilePath());
    const ORX::Result result = preview->CopyTo({}, path);
    if (!ORX::ResultSucceeded(result)) return result;

    const UTF16String name = GetMixName();
    for (const ISequenceContentRef& use : uses->second)
        if (const AudioSourceItemRef item = AudioSequenceContentRef(use)->mAudioPreview) {
            item->SetFilePath(path);
            item->SetPreviewID(name);
        }
    ioSequences.erase(uses);
    return result;
}

} // namespace BE
