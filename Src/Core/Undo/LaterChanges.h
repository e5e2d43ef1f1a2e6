#pragma once
#include "Core/UndoStack.h"

namespace BE {

// The changes without undo, such as other media under a film, that came after the entries of an undo or a redo. The
// steps of those entries were made for the document as it was before:
//
//     history     | E1 | E2 |  C  | E3 |
//     undo of E2                  | take C back | undo E2 | make C again |
//
// So each step meets the very state that it left, and what C means is a matter of C alone. Each change is taken back
// once for all entries that are older, and no hook is called until it is made again.
class LaterChanges {
public:
    LaterChanges(const UndoStack& inStack, const std::vector<UndoEntry>& inEntries);

    // Both do all that they have to, or throw and leave it as it was.
    void GoTo(const UndoEntry& inEntry); // takes back those that came after it, and makes those before it
    void MakeAll() { GoTo(mFirst + mChanges.size()); }

private:
    void GoTo(std::size_t inChangeCount);

    const std::size_t mFirst;
    const std::vector<IUndoableRef> mChanges;
    std::size_t mMadeCount;
};

} // namespace BE
