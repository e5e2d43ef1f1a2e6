/*
 * Runs actions on the document, records them on an undo stack and replays recorded entries in
 * either direction. An action commits its steps into a Transaction, which becomes one entry
 * together with its undo info; Undo and Redo copy entries from the stack and leave the work to
 * ReplayEntries. Messages sent during an edit gather in an installed MessagePool, whose hooks are
 * called under the backend lock and which is posted, when all went well, after that lock is
 * released. A data lock is revoked before the backend lock is taken, and RefuseNesting reads
 * mIsExecuting to keep one execution out of another.
 */
#include "Core/Executor.h"

#include <algorithm>
#include <optional>

#include "BE/Core/BackendLock.h"
#include "Core/AnsweredEdit.h"
#include "Core/Execution.h"
#include "Core/MessagePool.h"
#include "Core/Undo/LaterChanges.h"

namespace BE {

namespace {

// Callers hand in the interface, while this code needs UndoStack itself. Because the cast is to a
// reference, a stack of another class makes it throw std::bad_cast instead of giving null.
UndoStack& GetStack(const IUndoStackRef& inUndoStack)
{
    KEL_REQUIRE(inUndoStack != NULL);
    return dynamic_cast<UndoStack&>(*inUndoStack);
}

// Each moves the stack as well, so that its position always tells what is done.
void UndoEntryOf(UndoStack& ioStack, const UndoEntry& inEntry)
{
    // The steps come first: when they throw, MoveBack is skipped and the position still counts
    // this entry as done.
    UndoSteps(inEntry.transaction->GetUndoables());
    ioStack.MoveBack();
}
void RedoEntryOf(UndoStack& ioStack, const UndoEntry& inEntry)
{
    DoSteps(inEntry.transaction->GetUndoables());
    ioStack.MoveForward();
}

} // namespace

Executor::Executor()
    : Node("Executor"), mUndoStack(ORX::NewInstance<UndoStack>()),
      mChangeIndex(ORX::NewInstance<ExecutorChangeIndex>()), mDataLock(ORX::NewInstance<DataLock>())
{
    AddChild(mChangeIndex, true);
}

Executor::~Executor() { RemoveChild(mChangeIndex); }

ORX::Result Executor::ExecuteAction(const IActionRef& inAction, const ORX::ORXUnknownRef& inUndoInfo)
{
    return ExecuteAction(inAction, inUndoInfo, mUndoStack);
}

ORX::Result Executor::ExecuteAction(const IActionRef& inAction, const ORX::ORXUnknownRef& inUndoInfo,
                                    const IUndoStackRef& inUndoStack)
{
    KEL_REQUIRE(inAction != NULL);
    UndoStack& undoStack = GetStack(inUndoStack);
    const bool revokesDataLock = !inAction->GetDataLockFlag();
    try {
        // The client of the data lock may execute an action of its own when it is told, so that comes first.
        RefuseNesting();
        std::optional<DataLock::Revocation> revocation;
        if (revokesDataLock) revocation.emplace(*mDataLock);
        const Execution execution(mIsExecuting);
        MessagePool pool;
        const InstalledMessagePipe installed(pool);
        {
            const ORX::CriticalSectionLock lock(GetBackendLock());
            const TransactionRef transaction = ORX::NewInstance<Transaction>();
            // The list node is allocated here, before the document changes. Push is noexcept and
            // only splices the node in, so an edit that went through cannot miss its entry for
            // want of memory.
            UndoStack::Entries entry{{transaction, revokesDataLock, inUndoInfo}};
            transaction->Run([&] {
                transaction->AddAction(inAction);
                // The index step joins the same transaction, so undo and redo move the change
                // index along with the edit: one that led from state 4 to 5 leads back to 4 if no
                // other edit came between.
                transaction->AddAction(UpdateIndexAction{mChangeIndex});
            });
            // Push drops the entries that could be redone, so it waits until Run has returned; an
            // action that throws leaves the stack as it was.
            undoStack.Push(std::move(entry));
            const AnsweredEdit answered(transaction);
            pool.CallHooks();
        }
        pool.Post();
        return 0;
    } catch (const std::bad_alloc&) {
        return ORX::kResult_OutOfMemory;
    }
}

ORX::Result Executor::ExecuteActionWithoutUndo(const IActionRef& inAction, bool inSendMessages, bool inToParentsOnly)
{
    KEL_REQUIRE(inAction != NULL);
    const bool revokesDataLock = inAction->GetDataLockFlag(); // the opposite of ExecuteAction
    // Tells two sources of exIllegalReentrancy apart. Thrown before the commit, it becomes
    // kResult_Failure; afterwards the change stands, so the exception goes on to the caller
    // instead.
    bool isCommitted = false;
    try {
        // Without messages an action may run inside another execution, so mIsExecuting is neither
        // tested nor handed to an Execution.
        if (inSendMessages) RefuseNesting();
        std::optional<DataLock::Revocation> revocation;
        if (revokesDataLock) revocation.emplace(*mDataLock);
        std::optional<Execution> execution;
        if (inSendMessages) execution.emplace(mIsExecuting);
        MessagePool pool(inToParentsOnly);
        const InstalledMessagePipe installed(pool);
        {
            const ORX::CriticalSectionLock lock(GetBackendLock());
            const TransactionRef transaction = ORX::NewInstance<Transaction>();
            transaction->Run([&] { transaction->AddAction(inAction); });
            isCommitted = true;
            if (inSendMessages) pool.CallHooks();
        }
        pool.Post();
        return 0;
    } catch (const exIllegalReentrancy&) {
        if (isCommitted) throw; // by a hook that heard of the change
        return ORX::kResult_Failure;
    } catch (const std::bad_alloc&) {
        return ORX::kResult_OutOfMemory;
    }
}

void Executor::RefuseNesting() const
{
    if (mIsExecuting) throw exIllegalReentrancy();
}

void Executor::Undo(ORX::UInt32 inCount, const IUndoStackRef& inUndoStack)
{
    UndoStack& undoStack = GetStack(inUndoStack);
    const Execution execution(mIsExecuting);
    std::vector<UndoEntry> entries;
    {
        const ORX::CriticalSectionLock lock(GetBackendLock());
        // Refused as a whole before anything moves: with two entries done, a count of three
        // throws. GetBackEntries steps back without a check of its own and depends on this one.
        if (undoStack.GetBackCount() < inCount) throw exExecutorCantGoBack();
        entries = undoStack.GetBackEntries(inCount);
    }
    ReplayEntries(undoStack, entries, UndoEntryOf, RedoEntryOf);
}

void Executor::Redo(ORX::UInt32 inCount, const IUndoStackRef& inUndoStack)
{
    UndoStack& undoStack = GetStack(inUndoStack);
    const Execution execution(mIsExecuting);
    std::vector<UndoEntry> entries;
    {
        const ORX::CriticalSectionLock lock(GetBackendLock());
        if (undoStack.GetForwardCount() < inCount) throw exExecutorCantGoForward();
        entries = undoStack.GetForwardEntries(inCount);
    }
    ReplayEntries(undoStack, entries, RedoEntryOf, UndoEntryOf);
}

// Leaves what as many single calls would leave, and tells of it once. When an entry fails, those before it are put
// back.
void Executor::ReplayEntries(UndoStack& ioStack, const std::vector<UndoEntry>& inEntries, Replay inReplay,
                             Replay inPutBack)
{
    // A count of zero ends here. LaterChanges takes the minimum over the entries and needs at
    // least one.
    if (inEntries.empty()) return;
    std::optional<DataLock::Revocation> revocation;
    if (std::any_of(inEntries.begin(), inEntries.end(), [](const UndoEntry& entry) { return entry.revokedDataLock; }))
        revocation.emplace(*mDataLock);
    MessagePool pool;
    const InstalledMessagePipe installed(pool);
    const AnsweredEdit replay(nullptr);
    {
        const ORX::CriticalSectionLock lock(GetBackendLock());
        LaterChanges changes(ioStack, inEntries);
        std::size_t done = 0;
        try {
            for (const UndoEntry& entry : inEntries) {
                changes.GoTo(entry);
                inReplay(ioStack, entry);
                // Counted only once the entry is replayed. If the third of three entries throws,
                // done is 2, and the handler puts back entry 1 and then entry 0, the reverse of
                // the replay.
                ++done;
                pool.FindHearers();
            }
            changes.MakeAll();
        } catch (...) {
            TryStep([&] {
                for (; done > 0; --done) {
                    changes.GoTo(inEntries[done - 1]);
                    inPutBack(ioStack, inEntries[done - 1]);
                    pool.FindHearers();
                }
            });
            TryStep([&] { changes.MakeAll(); });
            TryStep([&] {
                pool.CallHooks();
                if (done > 0) pool.Post(); // so many entries stay replayed
            });
            throw;
        }
        pool.CallHooks();
    }
    pool.Post();
}

bool Executor::CanUndo(const IUndoStackRef& inUndoStack) { return GetStack(inUndoStack).CanGoBack(); }
ORX::UInt32 Executor::GetUndoCount(const IUndoStackRef& inUndoStack) { return inUndoStack->GetBackCount(); }
bool Executor::CanRedo(const IUndoStackRef& inUndoStack) { return GetStack(inUndoStack).CanGoForward(); }
ORX::UInt32 Executor::GetRedoCount(const IUndoStackRef& inUndoStack) { return GetStack(inUndoStack).GetForwardCount(); }
void Executor::ClearUndoStack(const IUndoStackRef& inUndoStack) { GetStack(inUndoStack).Clear(); }
void Executor::ClearRedo(const IUndoStackRef& inUndoStack) { GetStack(inUndoStack).ClearForward(); }

void Executor::ExecuteWithMessagePool(NotificationImpl& inNode, const ORX::Message& inMessage)
{
    MessagePool pool;
    const InstalledMessagePipe installed(pool);
    inNode.SendMessage(inMessage);
    pool.Broadcast();
}

void Executor::GetChildren(bool, NodeList& ioChildren) const { ioChildren.emplace_back(mChangeIndex); }

void Executor::OnChildMessage(const ORX::Message& inMessage)
{
    // SetIndex on the child ends up here, and listeners of the executor hear of it as a message
    // from the executor itself.
    if (ORX::MessageAs<ChangeIndexChangedMessage>(inMessage)) SendMessage(ExecutorChangeIndexChangedMessage(this));
}

} // namespace BE
