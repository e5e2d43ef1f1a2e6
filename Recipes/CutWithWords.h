#pragma once
#include "BE/Editing.h"

namespace Recipes {

struct Beside { // what he meets at the cut after the edit: a speaker, or the next chapter or song
    bool before, behind;
};

// Where somebody is heard across a cut, the picture is cut there, too, and the answer is the new time. Under a silent
// picture he speaks on instead, unless he meets one of these. Then he is seen for longer, and the film gets longer. A
// shot that is to go makes room for him.
kelmediatypes::TickTime CutWithWords(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence,
                                     const kelmediatypes::TickTime& inCut, const Beside& inThen,
                                     const BE::ITrackItemRef& inGone = {});

} // namespace Recipes
