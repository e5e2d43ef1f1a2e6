#include "Sequence/VideoTrackGroup.h"

#include "BE/Core/BackendLock.h"
#include "BE/Core/MediaTypes.h"
#include "BE/Project/IProject.h"
#include "BE/Project/IProjectSettings.h"
#include "BE/Sequence/ITrackItemGroup.h"
#include "BE/Video/VideoSegmentMessages.h"
#include "Core/PostProcessContext.h"
#include "Sequence/Action/TrackGroupActions.h"
#include "Sequence/Video/OldPixelAspectRatio.h"
#include "Sequence/Video/TrackVideoSegments.h"
#include "Sequence/VideoClipTrack.h"

namespace BE {

using kelmediatypes::FieldType;
using kelmediatypes::kTime_Max;
using kelmediatypes::kTime_Min;

namespace {

constexpr FieldType kProgressive{0};
constexpr FieldType kOldProgressive{4}; // in files only

FieldType GetFieldTypeOfProject(const IProject& inProject)
{
    const FieldType fieldType = inProject.CopyProjectSettings()->GetVideoCompileSettings()->GetVideoFieldType();
    return fieldType == kelmediatypes::kFieldType_Invalid || fieldType == kOldProgressive ? kProgressive : fieldType;
}

} // namespace

ITrackGroupRef CreateVideoTrackGroup(const kelmediatypes::FrameRate& inFrameRate, const ORX::ParamRect& inFrameRect,
                                     const kelmediatypes::PixelAspectRatio& inPixelAspectRatio, FieldType inFieldType)
{
    return VideoTrackGroup::Create(inFrameRate, inFrameRect, inPixelAspectRatio, inFieldType);
}

VideoTrackGroupRef VideoTrackGroup::Create(const kelmediatypes::FrameRate& inFrameRate,
                                           const ORX::ParamRect& inFrameRect,
                                           const PixelAspectRatio& inPixelAspectRatio, FieldType inFieldType)
{
    const auto group = ORX::NewInstance<VideoTrackGroup>();
    group->mFrameRect = inFrameRect;
    group->mPixelAspectRatio = inPixelAspectRatio;
    group->mFieldType = inFieldType;
    group->Initialize(inFrameRate, nullptr);
    return group;
}

ITrackGroupRef VideoTrackGroup::Clone()
{
    const VideoTrackGroupRef copy = Create(GetFrameRate(), mFrameRect, mPixelAspectRatio, mFieldType);
    copy->mEnablePT = mEnablePT;
    copy->CopyFrom(*this);
    const ORX::CriticalSectionLock lock(GetBackendLock());
    copy->mKnownPreviews = mKnownPreviews; // it shows the same
    return copy;
}

VideoTrackGroup::Guid VideoTrackGroup::GetMediaType() const { return kMediaType_Video; }

IVideoSegmentsRef VideoTrackGroup::CreateTrackVideoSegments(ORX::UInt64 inTrackIndex)
{
    return ORX::NewInstance<TrackVideoSegments>(this, inTrackIndex);
}

void VideoTrackGroup::InsertClipTrack(const IClipTrackRef& inTrack, ORX::UInt64 inIndex)
{
    KEL_REQUIRE(inTrack != NULL);
    const VideoClipTrackRef track(inTrack);
    PassFormatTo(*track); // first, since it throws for a track of another kind
    TrackGroup::InsertClipTrack(inTrack, inIndex);
    track->InvalidateCutlistRange(kTime_Min, kTime_Max); // outside a group it heard of no change
    OnTracksChanged();
}

void VideoTrackGroup::RemoveClipTrack(ORX::UInt64 inIndex)
{
    TrackGroup::RemoveClipTrack(inIndex);
    OnTracksChanged();
}

void VideoTrackGroup::PassFormatTo(VideoClipTrack& ioTrack) const
{
    ioTrack.SetFrameRect(mFrameRect);
    ioTrack.SetPixelAspectRatio(mPixelAspectRatio);
    ioTrack.SetFieldType(mFieldType);
}

void VideoTrackGroup::OnTracksChanged()
{
    InvalidateAll();
    SendMessage(SegmentsChangedMessage(this, kelmediatypes::kTime_Zero, kTime_Max));
}

IActionRef VideoTrackGroup::CreateAutoAddTracksAction(const ITrackItemSelectionRef& inSelection)
{
    return CreateAction(VideoTrackGroupAutoAddTracksAction{this, inSelection});
}

void VideoTrackGroup::MapSelectionTracks(const ITrackItemSelectionRef& inSelection, const ORX::ORXUnknownRef&,
                                         ORX::SInt64 inTrackOffset, TrackIndexMap& outIndexMap)
{
    KEL_REQUIRE(inSelection != NULL);
    KEL_REQUIRE(outIndexMap.empty());
    std::vector<ITrackItemRef> items;
    ITrackItemGroupRef(inSelection)->GetItemsOfMediaType(kMediaType_Video, items);
    std::map<ORX::UInt64, ORX::UInt64> targetOfSource;
    for (const ITrackItemRef& item : items) targetOfSource.try_emplace(item->GetTrackIndex());

    const ORX::UInt64 count = GetClipTrackCount();
    const auto isLocked = [&](ORX::UInt64 i) { return i < count && ITrackRef(GetClipTrack(i))->IsLocked(); };
    std::set<ORX::UInt64> targets;
    for (const auto& entry : targetOfSource) {
        // A sum below zero wraps around, and so stands for a new track like one above the last.
        ORX::UInt64 target = std::min(entry.first + ORX::UInt64(inTrackOffset), count);
        while (isLocked(target) || targets.contains(target)) ++target;
        targets.insert(target);
    }

    // The tracks keep their order.
    auto target = targets.begin();
    for (auto& entry : targetOfSource) entry.second = *target++;
    for (const ITrackItemRef& item : items)
        outIndexMap.emplace_hint(outIndexMap.end(), TrackItemInfo(item), targetOfSource[item->GetTrackIndex()]);
}

void VideoTrackGroup::NotifyChanged(const ITrackRef& inTrack, const Time& inStart, const Time& inEnd)
{
    TrackGroup::NotifyChanged(inTrack, inStart, inEnd);
    TimeSpan range{kTime_Min, kTime_Max};
    if (const VideoClipTrackRef track{inTrack}) {
        track->InvalidateCutlistRange(inStart, inEnd);
        range = {inStart, inEnd};
        track->ExpandChangedRange(range.start, range.end);
    }
    InvalidateRange(range.start, range.end);
    SendMessage(SegmentsChangedMessage(this, range.start, range.end));
}

MF::IRenderableCutlistRef VideoTrackGroup::GetRenderableCutlist(bool)
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    Flush(false);
    if (mPending.IsEmpty()) return mCutlist;

