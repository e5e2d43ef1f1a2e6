#pragma once
#include "BE/Editing.h"

namespace Recipes {

struct Beside { // what he meets at the cut after the edit: a speaker, or the next chapter or song
    bool before, behind;
};

// Where somebody is heard across a cut, he is seen until his words end, and the answer is the new time of the cut. The
// film gets longer, and the next shot keeps its first second. Under a silent picture he speaks on instead, unless he
// meets one of these.
kelmediatypes::TickTime CutWithWords(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence,
                                     const kelmediatypes::TickTime& inCut, const Beside& inThen,
                                     const BE::ITrackItemRef& inGone = {});

} // namespace Recipes
