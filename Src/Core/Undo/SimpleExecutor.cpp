/*
 * Commits an action without undo and without telling anyone: the transaction is let go once its
 * steps are done, and an inert pipe swallows the messages sent meanwhile.
 */
#include "Core/SimpleExecutor.h"

#include "BE/Core/BackendLock.h"
#include "Core/Execution.h"
#include "Core/MessagePipe.h"
#include "Core/Transaction.h"

namespace BE {

namespace {

// Drops every message.
class InertMessagePipe final : public MessagePipe {
    void Append(Node&, const ORX::Message&) override {}
};

void CommitSilently(const IActionRef& inAction)
{
    InertMessagePipe pipe;
    const InstalledMessagePipe installed(pipe);
    const TransactionRef transaction = ORX::NewInstance<Transaction>();
    transaction->Run([&] { transaction->AddAction(inAction); });
}

} // namespace

// Both flags are ignored, since no message leaves the pipe. The lock is taken before the Execution
// is made, so this method touches mIsExecuting only under the lock.
ORX::Result SimpleExecutor::ExecuteActionWithoutUndo(const IActionRef& inAction, bool, bool)
{
    KEL_REQUIRE(inAction != NULL);
    try {
        const ORX::CriticalSectionLock lock(GetBackendLock());
        const Execution execution(mIsExecuting);
        CommitSilently(inAction);
        return 0;
    } catch (const std::bad_alloc&) {
        return ORX::kResult_OutOfMemory;
    }
}

// Takes neither the backend lock nor an Execution, unlike the method above.
ORX::Result ExecuteActionWithoutUndoOrNotification(const IActionRef& inAction)
{
    KEL_REQUIRE(inAction != NULL);
    try {
        CommitSilently(inAction);
        return 0;
    } catch (const std::bad_alloc&) {
        return ORX::kResult_OutOfMemory;
    }
}

} // namespace BE
