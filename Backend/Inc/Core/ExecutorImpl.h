/*
 * Lets a node be used as if it were the document's executor. A call made on the node goes to
 * GetExecutor, which Node answers through its root, and on to the object found there. Executor is
 * itself a Node and so inherits this forwarding, which ends there because it overrides each of
 * these methods with the real work.
 */
#pragma once
#include "BE/Core/IExecutor.h"
#include "Core/NotificationImpl.h"

namespace BE {

struct IExecutorPrivate : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IExecutorPrivate, "810b360a-b2b2-4ed4-a076-fcbea13dd8f4")

    // Sends a message from the node at once. Only the hooks that hear it hold the backend lock.
    virtual void ExecuteWithMessagePool(NotificationImpl& inNode, const ORX::Message& inMessage) = 0;
};
using IExecutorPrivateRef = ORX::InterfaceRef<IExecutorPrivate>;

// Offers the executor interfaces and hands every call on to the executor that GetExecutor names.
class ExecutorImpl : public IExecutor, public IExecutorPrivate, public IArbitraryStackExecutor {
    ORX_PART(ExecutorImpl, IExecutor, IExecutorPrivate, IArbitraryStackExecutor, ExecutorImpl)
    ORX_INTERFACE_ID(ExecutorImpl, "a2428734-5138-4b2a-a460-9806e0241809")

    using IArbitraryStackExecutor::ExecuteAction;
    using IArbitraryStackExecutor::Redo;
    using IArbitraryStackExecutor::Undo;

    // Default arguments come from the static type of the call, not from the override that runs.
    // Executor repeats them, so Undo() means one step through either class.
    ORX::Result ExecuteAction(const IActionRef& inAction, const ORX::ORXUnknownRef& inUndoInfo = {}) override;
    ORX::Result ExecuteActionWithoutUndo(const IActionRef& inAction, bool inSendMessages,
                                         bool inToParentsOnly) override;
    bool CanUndo() override;
    ORX::UInt32 GetUndoCount() override;
    void Undo(ORX::UInt32 inCount = 1) override;
    bool CanRedo() override;
    ORX::UInt32 GetRedoCount() override;
    void Redo(ORX::UInt32 inCount = 1) override;
    void ClearUndoStack() override;
    void ClearRedo() override;
    IUndoStackRef GetUndoStack() override;
    IDataLockRef GetDataLock() override;
    ORX::UInt32 GetChangeIndex() override;
    ORX::ImmutableString GetExecutorName() override;

    // Nothing when the executor sends no messages.
    void ExecuteWithMessagePool(NotificationImpl& inNode, const ORX::Message& inMessage) override;

    // From here on the caller picks the undo stack. Executor maps the short forms onto these with
    // its own stack: Undo(2) becomes Undo(2, mUndoStack).
    ORX::Result ExecuteAction(const IActionRef& inAction, const ORX::ORXUnknownRef& inUndoInfo,
                              const IUndoStackRef& inUndoStack) override;
    bool CanUndo(const IUndoStackRef& inUndoStack) override;
    ORX::UInt32 GetUndoCount(const IUndoStackRef& inUndoStack) override;
    void Undo(ORX::UInt32 inCount, const IUndoStackRef& inUndoStack) override;
    bool CanRedo(const IUndoStackRef& inUndoStack) override;
    ORX::UInt32 GetRedoCount(const IUndoStackRef& inUndoStack) override;
    void Redo(ORX::UInt32 inCount, const IUndoStackRef& inUndoStack) override;
    void ClearUndoStack(const IUndoStackRef& inUndoStack) override;
    void ClearRedo(const IUndoStackRef& inUndoStack) override;

private:
    // GetExecutor gives an IExecutorRef, while the overloads that take a stack belong to another
    // interface.
    IArbitraryStackExecutorRef GetArbitraryStackExecutor();
};

} // namespace BE
