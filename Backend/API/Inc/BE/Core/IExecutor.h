#pragma once
#include "BE/Core/Action.h"
#include "BE/Core/IDataLock.h"
#include "BE/Core/IUndoStack.h"
#include "BE/Export.h"
#include "ORX/Strings.h"

namespace BE {

// Runs the edits of a document and moves through its history. Every node of a document answers this interface for
// the executor of its document, but for links and groups, which belong to none.
struct IExecutor : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IExecutor, "ec17fe2f-5fa5-4ffb-8199-ace0812b077e")

    // One execution is one entry of the undo stack. When the action throws, its steps are undone and no message is
    // sent. What an object of the host throws when it is asked in answer to the edit, such as IMediaInfo::HasStream,
    // comes too late for that: the edit stays, all hear of it, and then the caller gets the exception.
    //
    // The undo info is kept with the entry and listed by the undo stack. The action has to be one of this document,
    // which nothing checks.
    virtual ORX::Result ExecuteAction(const IActionRef& inAction, const ORX::ORXUnknownRef& inUndoInfo = {}) = 0;

    // With inSendMessages false nobody hears of the change, and the call may come from within another execution.
    // With inToParentsOnly the messages reach no station.
    virtual ORX::Result ExecuteActionWithoutUndo(const IActionRef& inAction, bool inSendMessages,
                                                 bool inToParentsOnly) = 0;

    virtual bool CanUndo() = 0;
    virtual ORX::UInt32 GetUndoCount() = 0;
    virtual void Undo(ORX::UInt32 inCount = 1) = 0; // throws exExecutorCantGoBack
    virtual bool CanRedo() = 0;
    virtual ORX::UInt32 GetRedoCount() = 0;
    virtual void Redo(ORX::UInt32 inCount = 1) = 0; // throws exExecutorCantGoForward
    virtual void ClearUndoStack() = 0;
    virtual void ClearRedo() = 0;

    virtual IUndoStackRef GetUndoStack() = 0;
    virtual IDataLockRef GetDataLock() = 0;

    // Names the state of the document: undo and redo go back to the numbers of the states that they restore.
    // IProject::SetDirty leads to a new one.
    virtual ORX::UInt32 GetChangeIndex() = 0;
    virtual ORX::ImmutableString GetExecutorName() = 0;
    virtual ORX::InterfaceRef<IExecutor> GetExecutor() = 0; // the one that does the work
};
using IExecutorRef = ORX::InterfaceRef<IExecutor>;

// The same with an undo stack of the caller's choice, made by CreateFreeUndoStack.
struct IArbitraryStackExecutor : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IArbitraryStackExecutor, "5b42e9c6-8b82-44e7-8c2f-81c9e1753d86")
    virtual ORX::Result ExecuteAction(const IActionRef& inAction, const ORX::ORXUnknownRef& inUndoInfo,
                                      const IUndoStackRef& inUndoStack) = 0;
    ORX::Result ExecuteAction(const IActionRef& inAction, const IUndoStackRef& inUndoStack)
    {
        return ExecuteAction(inAction, {}, inUndoStack);
    }
    virtual bool CanUndo(const IUndoStackRef& inUndoStack) = 0;
    virtual ORX::UInt32 GetUndoCount(const IUndoStackRef& inUndoStack) = 0;
    virtual void Undo(ORX::UInt32 inCount, const IUndoStackRef& inUndoStack) = 0;
    void Undo(const IUndoStackRef& inUndoStack) { Undo(1, inUndoStack); }
    virtual bool CanRedo(const IUndoStackRef& inUndoStack) = 0;
    virtual ORX::UInt32 GetRedoCount(const IUndoStackRef& inUndoStack) = 0;
    virtual void Redo(ORX::UInt32 inCount, const IUndoStackRef& inUndoStack) = 0;
    void Redo(const IUndoStackRef& inUndoStack) { Redo(1, inUndoStack); }
    virtual void ClearUndoStack(const IUndoStackRef& inUndoStack) = 0;
    virtual void ClearRedo(const IUndoStackRef& inUndoStack) = 0;
};
using IArbitraryStackExecutorRef = ORX::InterfaceRef<IArbitraryStackExecutor>;

// Runs the action without undo, messages or any lock.
BE_EXPORT ORX::Result ExecuteActionWithoutUndoOrNotification(const IActionRef& inAction);

struct exIllegalReentrancy : ORX::Exception {
    exIllegalReentrancy() noexcept : Exception("Illegal reentrancy.") {}
};
struct exExecutorCantGoBack : ORX::Exception {
    exExecutorCantGoBack() noexcept : Exception("BE::Executor: Undo stack is already at the top.") {}
};
struct exExecutorCantGoForward : ORX::Exception {
    exExecutorCantGoForward() noexcept : Exception("BE::Executor: Undo stack is already at the bottom.") {}
};

} // namespace BE
