#pragma once
#include "BE/Editing.h"

// The shot plays faster or slower, shows the same as before, and the rest of the film moves up or away. Notes stay on
// their pictures. Sound of the shot that is heard before or after its picture is lost.
struct ChangeSpeed {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mPicture;
    double mSpeed;

    void Commit(BE::ITransaction& transaction) const;
};
