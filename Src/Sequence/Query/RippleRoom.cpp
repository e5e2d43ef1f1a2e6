#include "Sequence/Query/RippleRoom.h"

#include <algorithm>

#include "Sequence/Edge.h"
#include "Sequence/Regrouping.h"
#include "Sequence/TrackWalk.h"

namespace BE {

using kelmediatypes::kTime_Max;
using kelmediatypes::TickTime;

namespace {

constexpr bool kKeepEarliest = true;

bool Overlap(const ITrackItem& a, const ITrackItem& b)
{
    return std::max(a.GetStart(), b.GetStart()) < std::min(a.GetEnd(), b.GetEnd());
}

// What begins before the position goes along with a partner that ripples, wherever that lies on its track.
void AddLeads(RippleStarts& ioStarts, const Sequence& inSequence, const TickTime& inPosition)
{
    const auto ripples = [&](const ITrackItem& item) {
        const auto first = ioStarts.find(TrackItemInfo(item));
        return first != ioStarts.end() && first->start <= item.GetStart();
    };
    for (const ClipTrackRef& track : GetUnlockedTracks(inSequence)) {
        const ITrackItemRef lead = track->FindClipAt(inPosition);
        const LinkRef link = lead && !ripples(*lead) ? inSequence.FindLink(lead, true) : nullptr;
        if (link && std::ranges::any_of(link->GetTrackItems(), [&](const ITrackItemRef& partner) {
                return ripples(*partner) && Overlap(*partner, *lead);
            }))
            InsertTrackItemInfo(ioStarts, TrackItemInfo(lead), kKeepEarliest);
    }
}

} // namespace

RippleStarts CollectRippleItems(const Sequence& inSequence, const TickTime& inPosition, bool inSkipItemAtPosition)
{
    RippleStarts starts;
    for (const ClipTrackRef& track : GetUnlockedTracks(inSequence)) {
        const TrackItemTrack& clips = track->GetClipItemTrack();
        const std::size_t staying =
            inSkipItemAtPosition ? clips.CountStartingUpTo(inPosition) : clips.CountStartingBefore(inPosition);
        if (staying == clips.GetStoredItems().size()) continue;

        AddRippleStart(starts, inSequence, clips.GetStoredItems()[staying]);
    }
    AddLeads(starts, inSequence, inPosition);
    return starts;
}

void AddRippleStart(RippleStarts& ioStarts, const Sequence& inSequence, const ITrackItemRef& inFirst)
{
    InsertTrackItemInfo(ioStarts, TrackItemInfo(inFirst), kKeepEarliest);
    if (const LinkRef link = inSequence.FindLink(inFirst, true))
        for (const ITrackItemRef& partner : link->GetTrackItems())
            if (Overlap(*partner, *inFirst)) InsertTrackItemInfo(ioStarts, TrackItemInfo(partner), kKeepEarliest);
}

TickTime GetRippleRoomBefore(const Sequence& inSequence, const TrackItemInfo& inInfo)
{
    if (inInfo.start == kTime_Max) return -kTime_Max;
    const ClipTrackRef track = inSequence.GetTrackOf(inInfo);
    if (track->IsLocked()) return -kTime_Max;
    return -Edge{*track, *track->FindClipAt(inInfo.start), kSequenceTrimType_Head}.Gap();
}

TickTime ClampRippleOffset(const Sequence& inSequence, const RippleStarts& inStarts)
{
    TickTime actualOffset = -kTime_Max;
    for (const TrackItemInfo& start : inStarts)
        actualOffset = std::max(actualOffset, GetRippleRoomBefore(inSequence, start));
    if (HasTrackItems(inSequence, kMediaType_Video)) actualOffset.AlignToFrame(inSequence.GetVideoFrameRate());
    KEL_ENSURE(actualOffset <= kelmediatypes::kTime_Zero);
    return actualOffset;
}

TickTime ComputeRippleDeleteOffset(const Sequence& inSequence, const TickTime& inStart, const TickTime& inEnd)
{
    KEL_REQUIRE(inStart >= kelmediatypes::kTime_Zero);
    KEL_REQUIRE(inEnd > inStart);
    const RippleStarts starts = CollectRippleItems(inSequence, inStart, kSkipItemAtPosition);
    return std::max(inStart - inEnd, ClampRippleOffset(inSequence, starts));
}

TickTime FindFirstEditPosition(const Sequence& inSequence, const TickTime& inStartPosition,
                               const TickTime& inEndPosition, const TrackItemGroup& inGroup)
{
    KEL_REQUIRE(inStartPosition <= inEndPosition);
    TickTime first = inEndPosition;
    for (const ClipTrackRef& track : GetTracksOf(inSequence, inGroup)) {
        const TrackItemTrack::Stretch atStart = track->GetClipItemTrack().FindAt(inStartPosition);
        first = std::min(first, atStart.item ? inStartPosition : atStart.end);
    }
    return first;
}

} // namespace BE
