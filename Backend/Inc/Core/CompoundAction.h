#pragma once
#include <vector>

#include "BE/Core/ICompoundAction.h"

namespace BE {

class CompoundAction final : public ICompoundAction, public IAction {
    ORX_OBJECT(CompoundAction, ICompoundAction, IAction)
public:
    void AddAction(const IActionRef& inAction) override;
    bool IsEmpty() const override { return mActions.empty(); }
    void SetProgress(const IProgressRef& inProgress) override { mProgress = inProgress; }

    void Commit(const ITransactionRef& inTransaction) override;
    bool Contains(const IActionRef& inAction) const override;
    bool GetDataLockFlag() const override; // true when all children say so
    ORX::ORXUnknownRef GetSelfReference() override { return IActionRef(this); }

private:
    std::vector<IActionRef> mActions;
    IProgressRef mProgress;
};

IActionRef ComposeActions(std::initializer_list<IActionRef> inActions); // a compound action of these

} // namespace BE
