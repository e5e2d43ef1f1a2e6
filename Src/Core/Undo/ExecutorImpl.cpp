/*
 * Passes each call on to the executor that GetExecutor() returns. Calls without a stack go
 * straight to it, so the choice of stack is left to the receiver; calls that name one go through
 * GetArbitraryStackExecutor(), which asks the same object for a second interface.
 * ExecuteWithMessagePool asks for a third one and, unlike the others, puts up with its absence.
 * Results and exceptions of the executor reach the caller unchanged.
 */
#include "Core/ExecutorImpl.h"

#include "kelcore/Contract.h"

namespace BE {

ORX::Result ExecutorImpl::ExecuteAction(const IActionRef& inAction, const ORX::ORXUnknownRef& inUndoInfo)
{
    return GetExecutor()->ExecuteAction(inAction, inUndoInfo);
}
ORX::Result ExecutorImpl::ExecuteActionWithoutUndo(const IActionRef& inAction, bool inSendMessages,
                                                   bool inToParentsOnly)
{
    return GetExecutor()->ExecuteActionWithoutUndo(inAction, inSendMessages, inToParentsOnly);
}
bool ExecutorImpl::CanUndo() { return GetExecutor()->CanUndo(); }
ORX::UInt32 ExecutorImpl::GetUndoCount() { return GetExecutor()->GetUndoCount(); }
void ExecutorImpl::Undo(ORX::UInt32 inCount) { GetExecutor()->Undo(inCount); }
bool ExecutorImpl::CanRedo() { return GetExecutor()->CanRedo(); }
ORX::UInt32 ExecutorImpl::GetRedoCount() { return GetExecutor()->GetRedoCount(); }
void ExecutorImpl::Redo(ORX::UInt32 inCount) { GetExecutor()->Redo(inCount); }
void ExecutorImpl::ClearUndoStack() { GetExecutor()->ClearUndoStack(); }
void ExecutorImpl::ClearRedo() { GetExecutor()->ClearRedo(); }
IUndoStackRef ExecutorImpl::GetUndoStack() { return GetExecutor()->GetUndoStack(); }
IDataLockRef ExecutorImpl::GetDataLock() { return GetExecutor()->GetDataLock(); }
ORX::UInt32 ExecutorImpl::GetChangeIndex() { return GetExecutor()->GetChangeIndex(); }
ORX::ImmutableString ExecutorImpl::GetExecutorName() { return GetExecutor()->GetExecutorName(); }

void ExecutorImpl::ExecuteWithMessagePool(NotificationImpl& inNode, const ORX::Message& inMessage)
{
    // The reference declared in the condition is null when the executor does not offer
    // IExecutorPrivate. Then nothing is sent from here: inMessage does not reach inNode by another
    // way.
    if (const IExecutorPrivateRef executor{GetExecutor()}) executor->ExecuteWithMessagePool(inNode, inMessage);
}

// Turns a missing interface into a contract failure at one place, so that the overloads below can
// use the result without a test of their own. The executor is fetched again on each call, and
// nothing is cached in between.
IArbitraryStackExecutorRef ExecutorImpl::GetArbitraryStackExecutor()
{
    const IArbitraryStackExecutorRef arbStackExecutor(GetExecutor());
    KEL_ENSURE(arbStackExecutor != NULL);
    return arbStackExecutor;
}
ORX::Result ExecutorImpl::ExecuteAction(const IActionRef& inAction, const ORX::ORXUnknownRef& inUndoInfo,
                                        const IUndoStackRef& inUndoStack)
{
    return GetArbitraryStackExecutor()->ExecuteAction(inAction, inUndoInfo, inUndoStack);
}
bool ExecutorImpl::CanUndo(const IUndoStackRef& inUndoStack)
{
    return GetArbitraryStackExecutor()->CanUndo(inUndoStack);
}
ORX::UInt32 ExecutorImpl::GetUndoCount(const IUndoStackRef& inUndoStack)
{
    return GetArbitraryStackExecutor()->GetUndoCount(inUndoStack);
}
void ExecutorImpl::Undo(ORX::UInt32 inCount, const IUndoStackRef& inUndoStack)
{
    GetArbitraryStackExecutor()->Undo(inCount, inUndoStack);
}
bool ExecutorImpl::CanRedo(const IUndoStackRef& inUndoStack)
{
    return GetArbitraryStackExecutor()->CanRedo(inUndoStack);
}
ORX::UInt32 ExecutorImpl::GetRedoCount(const IUndoStackRef& inUndoStack)
{
    return GetArbitraryStackExecutor()->GetRedoCount(inUndoStack);
}
void ExecutorImpl::Redo(ORX::UInt32 inCount, const IUndoStackRef& inUndoStack)
{
    GetArbitraryStackExecutor()->Redo(inCount, inUndoStack);
}
void ExecutorImpl::ClearUndoStack(const IUndoStackRef& inUndoStack)
{
    GetArbitraryStackExecutor()->ClearUndoStack(inUndoStack);
}
void ExecutorImpl::ClearRedo(const IUndoStackRef& inUndoStack) { GetArbitraryStackExecutor()->ClearRedo(inUndoStack); }

} // namespace BE
