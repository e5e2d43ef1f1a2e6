#pragma once
#include "Sequence/ClipTrack.h"
#include "Sequence/Regrouping.h"
#include "Sequence/Sequence.h"

// A clip that is cut in two stays in its link and its group as the first piece. The second is a new item, and these
// lists name it by the place that it is going to have.
namespace BE {

// What an edit takes out of one unlocked track. A razor takes nothing: it ends where it starts.
struct Cut {
    ClipTrackRef track;
    kelmediatypes::TickTime start, end;
};
using Cuts = std::vector<Cut>; // one for a track at most

enum class Piece { kFirst, kSecond };

// For each link of which two or more clips are going to be split: that piece of each.
TrackItemInfoList CollectLinkRegroupingInfo(const Sequence& inSequence, const Cuts& inCuts, Piece inPiece);

// For each group of which a clip is going to be split: all members, and those pieces.
TrackItemInfoList CollectGroupRegroupingInfo(const Sequence& inSequence, const Cuts& inCuts, Piece inPiece);

} // namespace BE
