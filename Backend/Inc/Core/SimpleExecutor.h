/*
 * Provides one shared executor whose two ways of executing an action both end in
 * ExecuteActionWithoutUndo. The undo and redo side is a set of fixed answers: nothing to undo,
 * nothing to redo, and calls that do nothing.
 */
#pragma once
#include <atomic>

#include "BE/Core/IExecutor.h"
#include "Core/Singleton.h"

namespace BE {

// The executor of all nodes that belong to no document: runs actions without undo, messages and data lock.
class SimpleExecutor final : public IExecutor {
    ORX_ANSWERS(SimpleExecutor, IExecutor)
public:
    static IExecutorRef Get() { return Singleton<SimpleExecutor>::Get(); }
    // Counting is left to the Singleton, which also creates and destroys the instance.
    void AddRef() noexcept override { Singleton<SimpleExecutor>::AddRef(); }
    void Release() noexcept override { Singleton<SimpleExecutor>::Release(); }

    ORX::Result ExecuteAction(const IActionRef& inAction, const ORX::ORXUnknownRef& = {}) override
    {
        return ExecuteActionWithoutUndo(inAction, false, false);
    }
    ORX::Result ExecuteActionWithoutUndo(const IActionRef& inAction, bool, bool) override;

    bool CanUndo() override { return false; }
    ORX::UInt32 GetUndoCount() override { return 0; }
    void Undo(ORX::UInt32 = 1) override {}
    bool CanRedo() override { return false; }
    ORX::UInt32 GetRedoCount() override { return 0; }
    void Redo(ORX::UInt32 = 1) override {}
    void ClearUndoStack() override {}
    void ClearRedo() override {}
    IUndoStackRef GetUndoStack() override { return {}; }
    // An empty reference, so callers must test it before they lock.
    IDataLockRef GetDataLock() override { return {}; }
    // Constant, so a comparison of two readings never shows that something was changed.
    ORX::UInt32 GetChangeIndex() override { return 1; }
    ORX::ImmutableString GetExecutorName() override { return {}; }
    IExecutorRef GetExecutor() override { return this; }

private:
    // Needed because the constructor and destructor are private, which keeps others from making a
    // second executor.
    friend class Singleton<SimpleExecutor>;
    SimpleExecutor() = default;
    ~SimpleExecutor() override = default;

    // One flag for the whole instance, hence shared by all nodes that use this executor.
    std::atomic<bool> mIsExecuting = false;
};

} // namespace BE
