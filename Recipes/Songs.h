#pragma once
#include "Companions.h"

namespace Recipes {

// What is in no group plays on whole while the film is cut: songs, or a voice over several shots. Those that touch play
// on as one, and where the film gets shorter the next one waits for their end. But what begins with a shot still does
// so afterwards, and what lies over one shot alone stays there. For these there has to be room.
struct Songs {
    BE::ITrackItemSelectionRef mClips;
    kelmediatypes::TickTime mStart;
    kelmediatypes::TickTime mLast; // picture; they can go on behind the film
    BE::ITrackItemRef mShot;       // the one with which they begin
    bool mCanWait;
    std::vector<std::tuple<BE::ITransitionTrackItemRef, BE::IClipTrackItemRef, BE::IClipTrackItemRef>> mCrossfades = {};
};

// Before the film moves, they wait aside. What moves as all that follows stays with it.
std::vector<Songs> LiftSongs(BE::ITransaction& transaction, const BE::ISequenceRef& inFilm, const Change& inChange);
void LandSongs(BE::ITransaction& transaction, const BE::ISequenceRef& inFilm, const std::vector<Songs>& inSongs,
               const Change& inChange);

} // namespace Recipes
