#include <set>

#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Core/BackendLock.h"
#include "BE/Core/MediaTypes.h"
#include "BE/Sequence/ISequence.h"
#include "BE/Video/VideoSegmentMessages.h"
#include "Core/PreProcessContext.h"
#include "Core/StorageResults.h"
#include "FileCache/FileCache.h"
#include "Media/IMediaPrivate.h"
#include "Sequence/ClipTrack.h"
#include "Sequence/VideoTrackGroup.h"
#include "Video/ForEachSegment.h"
#include "Video/PreviewID.h"

namespace BE {

using Deprecated::IMediaRef;
using kelmediatypes::kTime_Max;
using kelmediatypes::kTime_Min;
using kelmediatypes::TickTime;
using Lock = ORX::CriticalSectionLock;

namespace {

IMediaRef GetPreviewOf(MF::IRenderableCutlist& inCutlist, const MF::CutlistSegment& inSegment)
{
    const MF::IPreviewRenderableRef preview(inCutlist.GetSegmentRenderable(inSegment.id));
    return preview ? IMediaRef(preview->GetPreviewMedia()) : nullptr;
}

// Whether a media plays at a time whose file has not been looked at yet, in a group or in those nested in it.
class PendingMediaSearch {
public:
    bool HasPendingMediaAt(const ITrackGroup& inGroup, const TickTime& inTime)
    {
        // A damaged project may nest a sequence in itself.
        if (std::ranges::find(mEntered, &inGroup) != mEntered.end() || !mSearched.emplace(&inGroup, inTime).second)
            return false;
        mEntered.push_back(&inGroup);
        const bool isPending = std::ranges::any_of(inGroup.GetClipTracks(), [&](const IClipTrackRef& track) {
            return HasPendingMediaAt(*ClipTrackRef(track), inTime);
        });
        mEntered.pop_back();
        return isPending;
    }

private:
    bool HasPendingMediaAt(const ClipTrack& inTrack, const TickTime& inTime)
    {
        if (IsPending(inTrack.FindClipAt(inTime), inTime)) return true;
        const TransitionTrackItemRef transition = inTrack.FindTransitionAt(inTime);
        return transition && (IsPending(inTrack.FindIncomingClip(*transition), inTime) ||
                              IsPending(inTrack.FindOutgoingClip(*transition), inTime));
    }

    bool IsPending(const ClipTrackItemRef& inItem, const TickTime& inTime)
    {
        if (!inItem) return false;
        const IClipRef clip = inItem->GetClip();
        if (const IMediaContentRef content{clip->GetContent()}) {
            const IMediaRef media = content->GetMedia();
            return media && media->GetMediaState(false) == kMediaState_Pending;
        }
        const ISequenceRef nested = ISequenceContentRef(clip->GetContent())->GetSequence();
        const ITrackGroupRef group = nested ? nested->GetTrackGroup(kMediaType_Video) : nullptr;
        return group &&
               HasPendingMediaAt(*group, clip->GetTimeTransform()->MapTime(inTime - inItem->GetStart(), false));
    }

