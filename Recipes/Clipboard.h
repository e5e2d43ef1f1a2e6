#pragma once
#include "Place.h"

namespace Recipes {

// What lies on the clipboard are copies, so later edits do not reach them. They can be pasted even when their footage
// has been deleted from its bin, which does not bring it back there. What is locked can be copied, too. Of words,
// titles and cutaways a copy has what lies on its own pictures. Its own sound is heard under all of them.
BE::ITrackItemSelectionRef Copy(const BE::ISequenceRef& inSequence, const BE::ITrackItemSelectionRef& inSelection);

// The first shot comes to the time.
struct Paste {
    BE::ISequenceRef mSequence;
    BE::ITrackItemSelectionRef mClipboard;
    kelmediatypes::TickTime mTime;
    Edit mEdit = Edit::kOverwrite;
    int mSoundTrackOffset = 0; // where its sound would cover music

    void Commit(BE::ITransaction& transaction) const;
};

} // namespace Recipes
