#pragma once
#include "Companions.h"

namespace Recipes {

// A ripple moves the clips alone. This takes the notes, the chapters and the automation along, in the same step of
// undo, and keeps titles and sounds of a group on their pictures: see Companions.h.
//
// Use it only for ripples that move the whole film. It throws if there would be more black on the lowest track, or if
// the picture or the sound of a shot would move alone. When the user inserts empty time, he wants the black.
struct RippleWithAll {
    BE::ISequenceRef mSequence;
    BE::IActionRef mRipple;        // an insert, a delete, an extract or a trim
    kelmediatypes::TickTime mFrom; // in the film as it was: where something new begins, or the end of what goes
    bool mIsBlackWanted = false;
    // If you leave it out, the end of the film tells how far the part moves, and songs are cut as the ripple does it.
    std::optional<Change> mChange = {};
    bool mAreSongsParted = false; // by speech or a card that comes in. Otherwise two that meet still do.

    void Commit(BE::ITransaction& transaction) const;
};

// Such a ripple: the film opens. Everything moves away, and nothing is cut.
BE::IActionRef MakeRoom(const BE::ISequenceRef& inSequence, const kelmediatypes::TickTime& inStart,
                        const kelmediatypes::TickTime& inEnd);

} // namespace Recipes
