#include "Core/Transaction.h"

namespace BE {

void Transaction::AddAction(const IActionRef& inAction)
{
    const IActionRef held = inAction; // the edit may make the caller let go of its reference
    held->Commit(this);
}

void Transaction::AddUndoable(IUndoableRef inStep)
{
    // Makes room first: a step that was done has to be kept.
    if (mUndoables.size() == mUndoables.capacity()) mUndoables.reserve(2 * mUndoables.size() + 1);
    inStep->Do();
    mUndoables.push_back(std::move(inStep));
}

} // namespace BE
