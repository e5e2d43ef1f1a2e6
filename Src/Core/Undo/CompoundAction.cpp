#include "Core/CompoundAction.h"

#include <algorithm>

#include "Core/ProgressStage.h"

namespace BE {

void CompoundAction::AddAction(const IActionRef& inAction)
{
    if (inAction->Contains(this)) throw exCantCreateCircularAction();
    mActions.push_back(inAction);
}

void CompoundAction::Commit(const ITransactionRef& inTransaction)
{
    ProgressStage stage(mProgress, 1, mActions.size());
    for (const IActionRef& action : mActions) {
        action->Commit(inTransaction);
        stage.Step(1);
    }
}

bool CompoundAction::Contains(const IActionRef& inAction) const
{
    return inAction.Get() == this || std::any_of(mActions.begin(), mActions.end(),
                                                 [&](const IActionRef& action) { return action->Contains(inAction); });
}

bool CompoundAction::GetDataLockFlag() const
{
    return std::all_of(mActions.begin(), mActions.end(),
                       [](const IActionRef& action) { return action->GetDataLockFlag(); });
}

ICompoundActionRef CreateCompoundAction() { return ORX::NewInstance<CompoundAction>(); }

IActionRef ComposeActions(std::initializer_list<IActionRef> inActions)
{
    const ICompoundActionRef compound = CreateCompoundAction();
    for (const IActionRef& action : inActions) compound->AddAction(action);
    return IActionRef(compound);
}

} // namespace BE
