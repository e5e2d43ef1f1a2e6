#pragma once
#include <vector>

#include "Core/Steps.h"

namespace BE {

// The steps of one execution, in the order in which they were done.
class Transaction final : public ITransaction {
    ORX_OBJECT(Transaction, ITransaction, Transaction)
    ORX_INTERFACE_ID(Transaction, "6f417c1b-79e0-4017-a989-d3a903184df7")

    using ITransaction::AddAction;
    using ITransaction::AddUndoable;
    void AddAction(const IActionRef& inAction) override;
    void AddUndoable(IUndoableRef inStep) override;
    ORX::ORXUnknownRef GetSelfReference() override { return this; }

    // Calls a function that adds to this transaction. When it throws, everything that was done is undone.
    template <class Function>
    void Run(Function inFunction)
    {
        try {
            inFunction();
        } catch (...) {
            RollBackSteps(mUndoables.begin(), mUndoables.end());
            throw;
        }
    }

    const std::vector<IUndoableRef>& GetUndoables() const { return mUndoables; }

private:
    std::vector<IUndoableRef> mUndoables;
};
using TransactionRef = ORX::InterfaceRef<Transaction>;

} // namespace BE
