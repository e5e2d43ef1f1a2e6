// The previews that an AudioTrackGroup keeps: of its locked tracks, and of each clip track heard alone as a camera.
#include <numeric>
#include <unordered_set>

#include "Audio/AudioPreview.h"
#include "Audio/SourceAudioGenerator.h"
#include "Core/MessagePool.h"
#include "Core/PreProcessContext.h"
#include "FileCache/PreviewCache.h"
#include "Sequence/Audio/AudioChains.h"
#include "Sequence/Audio/AudioMix.h"

using kelmediatypes::kTime_Zero;
using ORX::UInt32;
using ORX::UInt64;

namespace BE {

namespace {

using TrackIDs = std::unordered_set<UInt32>;

// While it lives, a track tells the host the layout of its file, which is that behind the panner.
class PreviewInProgress {
public:
    explicit PreviewInProgress(AudioTrackImpl& ioTrack) : mTrack(ioTrack) { mTrack.SetPreviewInProgress(true); }
    // Clearing in the destructor covers the early return in RenderTrackPreview as well.
    ~PreviewInProgress() { mTrack.SetPreviewInProgress(false); }
    PreviewInProgress(const PreviewInProgress&) = delete;
    PreviewInProgress& operator=(const PreviewInProgress&) = delete;

private:
    AudioTrackImpl& mTrack;
};

// Lives for as long as the outermost group renders on this thread. A sequence that is nested in a thousand cuts is
// asked a thousand times, and is to go through its clips once.
class RenderWalk {
public:
    RenderWalk() { ++tDepth; }
    ~RenderWalk()
    {
        // The set empties when the outermost walk ends, not earlier, so a later render starts
        // afresh and no bare group pointer outlasts the walk.
        if (--tDepth == 0) tEntered.clear();
    }
    RenderWalk(const RenderWalk&) = delete;
    RenderWalk& operator=(const RenderWalk&) = delete;

    // True at the first visit only. The mode is part of the key, so a group that was entered in
    // one mode can still be entered in another.
    bool Enter(const AudioTrackGroup& inGroup, PreviewMode inMode) { return tEntered.emplace(&inGroup, inMode).second; }

private:
    static inline thread_local int tDepth = 0;
    static inline thread_local std::set<std::pair<const AudioTrackGroup*, PreviewMode>> tEntered;
};

bool IsMixTrack(const AudioTrackImpl& inTrack) { return inTrack.GetSubType() != kAudioTrackType_Standard; }

std::vector<UInt32> GetTargets(const AudioTrackImpl& inTrack)
{
    std::vector<UInt32> targets{inTrack.GetOutputAssignment()};
    for (const AudioSendRef& send : inTrack.GetSends()) targets.push_back(send->GetTargetID());
    return targets;
}

// The preview of a mix track keeps its name when a mix track behind it changes, and lacks the muted ones, which the
// group does play. These are the tracks on which that would be heard.
TrackIDs FindTracksThatAPreviewWouldChange(const AudioTracks& inTracks)
{
    TrackIDs passed, changed;
    // Mix tracks are expected to come before what they feed. One that feeds a track already passed
    // breaks that order: with A listed before B and B going to A, A is marked when B is reached,
    // since the single pass in UpdatePreviewUse would judge A too early.
    for (const AudioTrackImplRef& track : inTracks) {
        if (!IsMixTrack(*track)) continue;
        passed.insert(track->GetID());
        for (const UInt32 target : GetTargets(*track))
            if (passed.contains(target)) changed.insert(target);
    }
    // Carries the mark forward in list order: a muted or marked mix track marks its targets, and
    // these mark theirs when their turn comes. With 5 muted, 5 going to 7 and 7 to 9, both 7 and 9
    // end up marked.
    for (const AudioTrackImplRef& track : inTracks)
        if (IsMixTrack(*track) && (track->GetTrack().IsMuted() || changed.contains(track->GetID())))
            for (const UInt32 target : GetTargets(*track)) changed.insert(target);
    return changed;
}

// A file has no sends, and does not follow the solo switches.
bool CanPlayFromPreview(const AudioTrackImpl& inTrack)
{
    return inTrack.IsLocked() && !inTrack.GetTrack().IsMuted() && !inTrack.IsMutedBySolo() &&
           inTrack.GetSends().empty();
}

// One clip track heard alone. Who renders it may ask much later, when the track has another index.
class Camera final : public SilentRenderable {
    ORX_OBJECT(Camera, SilentRenderable)
public:
    Camera(AudioTrackGroup& inGroup, UInt64 inNumber) : mGroup(&inGroup), mNumber(inNumber) {}

