#pragma once
#include "BE/Editing.h"

namespace Recipes {

// A sentence within a shot, a shot, or several: a part of the film is deleted, and the rest moves up, with its markers
// and automation. What begins and ends in the part is deleted, too: notes, sound and titles. Only a ding of the first
// two seconds of a shot stays with the rest of it, and so does a name there if the shot loses its beginning. Music
// stays on the pictures that are left. So does a sentence under silent pictures beside the part. A chapter goes with
// most of its pictures, or begins with what follows.
//
// Speech can click where it is cut. So add a crossfade, in the same step of undo. Its time is not that of the mark, but
// of the picture there, as TickTime::AlignToFrame finds it: elsewhere there is no cut, and no crossfade comes about.
struct DeleteAndCloseUp {
    BE::ISequenceRef mSequence;
    kelmediatypes::TickTime mStart, mEnd;
    std::vector<BE::ITrackRef> mAlong = {}; // these are cut, too, such as speech without pictures

    void Commit(BE::ITransaction& transaction) const;
};

// The same for a shot that the user has selected. Other shots of its group stay. If somebody speaks on under it, his
// face takes its place, or another silent shot beside it, if he speaks there, too. Then the film stays as long. If
// there is neither, he is heard under the next silent picture, or the edit throws: to delete his words, too, set marks.
//
// It throws if the shot is gone: a second press of Delete would take the next one. It also throws for a picture on a
// higher track, under which the film goes on.
struct DeleteShot {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mPicture;
    std::vector<BE::ITrackRef> mAlong = {}; // as above

    void Commit(BE::ITransaction& transaction) const;
};

} // namespace Recipes