    const TimeSpan range = mCutlist ? mPending : TimeSpan{kTime_Min, kTime_Max};
    const auto factory = MF::GetCutlistFactory();
    if (!factory ||
        factory->UpdateTrackGroupCutlist(GetSelfReference(), range.start, range.end, mCutlist, mCutlist) < 0)
        mCutlist = nullptr;
    mPending = {};
    mPreviews.Drop();
    return mCutlist;
}

void VideoTrackGroup::PostProcess(PostProcessContext& ioContext)
{
    if (ioContext.MarkVisited(GetSelfReference())) return;
    TrackGroup::PostProcess(ioContext);
    for (const PreviewMediaSerializerRef& item : mPreviewItems) item->PostProcess(ioContext);
}

void VideoTrackGroup::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    KEL_REQUIRE(inLoadSupport != NULL);
    if (ioContext.MarkVisitedAndStep(GetSelfReference())) return;
    TrackGroup::PostLoad(inLoadSupport, ioContext);
    if (mLacksFieldType) mFieldType = GetFieldTypeOfProject(*inLoadSupport->GetProject());
    if (mHasOldPixelAspectRatio) CorrectOldPixelAspectRatio(mPixelAspectRatio, *inLoadSupport);
    for (const IClipTrackRef& track : GetClipTracks()) PassFormatTo(*VideoClipTrackRef(track));
    LoadPreviewItems(inLoadSupport, ioContext);
}

void VideoTrackGroup::Serialize(Archive& ar)
{
    if (ar.IsReading()) {
        mLacksFieldType = ar.Version() < 5;
        mHasOldPixelAspectRatio = ar.StoredVersion() < 7;
    }
    SerializePart(ar);
    ar.Value("FrameRect", mFrameRect);
    ar.Value("PixelAspectRatio", mPixelAspectRatio);
    if (ar.Version() >= 4) ar.Value("EnablePT", mEnablePT);
    if (ar.Version() >= 5) SerializeFieldType(ar);
    if (ar.Version() >= 8) SerializePreviewItems(ar);
    ar.AfterRead([this] { InvalidateAll(); }); // nothing has been drawn yet
}

void VideoTrackGroup::SerializeFieldType(Archive& ar)
{
    const bool isThere = ar.Value("FieldType", mFieldType);
    if (ar.IsReading() && (!isThere || mFieldType == kOldProgressive)) mFieldType = kProgressive;
}

} // namespace BE
