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

// For each link of which clips are going to be split: that piece of each. Clips that begin behind the cut go with the
// second pieces, as the picture does when its sound leads:
//     |  sound  |  ->  | s | sound |
//       |picture|          |picture|
TrackItemInfoList CollectLinkRegroupingInfo(const Sequence& inSequence, const Cuts& inCuts, Piece inPiece);

// Takes the clips that begin behind the cut out of the links of the first pieces.
void UnlinkFollowers(ITransaction& transaction, const SequenceRef& inSequence, const Cuts& inCuts);

// For each group of which a clip is going to be split: all members, and those pieces.
TrackItemInfoList CollectGroupRegroupingInfo(const Sequence& inSequence, const Cuts& inCuts, Piece inPiece);

} // namespace BE
