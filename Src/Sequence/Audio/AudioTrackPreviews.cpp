// The previews of the clips of an AudioClipTrack that cannot be played as they are: backwards, or at another speed.
#include "Audio/AudioPreview.h"
#include "BE/Media/MediaMessages.h"
#include "BE/Sequence/AudioTrackMessages.h"
#include "BE/Sequence/TrackMessages.h"
#include "FileCache/PreviewCache.h"
#include "Sequence/AudioClipTrack.h"

using kelmediatypes::kTime_Max;
using kelmediatypes::kTime_Zero;

namespace BE {

namespace {

// The mode of costly sequences is that of playback, which makes a mere change of speed by itself.
bool NeedsPreview(const AudioClipTrackItem& inClip, PreviewMode inMode)
{
    return inClip.NeedsTimeAlteration(inMode == kPreviewMode_Costly);
}

// A file is not to depend on how a sequence within it was played: from the start, as its own preview is, or from where
// the clip begins, or backwards in pieces. Effects would start anew there. So that preview comes first.
PreviewMode GetModeWithin(const AudioClipTrackItem& inClip, PreviewMode inMode)
{
    return NeedsPreview(inClip, inMode) ? kPreviewMode_All : inMode;
}

} // namespace

ORX::ImmutableString AudioClipTrack::GetSharedStationName()
{
    static const ORX::ImmutableString sName = ORX::StationRegistry::RegisterUniqueStation();
    return sName;
}

void AudioClipTrack::ListenToPreviews()
{
    ORX::StationUtils::AddListener(GetSharedStationName(), this);
    ORX::StationUtils::AddListener(PreviewCache::Get()->GetStationName(), this);
}

void AudioClipTrack::OnMessage(const ORX::Message& inMessage)
{
    const auto* const complete = ORX::MessageAs<AudioClipTrackSourceCompleteMessage>(inMessage);
    const bool isOwn = complete && complete->subject == IAudioRenderableRef(this);
    if (isOwn || ORX::MessageAs<AllPreviewFilesDeletedMessage>(inMessage))
        ClipTrack::ExecuteWithMessagePool(TrackInfoChangedMessage(this, kTime_Zero, kTime_Max));
}

// A list of its own: neither the host nor a nested sequence is to be entered under the lock of the track.
std::vector<AudioClipTrackItemRef> AudioClipTrack::CopyClips() const
{
    const ORX::CriticalSectionLock lock(GetTrackLock());
    std::vector<AudioClipTrackItemRef> clips;
    for (TrackItem* const item : GetClipItemTrack().GetStoredItems()) clips.emplace_back(ITrackItemRef(item));
    return clips;
}

AudioPreview AudioClipTrack::GetPreview(AudioClipTrackItem& inClip)
{
    const auto [offset, duration] = inClip.GetFileRange(GetFrameRate());
    return {&inClip, GetRenderIdentity(inClip), GetRootString(), offset, duration, GetFrameRate()};
}

IAudioPreviewSourceRef AudioClipTrack::FindOrCreatePreview(AudioClipTrackItem& inClip)
{
    return GetPreview(inClip).FindOrCreate(mSourceFactory);
}

bool AudioClipTrack::IsPreviewPending(const ITrackItemRef& inItem)
{
    const AudioClipTrackItemRef clip(inItem);
    return clip && NeedsPreview(*clip, kPreviewMode_Costly) && !FindOrCreatePreview(*clip)->IsComplete(false);
}

void AudioClipTrack::GatherSequenceReferences(NestedSequences& ioSequences)
{
    for (const AudioClipTrackItemRef& clip : CopyClips()) clip->GatherSequenceReferences(ioSequences);
}

ORX::UInt32 AudioClipTrack::CountPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                                                 CountedSequences& ioCounted)
{
    ORX::UInt32 count = 0;
    for (const AudioClipTrackItemRef& clip : CopyClips()) {
        count += clip->CountPendingPreviews(GetModeWithin(*clip, inMode), inSequences, ioCounted);
        if (!NeedsPreview(*clip, inMode)) continue;
        if (const IAudioPreviewSourceRef source = FindOrCreatePreview(*clip)) count += !IsComplete(source);
    }
    return count;
}

