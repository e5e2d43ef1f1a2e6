#pragma once
#include <map>

#include "BE/Editing.h"

// In the film the clips of several cameras lie on the lowest track of pictures.

// From now on every new clip of the scene shows one camera, and fits into the frame of its film. Its sound stays the
// whole mix of the scene.
BE::IActionRef ShowOneCamera(const BE::IMasterClipRef& inScene);

// Cuts the shot with its sound, and goes on with another camera up to the next cut. Music and titles run on.
struct SwitchCamera {
    BE::ISequenceRef mFilm;
    kelmediatypes::TickTime mTime;
    int mCamera; // its track in the scene, from 0 on

    void Commit(BE::ITransaction& transaction) const;
};

// What the user has switched while the film was playing: the camera at each press, and when he has stopped. From the
// first press on it takes the place of all that was switched there before. Other shots on the track stay.
//
// Old cuts that are of no use any more go, with their dissolves. A cut stays where a piece was cut out, changed in
// speed or ends in a dissolve, and where its two sides differ in their effects, levels and notes, or in what is muted.
struct KeepSwitches {
    BE::ISequenceRef mFilm;
    std::map<kelmediatypes::TickTime, int> mPresses;
    kelmediatypes::TickTime mStop;

    void Commit(BE::ITransaction& transaction) const;
};
