#include "CutlistFactory.h"

#include <algorithm>
#include <bit>
#include <set>

#include "BE/Clip/IChildClip.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Media/IMedia.h"
#include "BE/Sequence/ITrackGroup.h"
#include "ORX/Hash.h"

using kelcore::utility::Guid;
using kelmediatypes::TickTime;
using namespace BE;

namespace {

class Segment final : public MF::ISegmentRenderable, public MF::IPreviewRenderable {
    ORX_OBJECT(Segment, MF::ISegmentRenderable, MF::IPreviewRenderable)
public:
    explicit Segment(const ORX::ORXUnknownRef& inRender) : mRender(inRender) {}
    std::uint32_t GetFlags() override { return MF::kSegmentFlag_PreviewFromZero; }
    ORX::ORXUnknownRef GetPreviewMedia() override { return mRender; }

private:
    const ORX::ORXUnknownRef mRender; // empty when it has to be drawn
};

// The same for the same pictures, so that a render is found again after an edit elsewhere, an undo or a load. A real
// renderer adds whatever else it draws, such as effects and nested sequences.
Guid IdentifyWhatIsSeen(const ITrackGroup::ClipTrackList& inTracks, const TickTime& inStart, const TickTime& inEnd)
{
    ORX::MixHash hash;
    const auto add = [&](const TickTime& inTime) { hash.Add(&inTime, sizeof inTime); };
    add(inEnd - inStart);
    for (const IClipTrackRef& track : inTracks)
        for (const TrackItemType type : {kTrackItemType_Clip, kTrackItemType_Transition}) {
            const ITrackItemRef item = track->GetItemAt(type, inStart);
            if (item->GetType() == kTrackItemType_Empty) continue;
            add(inStart - item->GetStart());
            const IClipTrackItemRef shot(item);
            if (!shot) continue;
            const IClipRef clip = shot->GetChildClip()->GetClip();
            add(clip->GetInPoint());
            const IMediaContentRef footage(clip->GetContent());
            if (!footage) continue;
            MF::BinaryData version;
            footage->GetMedia()->GetModificationState(version);
            hash.Add(version.data(), version.size());
        }
    return Guid(std::bit_cast<kelcore::utility::GUIDData>(hash));
}

// A segment begins wherever a clip or a transition begins or ends.
class Segments final : public MF::IRenderableCutlist {
    ORX_OBJECT(Segments, MF::IRenderableCutlist)
public:
    explicit Segments(const ITrackGroup::ClipTrackList& inTracks)
    {
        std::set<TickTime> edges;
        for (const IClipTrackRef& track : inTracks)
            for (const TrackItemType type : {kTrackItemType_Clip, kTrackItemType_Transition}) {
                IClipTrack::ItemList items;
                track->GetItems(type, items);
                for (const ITrackItemRef& item : items) edges.insert(item->GetStart()); // gaps are items too
            }
        TickTime start;
        for (const TickTime& end : edges)
            if (end > start) {
                mSegments.push_back({start, end, start, IdentifyWhatIsSeen(inTracks, start, end)});
                start = end;
            }
    }

    Guid GetID() override { return mID; }

    ORX::Result GetSegment(std::uint32_t inIndex, MF::CutlistSegment& outSegment) override
    {
        if (inIndex >= mSegments.size()) return ORX::kResult_Failure;
        outSegment = mSegments[inIndex];
        return ORX::kResult_Success;
    }

    ORX::Result GetSegmentAtTime(const TickTime& inTime, MF::CutlistSegment& outSegment) override
    {
        const auto found = std::ranges::upper_bound(mSegments, inTime, {}, &MF::CutlistSegment::end);
        return GetSegment(std::uint32_t(found - mSegments.begin()), outSegment);
    }

    MF::ISegmentRenderableRef GetSegmentRenderable(const Guid&) override
    {
        return ORX::NewInstance<Segment>(/*render*/ nullptr);
    }

private:
    const Guid mID = Guid::CreateUnique();
    std::vector<MF::CutlistSegment> mSegments;
};

class SegmentsWithRenders final : public MF::IRenderableCutlist {
    ORX_OBJECT(SegmentsWithRenders, MF::IRenderableCutlist)
public:
    SegmentsWithRenders(const MF::IRenderableCutlistRef& inSegments, const CutlistFactory::Previews& inRenders)
        : mSegments(inSegments), mRenders(inRenders)
    {}

    Guid GetID() override { return mSegments->GetID(); }
    ORX::Result GetSegment(std::uint32_t inIndex, MF::CutlistSegment& outSegment) override
    {
        return mSegments->GetSegment(inIndex, outSegment);
    }
    ORX::Result GetSegmentAtTime(const TickTime& inTime, MF::CutlistSegment& outSegment) override
    {
        return mSegments->GetSegmentAtTime(inTime, outSegment);
    }
    MF::ISegmentRenderableRef GetSegmentRenderable(const Guid& inSegmentID) override
    {
        const auto found = mRenders.find(inSegmentID);
        return found == mRenders.end() ? mSegments->GetSegmentRenderable(inSegmentID)
                                       : ORX::NewInstance<Segment>(found->second.back().media);
    }

private:
    const MF::IRenderableCutlistRef mSegments;
    const CutlistFactory::Previews mRenders;
};

} // namespace

ORX::Result CutlistFactory::UpdateTrackGroupCutlist(Object inTrackGroup, const Time&, const Time&, Cutlist,
                                                    Cutlist& outCutlist)
{
    outCutlist = ORX::NewInstance<Segments>(ITrackGroupRef(inTrackGroup)->GetClipTracks());
    return ORX::kResult_Success;
}

ORX::Result CutlistFactory::UpdateClipTrackCutlist(Object inClipTrack, const Time&, const Time&, Cutlist,
                                                   Cutlist& outCutlist)
{
    outCutlist = ORX::NewInstance<Segments>(std::vector{IClipTrackRef(inClipTrack)});
    return ORX::kResult_Success;
}

ORX::Result CutlistFactory::CreateCutlistWithPreviews(const Cutlist& inCutlist, const Previews& inPreviews,
                                                      Cutlist& outCutlist)
{
    outCutlist = ORX::NewInstance<SegmentsWithRenders>(inCutlist, inPreviews);
    return ORX::kResult_Success;
}
