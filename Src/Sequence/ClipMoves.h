#pragma once
#include <span>

#include "Sequence/Edge.h"
#include "Sequence/TrackWalk.h"

// What a roll, a slide or a slip does to the clips of one track. The edit carries it out, and its query shows it.
namespace BE {

// Which of three things move along the time line by the offset of the edit. Where an end and the media part company,
// the in or the out point changes.
struct ClipMove {
    ClipTrackItemRef clip;
    bool start = false, end = false, media = false;
};
using ClipMoves = std::vector<ClipMove>; // in the order of time, each clip once

// Clips that touch.
struct Run {
    ClipTrack& track;
    std::span<const ClipTrackItemRef> clips;

    Edge Head() const { return {track, *clips.front(), kSequenceTrimType_Head}; }
    Edge Tail() const { return {track, *clips.back(), kSequenceTrimType_Tail}; }
};
std::vector<Run> CollectSlipSlideRuns(ClipTrack& inTrack, const ClipItems& inClips);

ClipMoves PlanRoll(const Edge& inEdge);
ClipMoves PlanSlide(ClipTrack& inTrack, const ClipItems& inClips);
ClipMoves PlanSlip(ClipTrack& inTrack, const ClipItems& inClips);

} // namespace BE
