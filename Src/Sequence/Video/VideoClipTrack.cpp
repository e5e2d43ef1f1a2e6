#include "Sequence/VideoClipTrack.h"

#include "BE/Core/BackendLock.h"
#include "BE/Core/MediaTypes.h"
#include "Component/VideoFilterComponent.h"
#include "Core/PostProcessContext.h"
#include "Sequence/VideoClipTrackItem.h"
#include "Sequence/VideoTransitionTrackItem.h"

namespace BE {

namespace {

VideoClipTrackItemRef AsVideoClip(TrackItem* inItem) { return VideoClipTrackItemRef(TrackItemRef(inItem)); }

} // namespace

VideoClipTrack::VideoClipTrack() : ClipTrack(kMediaType_Video, "VideoClipTrack") {}

ITrackRef VideoClipTrack::Clone()
{
    const auto copy = ORX::NewInstance<VideoClipTrack>();
    copy->mFrameRect = mFrameRect;
    copy->mPixelAspectRatio = mPixelAspectRatio;
    copy->CopyFrom(*this);
    return copy;
}

void VideoClipTrack::RemapCopiedItems(const ORX::InterfaceRef<ITrackItemGroup>& inCopiedItems,
                                      const ISequenceRef& inSequence)
{
    ClipTrack::RemapCopiedItems(inCopiedItems, inSequence);
    for (TrackItem* const item : GetClipItemTrack().GetStoredItems()) {
        const IComponentChainRef chain = AsClip(item).GetComponentChain();
        for (std::size_t i = 0; i < chain->GetComponentCount(); ++i)
            if (const VideoFilterComponentRef effect{chain->GetComponent(i)}) effect->SetSequence(inSequence, false);
    }
    for (TrackItem* const item : GetTransitionItemTrack().GetStoredItems())
        if (const VideoTransitionTrackItemRef transition{TrackItemRef(item)}) transition->SetSequence(inSequence);
}

void VideoClipTrack::SetFieldType(kelmediatypes::FieldType inFieldType)
{
    mFieldType = inFieldType;
    for (TrackItem* const item : GetClipItemTrack().GetStoredItems()) AsVideoClip(item)->SetFieldType(inFieldType);
}

void VideoClipTrack::AddItem(const ITrackItemRef& inItem)
{
    ClipTrack::AddItem(inItem);
    const VideoClipTrackItemRef clip(inItem);
    if (!clip) return;
    clip->SetFieldType(mFieldType);
    clip->InvalidateAll(); // off a track it heard of no change
}

// To whole clips with their transitions, and to whole gaps. A range that has been widened before may begin below zero.
void VideoClipTrack::ExpandChangedRange(Time& ioStart, Time& ioEnd) const
{
    using kelmediatypes::kTime_Zero;
    const ORX::CriticalSectionLock lock(GetTrackLock());
    const TrackItemTrack& clips = GetClipItemTrack();
    if (ioStart >= kTime_Zero) {
        const TrackItemTrack::Stretch first = clips.FindAt(ioStart);
        ioStart = !first.item && first.start == kTime_Zero ? kelmediatypes::kTime_Min : first.start;
    }
    if (ioEnd > kTime_Zero) ioEnd = clips.FindAt(ioEnd - Time::TicksToTime(1)).end;
    ClipTrack::ExpandChangedRange(ioStart, ioEnd);
}

void VideoClipTrack::NotifyItemChanged(const ITrackItemRef& inItem)
{
    ClipTrack::NotifyItemChanged(inItem);
    InvalidateCutlistRange(inItem->GetStart(), inItem->GetEnd());
}

void VideoClipTrack::OnItemsShifted(Items inClips, Items inTransitions)
{
    if (inClips.empty()) return;
    InvalidateCutlistRange(inClips.front()->GetStart(), inClips.back()->GetEnd());
    if (inTransitions.empty()) return;
    for (TrackItem* const item : inClips)
        if (AsClip(item).HasTransitions())
            if (const VideoClipTrackItemRef clip = AsVideoClip(item)) clip->InvalidateAll();
}

void VideoClipTrack::InvalidateCutlistRange(Time inStart, Time inEnd)
{
    const ORX::CriticalSectionLock lock(GetTrackLock());
    ExpandChangedRange(inStart, inEnd);
    mDirty.Widen(inStart, inEnd);
}

// The factory enters nested sequences, which take the backend lock, so that one comes first.
MF::IRenderableCutlistRef VideoClipTrack::GetRenderableCutlist(bool)
{
    const ORX::CriticalSectionLock backendLock(GetBackendLock());
    const ORX::CriticalSectionLock lock(GetTrackLock());
    if (mCutlist && mDirty.IsEmpty()) return mCutlist;

    const TimeSpan range = mCutlist ? mDirty : TimeSpan{kelmediatypes::kTime_Min, kelmediatypes::kTime_Max};
    const auto factory = MF::GetCutlistFactory();
    if (!factory || factory->UpdateClipTrackCutlist(GetSelfReference(), range.start, range.end, mCutlist, mCutlist) < 0)
        mCutlist = nullptr;
    mDirty = {};
    return mCutlist;
}

MF::IRenderableCutlistRef VideoClipTrack::GetRenderableCutlistWithPreviews(bool inCreate)
{
    return GetRenderableCutlist(inCreate);
}

MF::IRenderableCutlistRef VideoClipTrack::GetRenderableCutlistWithMatchingPreviews(bool inCreate)
{
    return GetRenderableCutlist(inCreate);
}

void VideoClipTrack::PostProcess(PostProcessContext& ioContext)
{
    if (!ioContext.MarkVisited(GetSelfReference())) ClipTrack::PostProcess(ioContext);
}

void VideoClipTrack::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    KEL_REQUIRE(inLoadSupport != NULL);
    if (!ioContext.MarkVisitedAndStep(GetSelfReference())) ClipTrack::PostLoad(inLoadSupport, ioContext);
}

} // namespace BE
