#include "CutlistFactory.h"

#include <algorithm>
#include <set>

#include "BE/Sequence/ITrackGroup.h"

using kelcore::utility::Guid;
using kelmediatypes::TickTime;
using namespace BE;

namespace {

class Segment final : public MF::ISegmentRenderable {
    ORX_OBJECT(Segment, MF::ISegmentRenderable)
public:
    std::uint32_t GetFlags() override { return MF::kSegmentFlag_PreviewBySourceTime; }
};

// A segment begins wherever a clip or a transition begins or ends. Its ID is new each time. A real renderer hashes all
// that is seen there, so that a preview outlives the edits that do not touch it.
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
                mSegments.push_back({start, end, start, Guid::CreateUnique()});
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

    MF::ISegmentRenderableRef GetSegmentRenderable(const Guid&) override { return ORX::NewInstance<Segment>(); }

private:
    const Guid mID = Guid::CreateUnique();
    std::vector<MF::CutlistSegment> mSegments;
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