void AudioClipTrack::RenderPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                                           const IRenderProgressRef& inProgress)
{
    for (const AudioClipTrackItemRef& clip : CopyClips()) {
        clip->RenderPendingPreviews(GetModeWithin(*clip, inMode), inSequences, inProgress);
        if (IsCancelled(inProgress)) return;
        if (!NeedsPreview(*clip, inMode)) continue;
        const AudioPreview preview = GetPreview(*clip);
        const IAudioPreviewSourceRef source = preview.FindOrCreate(mSourceFactory);
        if (source->IsComplete(false)) continue;
        source->Render(inProgress, {});
        clip->GetStoredPreviews().AddRendered(preview.CreateItem(clip->GetStart(), clip->GetEnd(), kAudioTrackID_None),
                                              INodeRef(clip));
        if (IsCancelled(inProgress)) return;
    }
    if (IsCancelled(inProgress)) return;

    if (GetCurrentMessagePipe())
        SendInfoChangedMessage(kTime_Zero, kTime_Max);
    else
        ORX::StationUtils::PostMessageToUIThread(GetSharedStationName(), AudioClipTrackSourceCompleteMessage(this));
}

ORX::UInt64 AudioClipTrack::GetPreviewFilesSize(NestedSequences& ioSequences)
{
    ORX::UInt64 size = 0;
    for (const AudioClipTrackItemRef& clip : CopyClips())
        size += clip->GetPreviewFilesSize(ioSequences) + GetPreview(*clip).GetFileSize();
    return size;
}

ORX::Result AudioClipTrack::CopyPreviewFiles(NestedSequences& ioSequences, const kelcore::UTF16String& inFolder)
{
    ForceRehash();
    for (const AudioClipTrackItemRef& clip : CopyClips())
        if (const ORX::Result result = clip->CopyPreviewFiles(ioSequences, inFolder); !ORX::ResultSucceeded(result))
            return result;
    return CopyKeptPreviews(mPreviewItems, inFolder);
}

void AudioClipTrack::PreProcess(PreProcessContext& ioContext)
{
    ClipTrack::PreProcess(ioContext);
    const auto prepare = [&](const AudioClipTrackItemRef& clip) {
        if (!NeedsPreview(*clip, kPreviewMode_All)) return;
        const AudioPreview preview = GetPreview(*clip);
        preview.PrepareForSave(ioContext);
        clip->GetStoredPreviews().PrepareForSave(ioContext, INodeRef(clip),
                                                 [&] { return StoredPreviews::Names{preview.identity}; });
    };
    for (const AudioClipTrackItemRef& clip : CopyClips()) TryToAsk([&] { prepare(clip); });
}

AudioSourceItems AudioClipTrack::CollectPreviewItems()
{
    AudioSourceItems items;
    for (const AudioClipTrackItemRef& clip : CopyClips()) {
        if (!NeedsPreview(*clip, kPreviewMode_All)) continue;
        AudioSourceItems own;
        GetPreview(*clip).AppendItem(own, clip->GetStart(), clip->GetEnd(), kAudioTrackID_None);
        clip->GetStoredPreviews().AppendMissing(own);
        for (const AudioSourceItemRef& item : own) // the clip may have moved
            items.push_back(CreateAudioSourceItem(clip->GetStart(), clip->GetEnd(), kAudioTrackID_None,
                                                  item->GetFilePath(), item->GetPreviewID()));
    }
    return items;
}

void AudioClipTrack::RegisterPreviews(bool inKeepsItems)
{
    for (const AudioSourceItemRef& item : std::exchange(mPreviewItems, {})) {
        const AudioClipTrackItemRef clip(FindClipAt(item->GetStart()));
        const bool fits = clip && clip->GetStart() == item->GetStart() && clip->GetEnd() == item->GetEnd();
        if (!fits || !mSourceFactory || !NeedsPreview(*clip, kPreviewMode_All)) continue;
        if (!inKeepsItems) {
            GetPreview(*clip).TakeUp(*item, *mSourceFactory);
            clip->GetStoredPreviews().AddNamed(item, GetRootString());
        } else if (const AudioSourceItemRef kept = GetPreview(*clip).Keep(*item, *mSourceFactory)) {
            mPreviewItems.push_back(kept);
        }
    }
}

} // namespace BE
