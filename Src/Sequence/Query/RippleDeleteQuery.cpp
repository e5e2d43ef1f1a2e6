// What the editor can tell about a removal before it is made.
#include <algorithm>

#include "Sequence/Query/RippleRoom.h"
#include "Sequence/TrackWalk.h"

namespace BE {

using kelmediatypes::kTime_Zero;
using kelmediatypes::TickTime;

namespace {

// There is a gap before the clip, or there will be one when the selection has gone, or the clip goes itself.
bool WillHaveRoom(const Sequence& inSequence, const TrackItemGroup& inSelection, const TrackItemInfo& inClip)
{
    if (GetRippleRoomBefore(inSequence, inClip) < kTime_Zero) return true;
    const ClipTrackRef track = inSequence.GetTrackOf(inClip);
    const auto goes = [&](const ITrackItemRef& clip) { return clip && inSelection.FindItem(clip); };
    return goes(track->FindClipEndingAt(inClip.start)) || goes(track->FindClipAt(inClip.start));
}

// What the selection covers of a stretch on one track, and the whole of the first gap that reaches into it.
TickTime GetRoomOnTrack(const ClipTrack& inTrack, const TrackItemGroup& inSelection, const CoverageRange& inStretch)
{
    TickTime room;
    bool hasSeenGap = false;
    for (TickTime position = inStretch.start; position < inStretch.end;) {
        const auto [item, start, end] = inTrack.GetClipItemTrack().FindAt(position);
        if (item && inSelection.FindItem(item).Get() == item)
            room += std::min(end, inStretch.end) - position;
        else if (!item && !std::exchange(hasSeenGap, true))
            room += end - start;
        position = end;
    }
    return room;
}

} // namespace

SequenceResult SequenceEditor::QueryRippleDelete(const ITrackItemSelectionRef& inSelection, bool inCheckRipple)
{
    const SequenceRef sequence = GetSequence();
    const TrackItemGroupRef selection(inSelection);
    const UnlockedTrackItemFilter isUnlocked{sequence};
    if (selection->GetItemCount() == 0) return kSequenceResult_InvalidSelection;
    if (!selection->AnyItemMatches(isUnlocked)) return kSequenceResult_LockedObject;
    if (!inCheckRipple) return kSequenceResult_Ok;

    const auto canClose = [&](const CoverageRange& stretch) {
        return std::ranges::all_of(
            CollectRippleItems(*sequence, stretch.start, kSkipItemAtPosition),
            [&](const TrackItemInfo& clip) { return WillHaveRoom(*sequence, *selection, clip); });
    };
    std::vector<CoverageRange> stretches;
    selection->GetCoverage(isUnlocked, stretches);
    return std::any_of(stretches.rbegin(), stretches.rend(), canClose) ? kSequenceResult_Ok : kSequenceResult_NoRipple;
}

void SequenceEditor::GetRippleDeleteOffsets(const ITrackItemSelectionRef& inSelection,
                                            std::vector<std::pair<Time, Time>>& ioOffsets)
{
    const SequenceRef sequence = GetSequence();
    const TrackItemGroupRef selection(inSelection);
    std::vector<CoverageRange> stretches;
    selection->GetCoverage(stretches);
    for (const CoverageRange& stretch : stretches) {
        Time room = stretch.end - stretch.start;
        for (const auto& [mediaType, trackGroup] : sequence->GetTrackGroups())
            for (const IClipTrackRef& track : trackGroup->GetClipTracks())
                room = std::min(room, GetRoomOnTrack(*ClipTrackRef(track), *selection, stretch));
        ioOffsets.emplace_back(stretch.start, -room);
    }
}

} // namespace BE
