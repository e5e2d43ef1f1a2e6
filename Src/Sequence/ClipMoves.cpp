/*
 * Plans which ends and which media move in a roll, a slide or a slip, without changing a clip.
 * Slides and slips first split the given clips into runs that touch, then deal with the neighbours
 * of each run or the cuts inside it. The clips must come in the order of time and outlive the
 * runs, whose spans point into them.
 */
#include "Sequence/ClipMoves.h"

namespace BE {

namespace {

ClipMove MoveOf(const Edge& inEdge)
{
    return {.clip = &inEdge.item, .start = inEdge.IsHead(), .end = !inEdge.IsHead()};
}

} // namespace

std::vector<Run> CollectSlipSlideRuns(ClipTrack& inTrack, const ClipItems& inClips)
{
    std::vector<Run> runs;
    auto first = inClips.begin();
    for (auto clip = first; clip != inClips.end(); ++clip) {
        const auto next = clip + 1;
        // Clips at 0 to 5, 5 to 8 and 10 to 12 give two runs, the first with two clips.
        if (next == inClips.end() || (*next)->GetStart() != (*clip)->GetEnd())
            runs.push_back({inTrack, {std::exchange(first, next), next}});
    }
    return runs;
}

ClipMoves PlanRoll(const Edge& inEdge)
{
    ClipMoves moves{MoveOf(inEdge)};
    if (const auto facing = inEdge.Facing())
        moves.insert(inEdge.IsHead() ? moves.begin() : moves.end(), MoveOf(*facing));
    return moves;
}

ClipMoves PlanSlide(ClipTrack& inTrack, const ClipItems& inClips)
{
    ClipMoves moves;
    for (const Run& run : CollectSlipSlideRuns(inTrack, inClips)) {
        if (const auto previous = run.Head().Facing()) {
            // A single clip left between two runs is the next of one and the previous of the
            // other. Its entry then gains its second end, which keeps the clip in the list once.
            const bool followsLastRun = !moves.empty() && moves.back().clip.Get() == &previous->item;
            if (followsLastRun)
                moves.back().end = true;
            else
                moves.push_back(MoveOf(*previous));
        }
        for (const ClipTrackItemRef& clip : run.clips)
            moves.push_back({.clip = clip, .start = true, .end = true, .media = true});
        if (const auto next = run.Tail().Facing()) moves.push_back(MoveOf(*next));
    }
    return moves;
}

ClipMoves PlanSlip(ClipTrack& inTrack, const ClipItems& inClips)
{
    ClipMoves moves;
    // The outer ends of a run stay while the cuts inside it move: of three clips the first moves
    // its end, the second both ends and the last its start. A lone clip moves just its media.
    for (const Run& run : CollectSlipSlideRuns(inTrack, inClips))
        for (std::size_t i = 0; i < run.clips.size(); ++i)
            moves.push_back({.clip = run.clips[i], .start = i > 0, .end = i + 1 < run.clips.size(), .media = true});
    return moves;
}

} // namespace BE