    MF::AudioChannelType GetChannelType() const override { return mGroup->GetChannelType(); }
    void GetFrameRate(kelmediatypes::FrameRate& outRate) const override { mGroup->GetFrameRate(outRate); }
    ORX::Result CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                               AR::IAudioGeneratorRef& outGenerator) override
    {
        // Turns the number back into the index that the track has now. The number stays right when
        // tracks without sound are added or moved; if the group has too few tracks left, at()
        // throws.
        return mGroup->CreateMulticamRenderer(inContext, mGroup->GetCameraOrder().at(mNumber), outGenerator);
    }

private:
    const AudioTrackGroupRef mGroup;
    const UInt64 mNumber;
};

} // namespace

// One pass will do: whatever feeds a track that qualifies comes before it.
AudioTracks AudioTrackGroup::UpdatePreviewUse()
{
    const AudioTracks tracks = GetAllTracks();
    // Holds the IDs of the tracks that must be mixed live. It grows in the loop: an unlocked clip
    // track puts its output here, a locked submix fed by it then fails through isFedLive, and puts
    // its own output here in turn.
    TrackIDs live = FindTracksThatAPreviewWouldChange(tracks);
    AudioTracks previewed;
    for (const AudioTrackImplRef& track : tracks) {
        const bool isFedLive = IsMixTrack(*track) && live.contains(track->GetID());
        const bool plays = !isFedLive && CanPlayFromPreview(*track);
        // Set for each track either way, so an old answer, or one that FindStandIn withdrew, does
        // not linger.
        track->SetPlaysFromPreview(plays);
        if (plays)
            previewed.push_back(track);
        else
            live.insert(track->GetOutputAssignment());
    }
    return previewed;
}

AudioPreview AudioTrackGroup::GetTrackPreview(AudioTrackImpl& inTrack)
{
    // Built anew at each call, so a changed identity leads to another file. The length is that of
    // the whole group, even where the track ends sooner; the stored items carry the end of the
    // track instead.
    return {&inTrack, GetRenderIdentity(inTrack), GetRootString(), kTime_Zero, GetEnd(), inTrack.GetFrameRate()};
}

// The clip tracks by index. Those without sound leave no trace in the render hash, and come last.
std::vector<UInt64> AudioTrackGroup::GetCameraOrder() const
{
    std::vector<UInt64> order(GetClipTrackCount());
    std::iota(order.begin(), order.end(), 0);
    // With four tracks of which 1 cannot sound, the order is 0, 2, 3, 1, so track 2 is camera 1.
    // It would be camera 1 without the silent track as well, so adding or removing that one does
    // not rename its preview.
    std::ranges::stable_partition(order,
                                  [&](UInt64 index) { return AudioClipTrackRef(GetClipTrack(index))->CanSound(); });
    return order;
}

UInt64 AudioTrackGroup::GetCameraNumber(UInt64 inClipTrackIndex) const
{
    const std::vector<UInt64> order = GetCameraOrder();
    const auto found = std::ranges::find(order, inClipTrackIndex);
    return found == order.end() ? inClipTrackIndex : UInt64(found - order.begin());
}

