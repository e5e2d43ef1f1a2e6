#include "Sequence/Query/TrimQueries.h"

#include "Sequence/ClipMoves.h"
#include "Sequence/FrameGrid.h"
#include "Sequence/Query/AddQuery.h"

namespace BE {

using kelmediatypes::kTime_Max;
using kelmediatypes::kTime_Zero;
using kelmediatypes::TickTime;

namespace {

// Played backwards, a source that still grows begins with the part that is not there yet.
TickTime PresentHandle(const Edge& inEdge)
{
    const IClipRef clip = inEdge.item.GetClip();
    if (!inEdge.IsHead() || !clip->GetPlayBackwards()) return inEdge.Handle();
    const TickTime missing = std::max(clip->GetSourceDuration() - clip->GetCurrentSourceDuration(), kTime_Zero);
    return std::max(inEdge.Handle() - missing, kTime_Zero);
}

TickTime BothHandles(const Edge& inEdge) { return std::min(inEdge.Handle(), inEdge.TransitionHandle()); }

// How far what lies beyond the edge gives way.
TickTime RoomBeyond(const Edge& inEdge, TickTime inFrame)
{
    const std::optional<Edge> facing = inEdge.Facing();
    return facing ? facing->Spare(inFrame) : inEdge.Gap();
}

// The function gets the end of each run that points the way of the offset, and the other one.
template <class RoomOf>
TickTime FindLeastRoomOfRuns(ClipTrack& inTrack, const ClipItems& inClips, TickTime inOffset, RoomOf inRoomOf)
{
    TickTime room = kTime_Max;
    for (const Run& run : CollectSlipSlideRuns(inTrack, inClips))
        room =
            std::min(room, inOffset > kTime_Zero ? inRoomOf(run.Tail(), run.Head()) : inRoomOf(run.Head(), run.Tail()));
    return room;
}

} // namespace

TrimQuery::TrimQuery(const SequenceRef& inSequence, const TrackItemGroupRef& inSelection, const Time& inRequest,
                     const kelcore::utility::Guid& inMediaType)
    : mSequence(inSequence), mSelection(inSelection), mRequest(inRequest),
      mMediaType(inSelection->ContainsMediaType(kMediaType_Video) ? kMediaType_Video : inMediaType)
{}

TickTime TrimQuery::GetFrame() const { return TickTime(1, GetTrackGroupFrameRate(mSequence, mMediaType)); }

// Without a clip there is no room.
template <class RoomOf>
TickTime TrimQuery::FindLeastRoom(RoomOf inRoomOf) const
{
    std::optional<TickTime> room;
    ForEachTrack(*mSequence, *mSelection, [&](ClipTrack& track, const ClipItems& clips) {
        room = std::min(room.value_or(kTime_Max), inRoomOf(track, clips));
    });
    return room.value_or(kTime_Zero);
}

// Aligning may go beyond the room, or turn the offset round to where no room was looked for.
template <class Align>
TickTime TrimQuery::Limit(TickTime inRoom, Align inAlign) const
{
    const TickTime lowest = mRequest < kTime_Zero ? -inRoom : kTime_Zero;
    const TickTime highest = mRequest > kTime_Zero ? inRoom : kTime_Zero;
    const TickTime offset = std::clamp(mRequest, lowest, highest);
    if (offset == kTime_Zero || mMediaType == kMediaType_Any) return offset;

    const TickTime aligned = inAlign(offset), allowed = std::clamp(aligned, lowest, highest);
    return allowed == aligned ? aligned : AlignTimeToMediaFrame(mSequence, allowed, mMediaType);
}

// The outermost edge lands on a frame. Where it does not move, or is sound beside video, the offset is whole frames.
TickTime TrimQuery::AlignTrimOffset(SequenceTrimType inSide, TickTime inOffset, bool inRipple) const
{
    if (inSide == kSequenceTrimType_Head)
        return inRipple ? RoundTimeToMediaFrame(mSequence, inOffset, mMediaType)
                        : AlignStartOffset(mSequence, *mSelection, inOffset, mMediaType);

    const ITrackItemRef& last = *std::ranges::max_element(mSelection->GetTrackItems(), {},
                                                          [](const ITrackItemRef& item) { return item->GetEnd(); });
    if (last->GetMediaType() != kMediaType_Video && mSelection->ContainsMediaType(kMediaType_Video))
        return RoundTimeToMediaFrame(mSequence, inOffset, mMediaType);
    return AlignOffset(mSequence, last->GetEnd(), inOffset, mMediaType);
}

TickTime TrimQuery::QueryTrimOffset(SequenceTrimType inSide, const TrimOptions& inOptions, bool inIgnoreTailMedia) const
{
    const TickTime room = FindLeastRoom([&](ClipTrack& track, const ClipItems& clips) {
        const Edge edge{track, *clips.front(), inSide};
        if (edge.Outward(mRequest) <= kTime_Zero) return edge.Spare(GetFrame());

        const TickTime free = inOptions.ripple ? kTime_Max : edge.Gap();
        if (inOptions.ignoreMedia) return free;
        return std::min({free, inIgnoreTailMedia && !edge.IsHead() ? kTime_Max : PresentHandle(edge),
                         inOptions.ripple && inOptions.limitByTransitions ? edge.TransitionHandle() : kTime_Max});
    });
    return Limit(room, [&](TickTime offset) { return AlignTrimOffset(inSide, offset, inOptions.ripple); });
}

TickTime TrimQuery::ComputeLegalRollOffset(SequenceTrimType inSide, bool inCheckTransitions) const
{
    const auto handleOf = [&](const Edge& edge) { return inCheckTransitions ? BothHandles(edge) : edge.Handle(); };
    const TickTime room = FindLeastRoom([&](ClipTrack& track, const ClipItems& clips) {
        const Edge edge{track, *clips.front(), inSide};
        if (edge.Outward(mRequest) > kTime_Zero) return std::min(handleOf(edge), RoomBeyond(edge, GetFrame()));
        const std::optional<Edge> facing = edge.Facing();
        return std::min(edge.Spare(GetFrame()), facing ? handleOf(*facing) : kTime_Max);
    });
    return Limit(room, [&](TickTime offset) { return AlignTrimOffset(inSide, offset, false); });
}

TickTime TrimQuery::QuerySlipOffset() const
{
    const TickTime room = FindLeastRoom([&](ClipTrack& track, const ClipItems& clips) {
        return FindLeastRoomOfRuns(track, clips, mRequest, [&](const Edge& ahead, const Edge& behind) {
            const bool isOneClip = &ahead.item == &behind.item;
            return std::min(BothHandles(behind), isOneClip ? kTime_Max : ahead.Spare(GetFrame()));
        });
    });
    return Limit(room, [&](TickTime offset) { return AlignTimeToMediaFrame(mSequence, offset, mMediaType); });
}

TickTime TrimQuery::QuerySlideOffset() const
{
    const TickTime room = FindLeastRoom([&](ClipTrack& track, const ClipItems& clips) {
        return FindLeastRoomOfRuns(track, clips, mRequest, [&](const Edge& ahead, const Edge& behind) {
            const std::optional<Edge> follower = behind.Facing();
            return std::min(follower ? BothHandles(*follower) : kTime_Max, RoomBeyond(ahead, GetFrame()));
        });
    });
    return Limit(room, [&](TickTime offset) { return AlignStartOffset(mSequence, *mSelection, offset, mMediaType); });
}

} // namespace BE
