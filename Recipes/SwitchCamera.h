#pragma once
#include <map>

#include "BE/Editing.h"

namespace Recipes {

// Several cameras have filmed the same. Each is a track of pictures in a scene, and the film plays clips of that scene,
// which show one of them each. In the film these clips lie on the lowest track of pictures.

// Cuts the shot with its sound, and goes on with another camera up to the next cut. Music and titles run on.
struct SwitchCamera {
    BE::ISequenceRef mFilm;
    kelmediatypes::TickTime mTime;
    int mCamera; // its track in the scene, from 0 on

    void Commit(BE::ITransaction& transaction) const;
};

// What the user has switched while the film was playing: the camera at each press, and when he has stopped. From the
// first press on it takes the place of all that was switched there before. The old cuts stay.
struct KeepSwitches {
    BE::ISequenceRef mFilm;
    std::map<kelmediatypes::TickTime, int> mPresses;
    kelmediatypes::TickTime mStop;

    void Commit(BE::ITransaction& transaction) const;
};

} // namespace Recipes
