#pragma once
#include "Companions.h"

namespace Recipes {

// What is in no group plays on whole while the film is cut: songs, or a voice over several shots. Those that touch play
// on as one, unless the film is cut right between them. They begin where their first picture lies afterwards, or the
// next one that is left, but never before the end of the song in front of them.
//
// What lies over one shot alone always goes with it.
struct Songs {
    BE::ITrackItemSelectionRef mClips;
    kelmediatypes::TickTime mStart, mEnd;
    kelmediatypes::TickTime mLast; // picture; they can go on behind the film
    bool mCanWait; // for the end of the song in front of them
};

// Before the film moves, they wait aside. Those that move as all that follows stay with it.
std::vector<Songs> LiftSongs(BE::ITransaction& transaction, const BE::ISequenceRef& inFilm, const Change& inChange);
void LandSongs(BE::ITransaction& transaction, const BE::ISequenceRef& inFilm, const std::vector<Songs>& inSongs,
               const Change& inChange);

} // namespace Recipes