AudioPreview AudioTrackGroup::GetCameraPreview(UInt64 inClipTrackIndex)
{
    const UInt64 number = GetCameraNumber(inClipTrackIndex);
    AudioHashAccumulator hash;
    // The hash covers the whole group, so an edit to one track that alters it gives the previews
    // of all cameras new names. The number tells the cameras of one group apart.
    AppendToRenderHash(hash, false);
    hash.AddValue(number);
    return {ORX::NewInstance<Camera>(*this, number),
            MakeRenderIdentity(mID, hash),
            GetRootString(),
            kTime_Zero,
            GetEnd(),
            GetFrameRate()};
}

IAudioRenderableRef AudioTrackGroup::FindStandIn(AudioTrackImpl& inTrack)
{
    // An empty result means that the track is to be rendered live. The flag must be fresh, so
    // UpdatePreviewUse has to run before this.
    if (!inTrack.PlaysFromPreview()) return {};
    if (const IAudioPreviewSourceRef source = GetTrackPreview(inTrack).FindComplete())
        return SourceAudioGenerator::Create(source, inTrack.GetTrack().GetSelfReference());
    // A missing or unfinished file withdraws the flag, so further calls skip the search until
    // UpdatePreviewUse sets it again.
    inTrack.SetPlaysFromPreview(false);
    return {};
}

void AudioTrackGroup::GatherSequenceReferences(NestedSequences& ioSequences)
{
    for (const AudioTrackImplRef& track : GetAllTracks()) track->GatherSequenceReferences(ioSequences);
}

UInt32 AudioTrackGroup::CountPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                                             CountedSequences& ioCounted)
{
    UInt32 count = 0;
    for (const AudioTrackImplRef& track : GetAllTracks())
        count += track->CountPendingPreviews(inMode, inSequences, ioCounted);
    // What lies below the tracks counts in each mode, the files of the tracks themselves in this
    // one alone. The negation adds 1 where no complete file is found, and 0 otherwise.
    if (inMode == kPreviewMode_All)
        for (const AudioTrackImplRef& track : UpdatePreviewUse()) count += !GetTrackPreview(*track).FindComplete();
    return count;
}

void AudioTrackGroup::RenderPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                                            const IRenderProgressRef& inProgress)
{
    // A pipe can be there already, as when an outer group renders a nested one, and then whoever
    // installed it delivers the messages. Otherwise the pool gathers them and sends them once,
    // after the last preview.
    if (GetCurrentMessagePipe()) return RenderPreviewsOfTracks(inMode, inSequences, inProgress);
    MessagePool pool;
    const InstalledMessagePipe pipe(pool);
    RenderPreviewsOfTracks(inMode, inSequences, inProgress);
    pool.Broadcast();
}

void AudioTrackGroup::RenderPreviewsOfTracks(PreviewMode inMode, const NestedSequences& inSequences,
                                             const IRenderProgressRef& inProgress)
{
    // Has to live until the loop is done, because the tracks lead to nested groups that open walks
    // of their own. A group met a second time in the same mode returns at once.
    RenderWalk walk;
    if (!walk.Enter(*this, inMode)) return;

    const AudioTracks previewed = inMode == kPreviewMode_All ? UpdatePreviewUse() : AudioTracks();
    // The previewed tracks are some of all tracks, in the same order, so one iterator will do.
    // With tracks 1, 2, 5, 9 and previews for 2 and 9, it waits at 2, moves to 9, and then to the
    // end.
    auto next = previewed.begin();
    for (const AudioTrackImplRef& track : GetAllTracks()) {
        track->RenderPendingPreviews(inMode, inSequences, inProgress);
        if (IsCancelled(inProgress)) return;
        if (next == previewed.end() || *next != track) continue;
        RenderTrackPreview(**next++, inProgress);
        if (IsCancelled(inProgress)) return;
    }
}

