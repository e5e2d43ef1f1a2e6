#pragma once
#include "Companions.h"

namespace Recipes {

// What is in no group plays on whole while the film is cut: songs, or a voice over several shots. It keeps to the
// pictures on which it began, and what begins with a shot still does so. Where the film gets shorter a song waits for
// the end of the one before, unless it begins with a shot, or lies over one alone: then there has to be room.
struct Songs { // they touch, and move as one
    BE::ITrackItemSelectionRef mClips;
    kelmediatypes::TickTime mStart, mEnd;
    kelmediatypes::TickTime mLast; // picture; they can go on behind the film
    BE::ITrackItemRef mShot;       // the one with which they begin
    bool mCanWait;
};

// Before the film moves, they wait aside. What moves as all that follows stays with it.
std::vector<Songs> LiftSongs(BE::ITransaction& transaction, const BE::ISequenceRef& inFilm, const Change& inChange);
void LandSongs(BE::ITransaction& transaction, const BE::ISequenceRef& inFilm, const std::vector<Songs>& inSongs,
               const Change& inChange);

} // namespace Recipes
