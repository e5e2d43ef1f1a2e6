#include "Core/ExecutorChangeIndex.h"

namespace BE {

void ExecutorChangeIndex::SetIndex(ORX::UInt32 inIndex)
{
    mIndex = inIndex;
    SendMessage(ChangeIndexChangedMessage(this));
}

void UpdateIndexAction::Commit(ITransaction& transaction) const
{
    const ORX::UInt32 newIndex = mChangeIndex->TakeNextIndex();
    const ORX::UInt32 oldIndex = mChangeIndex->GetIndex();
    transaction.AddUndoable([=, *this] { mChangeIndex->SetIndex(newIndex); },
                            [=, *this] { mChangeIndex->SetIndex(oldIndex); });
}

} // namespace BE
