#pragma once
#include "BE/Editing.h"

namespace Recipes {

// What an export leaves out, or shows, without an error.
struct Gap {
    kelcore::UTF16String what;              // for the user
    kelmediatypes::TickTime start{}, end{}; // in the film; both are 0 for a whole track

    bool operator==(const Gap&) const = default;
};

// Looks at each picture, and at all that is heard with it, also in nested scenes. Footage and cameras that nobody sees
// do not count.
struct Gaps {
    std::vector<Gap> missing;  // footage and plug-ins
    std::vector<Gap> doubtful; // black pictures, and what is muted, solo or switched off: the user may want it so
};
Gaps FindGaps(const BE::ISequenceRef& inFilm);

// The end of the last picture, or of the last sound, that is not muted. The end of the sequence counts all tracks.
kelmediatypes::TickTime GetEndOf(const BE::ISequenceRef& inFilm, const kelcore::utility::Guid& inMediaType);

} // namespace Recipes