void AudioTrackGroup::RenderTrackPreview(AudioTrackImpl& inTrack, const IRenderProgressRef& inProgress)
{
    AudioPreview preview = GetTrackPreview(inTrack);
    // Only the thing rendered is replaced. The identity stays that of GetTrackPreview, so
    // FindStandIn finds the finished file.
    if (IsMixTrack(inTrack)) preview.renderable = CreateMixTrackSourceAudioGenerator(this, &inTrack);
    // Stands before the source is found or created and lasts through the render, so that the host
    // is told the same layout in both.
    const PreviewInProgress scope(inTrack);
    const IAudioPreviewSourceRef source = preview.FindOrCreate(GetSourceFactory());
    if (source->IsComplete(false)) return;
    source->Render(inProgress, {});
    // The item ends with the track and not with the group. RegisterTrackPreviews compares that end
    // later, and drops the item if it differs.
    mStoredTrackPreviews.AddRendered(preview.CreateItem(kTime_Zero, inTrack.GetTrack().GetEnd(), inTrack.GetID()),
                                     INodeRef(GetSelfReference()));
}

bool AudioTrackGroup::HasAnyPreview() const { return PreviewCache::Get()->HasItems(mID.AsString()); }

void AudioTrackGroup::GetMulticamPreviewSource(IAudioPreviewSourceRef& outSource, UInt64 inClipTrackIndex)
{
    outSource = inClipTrackIndex < GetClipTrackCount() ? GetCameraPreview(inClipTrackIndex).Find() : nullptr;
}

void AudioTrackGroup::RenderMulticamPreview(UInt64 inClipTrackIndex, const IRenderProgressRef& inProgress)
{
    if (inClipTrackIndex >= GetClipTrackCount() || !GetSourceFactory()) return;
    const AudioPreview preview = GetCameraPreview(inClipTrackIndex);
    const IAudioPreviewSourceRef source = preview.FindOrCreate(GetSourceFactory());
    if (!source || source->IsComplete(false)) return;
    source->Render(inProgress, {});
    // The track ID of a camera's item is the index of its clip track, unlike that of a track
    // preview. CopyPreviewFiles and RegisterMulticamPreviews read it back as such.
    mStoredMulticamPreviews.AddRendered(preview.CreateItem(kTime_Zero, GetEnd(), UInt32(inClipTrackIndex)),
                                        INodeRef(GetSelfReference()));
}

UInt64 AudioTrackGroup::GetPreviewFilesSize(NestedSequences& ioSequences)
{
    UInt64 size = 0;
    for (const AudioTrackImplRef& track : GetAllTracks())
        size += track->GetPreviewFilesSize(ioSequences) + GetTrackPreview(*track).GetFileSize();
    return size;
}

ORX::Result AudioTrackGroup::CopyPreviewFiles(NestedSequences& ioSequences, const kelcore::UTF16String& inFolder)
{
    for (const AudioTrackImplRef& track : GetAllTracks())
        if (const ORX::Result result = track->CopyPreviewFiles(ioSequences, inFolder); !ORX::ResultSucceeded(result))
            return result;

    const ORX::Result ofTracks = CopyKeptPreviews(mTrackPreviews, inFolder);
    const ORX::Result ofCameras = CopyKeptPreviews(mMulticamPreviews, inFolder, [&](const AudioSourceItem& inItem) {
        return inItem.GetTrackID() < GetClipTrackCount() ? GetCameraPreview(inItem.GetTrackID()).identity
                                                         : kelcore::UTF16String();
    });
    // The cameras are copied even if the copy for the tracks failed; the first failure is the one
    // returned.
    return ORX::ResultSucceeded(ofTracks) ? ofCameras : ofTracks;
}

void AudioTrackGroup::PreProcess(PreProcessContext& ioContext)
{
    if (ioContext.MarkVisited(GetSelfReference())) return;
    TrackGroup::PreProcess(ioContext);
    TryToAsk([&] { PreparePreviewsForSave(ioContext); });
}

void AudioTrackGroup::PreparePreviewsForSave(PreProcessContext& ioContext)
{
    for (const AudioTrackImplRef& track : UpdatePreviewUse()) GetTrackPreview(*track).PrepareForSave(ioContext);
    const INodeRef self(GetSelfReference());
    mStoredTrackPreviews.PrepareForSave(ioContext, self, [&] {
        StoredPreviews::Names names;
        for (const AudioTrackImplRef& track : UpdatePreviewUse()) names.insert(GetTrackPreview(*track).identity);
        return names;
    });
    mStoredMulticamPreviews.PrepareForSave(ioContext, self, [&] {
        StoredPreviews::Names names;
        for (UInt32 index = 0; index < GetClipTrackCount(); ++index) names.insert(GetCameraPreview(index).identity);
        return names;
    });
}

