#pragma once
#include "Chapters.h"

namespace Recipes {

// Music is low where somebody speaks. So the moves of the faders go with the film, and beside words with these.
//
//     1 | __    __ |          1 | ____ |
//     0 |   \__/   |    ->    0 |      |        The speaker is gone.
//
// Where two levels meet that have not met before, the fade that was beside them leads from one to the other.
struct HeardWords {
    BE::ITrackItemRef clip;
    kelmediatypes::TickTime start, end; // before the edit
};
std::vector<HeardWords> FindWords(const BE::ISequenceRef& inFilm, const BE::ITrackItemGroup::Items& inClips);

enum class NewPictures { kOfShot, kSpeak, kAreSilent }; // such as a longer shot, or what comes in at a cut
void MoveFades(BE::ITransaction& transaction, const BE::ISequenceRef& inFilm, const std::vector<HeardWords>& inWords,
               const Change& inChange = {}, NewPictures inNew = NewPictures::kOfShot);

} // namespace Recipes
