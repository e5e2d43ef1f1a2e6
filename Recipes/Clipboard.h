#pragma once
#include "BE/Editing.h"

namespace Recipes {

// What lies on the clipboard are copies, so later edits do not reach them. They can be pasted even when their footage
// has been deleted from its bin, which does not bring it back there. What is locked can be copied, too.
BE::ITrackItemSelectionRef Copy(const BE::ISequenceRef& inSequence, const BE::ITrackItemSelectionRef& inSelection);

// Covers what the clips cover. Where their sound is shorter than the pictures, a rest of the old sound stays.
struct Paste {
    BE::ISequenceRef mSequence;
    BE::ITrackItemSelectionRef mClipboard;
    kelmediatypes::TickTime mTime;

    void Commit(BE::ITransaction& transaction) const;
};

} // namespace Recipes
