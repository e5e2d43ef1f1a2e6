#include "Core/Transaction.h"

#include <algorithm>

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

TransactionRef Transaction::WithoutChanges(const std::vector<IUndoableRef>& inChanges) const
{
    const auto steps = ORX::NewInstance<Transaction>();
    const auto backwards = [](const IUndoableRef& inChange) {
        const auto takeBack = [inChange] { inChange->Undo(); };
        const auto doAgain = [inChange] { inChange->Do(); };
        return IUndoableRef(new Undoable(FunctionStep{takeBack, doAgain}));
    };
    std::transform(inChanges.rbegin(), inChanges.rend(), std::back_inserter(steps->mUndoables), backwards);
    steps->mUndoables.insert(steps->mUndoables.end(), mUndoables.begin(), mUndoables.end());
    steps->mUndoables.insert(steps->mUndoables.end(), inChanges.begin(), inChanges.end());
    return steps;
}

} // namespace BE
