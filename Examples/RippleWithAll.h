#pragma once
#include "BE/Sequence/ISequence.h"

// A ripple moves the clips alone. This takes the markers and the automation (the recorded moves of the faders) along,
// in the same step of undo, and the markers and chapter points of a disc. Markers and automation inside a removed piece
// are removed, too. If the piece was the end of the film, they stay.
//
// Use it only for ripples that move the whole film. Markers, submixes and the master track move along even if only one
// track does.
//
// A gap closes only as far as every track has room, so nobody knows beforehand how far the film will move. This is an
// action of the host's own, which looks when it has moved.
//
// mFrom is where the part begins that moves, as it is before the edit:
//     insert              where the new clips begin
//     delete              the end of the deleted pictures; at the end of the film, that of all deleted clips
//     extract             the end of the range
//     trim of a tail      the end of the clip
//     trim of a head      the start of the clip; if it gets shorter, the first picture that stays
struct RippleWithAll {
    BE::ISequenceRef mSequence;
    BE::IActionRef mRipple;        // an insert, a delete, an extract or a trim
    kelmediatypes::TickTime mFrom; // see above

    void Commit(BE::ITransaction& transaction) const;
};
