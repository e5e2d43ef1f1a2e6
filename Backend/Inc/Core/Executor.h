#pragma once
#include "BE/Core/ExecutorMessages.h"
#include "Core/DataLock.h"
#include "Core/ExecutorChangeIndex.h"
#include "Core/UndoStack.h"

namespace BE {

// Runs every edit of a document as one transaction: all of it or nothing, one entry of the undo stack, and one
// delivery of its change messages after the change. What their hooks change in answer belongs to it. The owner of the
// document adds it as a child of the root node, and clears the undo stack when it closes the document, because the
// steps hold what they change.
class Executor final : public Node {
    ORX_OBJECT(Executor, Node, Executor)
    ORX_INTERFACE_ID(Executor, "597c0de6-94bb-4a64-8b27-ddbaf38e0cdf")
    Executor();
    ~Executor() override;

    using Node::ExecuteAction;
    using Node::ExecuteWithMessagePool;
    using Node::Redo;
    using Node::Undo;

    ORX::Result ExecuteAction(const IActionRef& inAction, const ORX::ORXUnknownRef& inUndoInfo = {}) override;
    ORX::Result ExecuteActionWithoutUndo(const IActionRef& inAction, bool inSendMessages,
                                         bool inToParentsOnly) override;
    bool CanUndo() override { return mUndoStack->CanGoBack(); }
    ORX::UInt32 GetUndoCount() override { return mUndoStack->GetBackCount(); }
    void Undo(ORX::UInt32 inCount = 1) override { Undo(inCount, mUndoStack); }
    bool CanRedo() override { return mUndoStack->CanGoForward(); }
    ORX::UInt32 GetRedoCount() override { return mUndoStack->GetForwardCount(); }
    void Redo(ORX::UInt32 inCount = 1) override { Redo(inCount, mUndoStack); }
    void ClearUndoStack() override { mUndoStack->Clear(); }
    void ClearRedo() override { mUndoStack->ClearForward(); }
    IUndoStackRef GetUndoStack() override { return mUndoStack; }
    IDataLockRef GetDataLock() override { return mDataLock; }
    ORX::UInt32 GetChangeIndex() override { return mChangeIndex->GetIndex(); }
    ORX::ImmutableString GetExecutorName() override { return {}; }

    // After a change that has no undo. No undo or redo of other edits leads back to the state before it.
    void EnterNewState() { mChangeIndex->SetIndex(mChangeIndex->TakeNextIndex()); }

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

    void ExecuteWithMessagePool(NotificationImpl& inNode, const ORX::Message& inMessage) override;

    bool IsExecuting() const { return mIsExecuting; }

    void GetChildren(bool inOwnedOnly, NodeList& ioChildren) const override;
    void OnChildMessage(const ORX::Message& inMessage) override;
    ORX::ImmutableString GetStationName() override { return {}; } // only its parents hear it

private:
    void RefuseNesting() const;
    using Replay = void (*)(UndoStack& ioStack, const UndoEntry& inEntry);
    void ReplayEntries(UndoStack& ioStack, const std::vector<UndoEntry>& inEntries, Replay inReplay, Replay inPutBack);

    const UndoStackRef mUndoStack;
    const ExecutorChangeIndexRef mChangeIndex;
    const ORX::InterfaceRef<DataLock> mDataLock;
    std::atomic<bool> mIsExecuting = false;
};

} // namespace BE
