#include "Core/ExecutorChangeIndex.h"

namespace BE {

namespace {

// Leads from one state of the document to another and back. An edit of another undo stack may have come between: then
// the document is in neither, and the step leads from there to a state that was never there before. Nor does it lead
// back there, since both edits may have changed the same thing.
struct NumberStatesStep {
    ExecutorChangeIndexRef mChangeIndex;
    ORX::UInt32 mBefore, mAfter;

    void Do() { Lead(mBefore, mAfter); }
    void Undo() { Lead(mAfter, mBefore); }

    void Lead(ORX::UInt32& ioFrom, ORX::UInt32& ioTo) const
    {
        if (ioFrom != mChangeIndex->GetIndex()) {
            ioTo = mChangeIndex->TakeNextIndex();
            ioFrom = mChangeIndex->TakeNextIndex();
        }
        mChangeIndex->SetIndex(ioTo);
    }
};

} // namespace

void ExecutorChangeIndex::SetIndex(ORX::UInt32 inIndex)
{
    mIndex = inIndex;
    SendMessage(ChangeIndexChangedMessage(this));
}

void UpdateIndexAction::Commit(ITransaction& transaction) const
{
    transaction.AddUndoable(NumberStatesStep{mChangeIndex, mChangeIndex->GetIndex(), mChangeIndex->TakeNextIndex()});
}

} // namespace BE
