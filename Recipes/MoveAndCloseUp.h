#pragma once
#include "BE/Editing.h"

namespace Recipes {

// A part of the film goes to another place, and the gap closes. All three are times in the film as it is before. What
// begins and ends in the part goes along: titles, sound and notes. A shot that runs across one of the three times is
// cut there. A song goes along with two thirds of its pictures, and a chapter with most of it, if that is its
// beginning. Somebody who speaks on into a photo that goes is seen for longer instead, and the film gets longer.
//
// Dissolves at these times are lost. The automation of the tracks goes along.
struct MoveAndCloseUp {
    BE::ISequenceRef mSequence;
    kelmediatypes::TickTime mStart, mEnd, mPlace;
    std::vector<BE::ITrackRef> mAlong = {}; // these are cut, too, such as speech without pictures

    void Commit(BE::ITransaction& transaction) const;
};

} // namespace Recipes