AudioSourceItems AudioTrackGroup::CollectTrackPreviewItems()
{
    AudioSourceItems items;
    if (!mMasterTrack) return items;
    for (const AudioTrackImplRef& track : UpdatePreviewUse())
        GetTrackPreview(*track).AppendItem(items, kTime_Zero, track->GetTrack().GetEnd(), track->GetID());
    mStoredTrackPreviews.AppendMissing(items);
    return items;
}

// Few sequences have any, and a save is not to hash all the others to find that out.
AudioSourceItems AudioTrackGroup::CollectMulticamPreviewItems()
{
    AudioSourceItems items;
    // Without a cached item for this group the loop is skipped, and with it a render hash for each
    // camera. The stored previews are still added.
    const UInt64 count = HasAnyPreview() ? GetClipTrackCount() : 0;
    for (UInt32 index = 0; index < count; ++index)
        GetCameraPreview(index).AppendItem(items, kTime_Zero, GetEnd(), index);
    mStoredMulticamPreviews.AppendMissing(items);
    return items;
}

void AudioTrackGroup::RegisterPreviews(bool inKeepsItems)
{
    // Without a source factory nothing can be registered: items that are to be kept stay as they
    // are, and otherwise the lists are cleared. With one, the lists are rebuilt, and end up empty
    // when items are not kept.
    if (GetSourceFactory()) {
        RegisterTrackPreviews(inKeepsItems);
        RegisterMulticamPreviews(inKeepsItems);
    } else if (!inKeepsItems) {
        mTrackPreviews.clear();
        mMulticamPreviews.clear();
    }
}

void AudioTrackGroup::RegisterTrackPreviews(bool inKeepsItems)
{
    UpdatePreviewUse();
    const AudioTracks tracks = GetAllTracks();
    // Takes the list away before the loop, so that adding to the member does not disturb the
    // iteration. What is not added back is gone from it.
    for (const AudioSourceItemRef& item : std::exchange(mTrackPreviews, {})) {
        const auto track = std::ranges::find(tracks, item->GetTrackID(), &AudioTrackImpl::GetID);
        // An item for a removed track, or for one that ended at 10 and now ends at 12, is dropped.
        if (track == tracks.end() || (*track)->GetTrack().GetEnd() != item->GetEnd()) continue;
        const PreviewInProgress scope(**track);
        AudioPreview preview = GetTrackPreview(**track);
        preview.length = item->GetEnd(); // the file may be longer, and the host goes by that
        if (!inKeepsItems) {
            preview.TakeUp(*item, *GetSourceFactory());
            mStoredTrackPreviews.AddNamed(item, GetRootString());
        } else if (const AudioSourceItemRef kept = preview.Keep(*item, *GetSourceFactory())) {
            mTrackPreviews.push_back(kept);
        }
    }
}

void AudioTrackGroup::RegisterMulticamPreviews(bool inKeepsItems)
{
    for (const AudioSourceItemRef& item : std::exchange(mMulticamPreviews, {})) {
        const UInt32 index = item->GetTrackID();
        // Here the ID is an index and the end is that of the group, as RenderMulticamPreview wrote
        // them.
        if (index >= GetClipTrackCount() || item->GetEnd() != GetEnd()) continue;
        if (!inKeepsItems) {
            GetCameraPreview(index).TakeUp(*item, *GetSourceFactory());
            mStoredMulticamPreviews.AddNamed(item, GetRootString());
        } else if (const AudioSourceItemRef kept = GetCameraPreview(index).Keep(*item, *GetSourceFactory())) {
            kept->SetOwnerObject({}); // the group would hold itself
            mMulticamPreviews.push_back(kept);
        }
    }
}

} // namespace BE