    std::vector<const ITrackGroup*> mEntered;
    std::set<std::pair<const ITrackGroup*, TickTime>> mSearched;
};

} // namespace

MF::IRenderableCutlistRef VideoTrackGroup::GetRenderableCutlistWithPreviews(bool inCreate)
{
    const Lock lock(GetBackendLock());
    return mPreviews.Get(GetRenderableCutlist(inCreate), true, GetSequenceID(), GetPreviewFormatIdentifier(),
                         GetRootString(), mKnownPreviews);
}

MF::IRenderableCutlistRef VideoTrackGroup::GetRenderableCutlistWithMatchingPreviews(bool inCreate)
{
    const Lock lock(GetBackendLock());
    return mPreviews.Get(GetRenderableCutlist(inCreate), false, GetSequenceID(), GetPreviewFormatIdentifier(),
                         GetRootString(), mKnownPreviews);
}

void VideoTrackGroup::SetSequenceID(const Guid& inID)
{
    const Lock lock(GetBackendLock());
    TrackGroup::SetSequenceID(inID);
    mPreviews.Drop();
}

void VideoTrackGroup::SetPreviewFormatIdentifier(const Guid& inIdentifier)
{
    const Lock lock(GetBackendLock());
    TrackGroup::SetPreviewFormatIdentifier(inIdentifier);
    mPreviews.Drop();
}

void VideoTrackGroup::AddPreviewMedia(const Time& inStart, const Time& inEnd, const IMediaRef& inMedia)
{
    {
        const Lock lock(GetBackendLock());
        const MF::IRenderableCutlistRef cutlist = GetRenderableCutlist(true);
        if (!cutlist) return;
        if (const IMediaPrivateRef media{inMedia}) media->SetLoadedAsPreview(true);
        mPreviews.Drop();
        FilePreview(*cutlist, inStart, inEnd, inMedia);
        mKnownPreviews.Add(inMedia);
        FileCache::Get()->ClaimFile(GetRootString(), inMedia->GetFilePath(), IFileOwnerRef(inMedia));
    }
    RefreshPreviewStatus();
}

// Under the whole list, and under the segment where it starts, which finds it again after an edit elsewhere.
void VideoTrackGroup::FilePreview(MF::IRenderableCutlist& inCutlist, const Time& inStart, const Time& inEnd,
                                  const IMediaRef& inMedia)
{
    const auto file = [&](const Guid& inContentID, const Time& inFrom, const Time& inTo) {
        const Guid key = MakeVideoPreviewID(inContentID, GetSequenceID(), GetPreviewFormatIdentifier());
        mPreviews.GetCache().AddPreview(key, inFrom, inTo, inMedia, GetRootString());
    };
    file(inCutlist.GetID(), inStart, inEnd);

    MF::CutlistSegment segment;
    if (inCutlist.GetSegmentAtTime(inStart, segment) < 0) return;
    const Time from = std::max(inStart, segment.start) - segment.start + segment.sourceTime;
    const Time to = std::min(inEnd, segment.end) - segment.start + segment.sourceTime;
    const std::uint32_t flags = inCutlist.GetSegmentRenderable(segment.id)->GetFlags();
    if (flags & MF::kSegmentFlag_PreviewBySourceTime) file(segment.id, from, to);
    if (flags & MF::kSegmentFlag_PreviewFromZero) file(segment.id, kelmediatypes::kTime_Zero, to - from);
}

void VideoTrackGroup::GetPreviewMedia(std::vector<IMediaRef>& ioMedia)
{
    const Lock lock(GetBackendLock());
    GetPreviewMediaInRange(kTime_Min, kTime_Max, ioMedia);
}

void VideoTrackGroup::GetPreviewMediaInRange(const Time& inStart, const Time& inEnd, std::vector<IMediaRef>& ioMedia)
{
    if (VideoPreviewCache::Get()->GetCount() == 0) return; // a save need not wait for a cut list
    const MF::IRenderableCutlistRef cutlist = GetRenderableCutlistWithPreviews(true);
    if (!cutlist) return;
    ForEachSegment(*cutlist, inStart, inEnd, [&](const MF::CutlistSegment& inSegment) {
        if (const IMediaRef media = GetPreviewOf(*cutlist, inSegment)) ioMedia.push_back(media);
    });
}

void VideoTrackGroup::GetPreviewIDsInRange(const Time& inStart, const Time& inEnd, std::vector<Guid>& ioIDs)
{
    const MF::IRenderableCutlistRef cutlist = GetRenderableCutlistWithPreviews(true);
    if (!cutlist) return;
    ForEachSegment(*cutlist, inStart, inEnd,
                   [&](const MF::CutlistSegment& inSegment) { ioIDs.push_back(inSegment.id); });
}

void VideoTrackGroup::GetRenderStatus(const Time& inStart, const Time& inEnd, std::vector<RenderStatusRange>& ioRanges)
{
    const MF::IRenderableCutlistRef cutlist = GetRenderableCutlistWithPreviews(true);
    if (!cutlist) return;
    const RenderStatusMap::Steps steps = mRenderStatus.GetSteps(inStart, inEnd);

    Time reached = inStart;
    ForEachSegment(*cutlist, inStart, inEnd, [&](const MF::CutlistSegment& inSegment) {
        if (reached >= inEnd || inSegment.end <= reached) return;
        if (inSegment.start > reached) ioRanges.push_back({reached, inSegment.start, kRenderStatus_Unknown, false});
        reached = std::max(reached, inSegment.start);

        const IMediaRef preview = GetPreviewOf(*cutlist, inSegment);
        const bool isBacked = preview && !preview->IsOffline();
        const Time end = std::min(inSegment.end, inEnd);
        for (auto next = steps.upper_bound(reached); reached < end;) {
            const ORX::UInt32 status = std::prev(next)->second;
            const Time to = next != steps.end() && next->first < end ? next++->first : end;
            const bool isRendered = isBacked && status == kRenderStatus_NeedsRender;
            ioRanges.push_back(
                {std::exchange(reached, to), to, isRendered ? kRenderStatus_RealTime : status, isBacked});
        }
    });
    if (reached < kTime_Max) ioRanges.push_back({reached, kTime_Max, kRenderStatus_Unknown, false});
}

void VideoTrackGroup::UpdateRenderStatus(const std::vector<RenderStatusRange>& inRanges)
{
    TimeSpan changed;
    {
        const Lock lock(GetBackendLock());
        std::vector<RenderStatusRange> ranges = inRanges;
        for (RenderStatusRange& range : ranges) {
            if (range.start >= range.end) continue;
            changed.Widen(range.start, range.end);
            if (range.status == kRenderStatus_RealTime && PendingMediaSearch().HasPendingMediaAt(*this, range.start))
                range.status = kRenderStatus_Unknown;
        }
        mRenderStatus.Merge(ranges);
    }
    if (!changed.IsEmpty()) PostPreviewStatus(changed, true);
}

void VideoTrackGroup::RefreshRTStatus(const Time& inStart, const Time& inEnd)
{
    PostToStation(RefreshRTStatusMessage(this, inStart, inEnd));
}

void VideoTrackGroup::RefreshPreviewStatus() { PostPreviewStatus({kTime_Min, kTime_Max}, false); }

// No edit has happened, so the parents need not know.
void VideoTrackGroup::PostPreviewStatus(const TimeSpan& inRange, bool inIsReported)
{
    ORX::StationUtils::PostMessageToUIThread(
        GetStationName(), PreviewStatusChangedMessage(this, inRange.start, inRange.end, inIsReported));
}

void VideoTrackGroup::PreProcess(PreProcessContext& ioContext)
{
    CollectPreviewItems(ioContext);
    TrackGroup::PreProcess(ioContext);
}

// Those of the pictures as they are now. Nobody knows them without a renderer, nor while a part is missing.
std::optional<KnownPreviews::Keys> VideoTrackGroup::FindPreviewKeys(PreProcessContext& ioContext)
{
    if (ioContext.IsIncomplete(INodeRef(GetSelfReference()))) return std::nullopt;
    MF::IRenderableCutlistRef cutlist;
    KnownPreviews::Keys keys;
    const auto add = [&](const Guid& inContentID) {
        keys.insert(MakeVideoPreviewID(inContentID, GetSequenceID(), GetPreviewFormatIdentifier()));
    };
    const auto find = [&] {
        cutlist = GetRenderableCutlist(true);
        if (!cutlist) return;
        add(cutlist->GetID());
        ForEachSegment(*cutlist, kTime_Min, kTime_Max, [&](const MF::CutlistSegment& inSegment) { add(inSegment.id); });
    };
    return TryToAsk(find) && cutlist ? std::optional(keys) : std::nullopt;
}

// Preview media are in no tree: only the tag that they get here keeps their files when the project is closed.
void VideoTrackGroup::CollectPreviewItems(PreProcessContext& ioContext)
{
    const Lock lock(GetBackendLock());
    if (!mEnablePT) {
        mEnablePT = true;
        Flush(false);
        mEnablePT = false;
    }

    MediaList playing;
    const bool isDrawn = TryToAsk([&] { GetPreviewMedia(playing); });
    if (!isDrawn) playing.clear(); // the work of the user has to be saved, whether or not it can be drawn
    mPreviewItems = mKnownPreviews.CollectNeeded(GetRootString(), playing, [&] { return FindPreviewKeys(ioContext); });
    for (const PreviewMediaSerializerRef& item : mPreviewItems)
        FileCache::Get()->NameInSave(ioContext.GetSave(), item->GetMedia()->GetFilePath());
}

void VideoTrackGroup::SerializePreviewItems(Archive& ar)
{
    if (ar.IsWriting()) {
        const Lock lock(GetBackendLock());
        auto items = std::exchange(mPreviewItems, {});
        return ar.Items("PreviewItems", "PreviewItem", items);
    }
    ar.Items("PreviewItems", "PreviewItem", mPreviewItems);
    // A preview can be rendered again, so a damaged one does not keep the project from opening.
    ar.AfterRead([this] { std::erase_if(mPreviewItems, [](const auto& item) { return !item || !item->IsWhole(); }); });
}

void VideoTrackGroup::LoadPreviewItems(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    if (mPreviewItems.empty()) return;
    mPreviews.GetCache(); // so that it outlives this call
    for (const PreviewMediaSerializerRef& item : std::exchange(mPreviewItems, {})) {
        item->Load(inLoadSupport, ioContext);
        mKnownPreviews.Add(item->GetMedia());
    }
}

} // namespace BE
