/*
 * Tests the executor of a document: its undo history, the number it gives to each state, the data
 * lock and the refusal of nested edits. Most tests change the value of the document or of a child
 * node and watch the messages that arrive at a hook. An edit revokes the data lock from its
 * client, runs the action and then sends its messages, unless the action is marked to keep the
 * lock. Two tests at the end cover nodes without a document and a shared single instance.
 */
#include <thread>

#include "BE/Core/BackendLock.h"
#include "Core/AnsweredEdit.h"
#include "Core/SimpleExecutor.h"
#include "ORX/Files.h"
#include "ORX/Registry.h"
#include "Support/DocumentTest.h"
#include "Support/OwnRegistry.h"

namespace BE {

// An action that calls a function while it is committed.
struct CallAction {
    // The call is made in the middle of the edit, so it can try things that are refused there. The
    // action adds no steps, but still gets an entry in the history.
    std::function<void()> mCall;
    void Commit(ITransaction&) const { mCall(); }
};

class LockClient final : public IDataLockClient {
    ORX_OBJECT(LockClient, IDataLockClient)
public:
    void OnDataLockRevoked() override
    {
        // Counted before the callback runs, so a callback that throws has been counted, too.
        ++mRevocations;
        if (onRevoked) onRevoked();
    }
    int mRevocations = 0;
    std::function<void()> onRevoked;
};

struct ExecutorTests : DocumentTest {
    IExecutorRef mExecutor{mDocument};
    ORX::InterfaceRef<LockClient> mClient = ORX::NewInstance<LockClient>();
    // Each successful TryLock writes a new cookie here; a test that needs the older one has to
    // copy it first.
    ORX::UInt32 mCookie = 0;

    void Set(int inValue) { EXPECT_EQ(mExecutor->ExecuteAction(mDocument->CreateSetValueAction(inValue)), 0); }
    bool TryLock() { return mExecutor->GetDataLock()->TryLock(mClient, mCookie); }
};

TEST_F(ExecutorTests, HistoryAndChangeIndex)
{
    for (const int value : {1, 2, 3}) Set(value);
    mExecutor->Undo(3);
    EXPECT_EQ(mDocument->GetValue(), 0);
    EXPECT_EQ(mExecutor->GetChangeIndex(), 0u);
    EXPECT_EQ(mExecutor->GetUndoStack()->GetCurrentIndex(), 0u);
    EXPECT_THROW(mExecutor->Undo(), exExecutorCantGoBack);
    // Three entries can be redone. Asking for four is refused as a whole, and the value stays at 0
    // until the next line.
    EXPECT_THROW(mExecutor->Redo(4), exExecutorCantGoForward);
    mExecutor->Redo(2);
    EXPECT_EQ(mDocument->GetValue(), 2);
    EXPECT_EQ(mExecutor->GetChangeIndex(), 2u);

    Set(9);
    EXPECT_EQ(mExecutor->GetChangeIndex(), 4u); // 3 is the number of a state that is gone
    EXPECT_EQ(mExecutor->GetUndoCount(), 3u);
    EXPECT_FALSE(mExecutor->CanRedo());
    // A new edit after an undo drops the entries that could be redone; the two left and the new
    // one make three.
    EXPECT_EQ(mExecutor->GetUndoStack()->GetCurrentIndex(), IUndoStack::kNoRedo);
}

// The number of a state tells whether a project is what its file holds.
TEST_F(ExecutorTests, AnEditOfAnotherStackLeadsToStatesOfItsOwn)
{
    const IArbitraryStackExecutorRef executor(mDocument);
    const IUndoStackRef stack = CreateFreeUndoStack();
    std::map<ORX::UInt32, int> values{{0, 0}};
    const auto check = [&] {
        // emplace keeps the value first seen with a number. If the number comes back with another
        // value, the check below fails.
        const auto state = values.emplace(mExecutor->GetChangeIndex(), mDocument->GetValue()).first;
        EXPECT_EQ(state->second, mDocument->GetValue()) << "in state " << state->first;
    };
    Set(1);
    check();
    executor->ExecuteAction(mDocument->CreateSetValueAction(2), stack);
    check();
    for (int round = 0; round < 2; ++round) {
        // Undo and redo of this stack lead from 2 to 0 and then to 1, not back to 2. The state
        // reached must therefore not get the number it had before.
        mExecutor->Undo();
        check();
        mExecutor->Redo();
        check();
        executor->Undo(stack);
        check();
        executor->Redo(stack);
        check();
    }

    const ORX::UInt32 state = mExecutor->GetChangeIndex();
    // With nothing in between, undo and redo on one stack do lead back to the same state and its
    // number.
    executor->Undo(stack);
    EXPECT_NE(mExecutor->GetChangeIndex(), state);
    executor->Redo(stack);
    EXPECT_EQ(mExecutor->GetChangeIndex(), state);
}

TEST_F(ExecutorTests, DepthOfTheUndoStack)
{
    const IUndoStackRef stack = CreateFreeUndoStack();
    EXPECT_EQ(stack->GetMaxUndoDepth(), 32u);
    ORX::RegistryKey settings;
    settings.Create(ORX::GetRegistrySettingsKey());
    settings.SetUInt32Value("UndoStackDepth", 10);
    EXPECT_EQ(CreateFreeUndoStack()->GetMaxUndoDepth(), 10u);
    // New stacks read this setting, so it is put back to the default.
    settings.SetUInt32Value("UndoStackDepth", 32);

    const IArbitraryStackExecutorRef executor(mDocument);
    const auto execute = [&](int value) {
        executor->ExecuteAction(mDocument->CreateSetValueAction(value), mClient, stack);
    };

    for (int i = 0; i < 4; ++i) execute(i);
    stack->SetMaxUndoDepth(2);
    EXPECT_EQ(stack->GetBackCount(), 4u); // takes effect with the next execution
    execute(5);
    EXPECT_EQ(stack->GetUndoInfos().size(), 2u);
    EXPECT_TRUE(stack->GetUndoInfos()[0] == mClient);
    // The edit with 5 cut the history down to the edits that set 3 and 5. Undoing both leads to
    // the value before 3, which is 2.
    executor->Undo(2, stack);
    EXPECT_EQ(mDocument->GetValue(), 2);
    EXPECT_FALSE(mExecutor->CanUndo()); // its own stack has nothing to do with it

    stack->SetMaxUndoDepth(0);
    // With a depth of 0 an edit is still carried out, but no entry is kept for it.
    execute(7);
    EXPECT_EQ(mDocument->GetValue(), 7);
    EXPECT_TRUE(stack->GetUndoInfos().empty());
}

TEST_F(ExecutorTests, UndoThatFailsLeavesTheDocumentAsItWas)
{
    bool fails = false;
    struct Step {
        // A reference, so that the test can switch the failure on and off while the entry lies in
        // the history.
        bool& mFails;
        void Do() const {}
        void Undo() const
        {
            if (mFails) throw std::runtime_error("no");
        }
    };
    mExecutor->ExecuteAction(CreateAction(Step{fails}));
    Set(1);
    Set(2);
    fails = true;
    // The two setters are undone first, and then the oldest entry fails. They have to be done
    // again, which brings back the value 2 and all three entries.
    EXPECT_THROW(mExecutor->Undo(3), std::runtime_error);
    EXPECT_EQ(mDocument->GetValue(), 2);
    EXPECT_EQ(mExecutor->GetUndoCount(), 3u);
    EXPECT_EQ(mExecutor->GetChangeIndex(), 3u);
    fails = false;
    mExecutor->Undo(3);
    EXPECT_EQ(mDocument->GetValue(), 0);
}

TEST_F(ExecutorTests, RefusesNesting)
{
    EXPECT_THROW(mExecutor->ExecuteAction(CreateAction(CallAction{[&] { Set(1); }})), exIllegalReentrancy);
    // Here the refusal comes back as a negative result and not as an exception. Even an undo of no
    // steps counts as nesting.
    EXPECT_LT(mExecutor->ExecuteActionWithoutUndo(CreateAction(CallAction{[&] { mExecutor->Undo(0); }}), true, false),
              0);
    // The messages of an edit are sent while it still counts as running, so a hook cannot start
    // another one.
    mDocument->onChildMessage = [&](const ORX::Message&) { EXPECT_THROW(Set(2), exIllegalReentrancy); };
    Set(3);
    EXPECT_EQ(mDocument->GetValue(), 3);

    // Without messages an execution may come from within another.
    mDocument->onChildMessage = {};
    const IActionRef inner = mDocument->CreateSetValueAction(4);
    mExecutor->ExecuteAction(
        CreateAction(CallAction{[&] { EXPECT_EQ(mExecutor->ExecuteActionWithoutUndo(inner, false, false), 0); }}));
    EXPECT_EQ(mDocument->GetValue(), 4);
}

TEST_F(ExecutorTests, EditStaysAndIsToldWhenAHookThrows)
{
    const TestNodeRef child = ORX::NewInstance<TestNode>();
    mDocument->Add(child);
    int heard = 0;
    mDocument->onChildMessage = [&](const ORX::Message&) {
        ++heard;
        throw std::runtime_error("no");
    };
    EXPECT_THROW(mExecutor->ExecuteAction(child->CreateSetValueAction(1)), std::runtime_error);
    EXPECT_EQ(heard, 2); // of the child and of the new state
    // The lock must be free again although the edit ended with an exception.
    EXPECT_TRUE(TryLock());
    EXPECT_EQ(child->GetValue(), 1);
    EXPECT_THROW(mExecutor->Undo(), std::runtime_error);
    EXPECT_EQ(heard, 4);
    EXPECT_EQ(child->GetValue(), 0);
    // The undo was complete before the hook threw, so its entry has left the undo side.
    EXPECT_EQ(mExecutor->GetUndoCount(), 0u);
}

// A document that is never less than its child, as a nested sequence is never shorter than it was.
struct AnsweringHooks : ExecutorTests {
    AnsweringHooks()
    {
        mDocument->Add(mChild);
        mDocument->onChildMessage = [this](const ORX::Message&) {
            // The comparison also ends the exchange: once the document has caught up with its
            // child, a further message leads to no answer.
            if (mDocument->GetValue() < mChild->GetValue())
                AnswerEdit(SetTestValueAction{mDocument, mChild->GetValue()});
        };
    }
    void SetChild(int inValue) { mExecutor->ExecuteAction(mChild->CreateSetValueAction(inValue)); }

    const TestNodeRef mChild = ORX::NewInstance<TestNode>();
};

TEST_F(AnsweringHooks, ChangeTheDocumentAsAPartOfTheEdit)
{
    // The document goes to 5, stays at 5 while the child drops to 3, and goes to 7. Each answer
    // belongs to the edit that caused it, so there are three entries and one undo takes back both
    // values.
    SetChild(5);
    SetChild(3);
    SetChild(7);
    EXPECT_EQ(mDocument->GetValue(), 7);
    mExecutor->Undo();
    EXPECT_EQ(mDocument->GetValue(), 5);
    mExecutor->Undo(2);
    EXPECT_EQ(mDocument->GetValue(), 0);
    mExecutor->Redo(3);
    EXPECT_EQ(mDocument->GetValue(), 7);

    // A change made without the executor is answered as well, but leaves no entry.
    mChild->SetValue(9);
    EXPECT_EQ(mDocument->GetValue(), 9);
    EXPECT_EQ(mExecutor->GetUndoCount(), 3u);
}

TEST_F(ExecutorTests, ManyStepsAtOnceLeaveWhatSingleStepsLeave)
{
    const TestNodeRef bin = ORX::NewInstance<TestNode>(), leaf = ORX::NewInstance<TestNode>();
    bin->Add(leaf);
    int cached = 0;
    // The hook stands for a node that keeps something derived from its child. It has to hear of
    // the last value even if the bin is out of the document by then.
    bin->onChildMessage = [&](const ORX::Message&) { cached = leaf->GetValue(); };
    struct AddNode {
        TestNodeRef mParent, mNode;
        void Do() const { mParent->Add(mNode); }
        void Undo() const { mParent->Remove(mNode); }
    };
    mExecutor->ExecuteAction(CreateAction(AddNode{mDocument, bin}));
    mExecutor->ExecuteAction(leaf->CreateSetValueAction(1));
    mExecutor->ExecuteAction(leaf->CreateSetValueAction(2));

    leaf->GetStationName();
    // Delivers what is already waiting, so that the counts below belong to the undo and the redo
    // alone.
    ORX::Messaging::DeliverPosted();
    // Goes from 2 over 1 to 0 and then takes the bin out of the document. The three steps together
    // lead to one posted message.
    mExecutor->Undo(3);
    EXPECT_EQ(cached, 0);
    EXPECT_EQ(ORX::Messaging::DeliverPosted(), 1u);
    mExecutor->Redo(3);
    EXPECT_EQ(cached, 2);
    EXPECT_EQ(ORX::Messaging::DeliverPosted(), 1u);
}

TEST_F(ExecutorTests, EditsTakeTheDataLock)
{
    EXPECT_TRUE(TryLock());
    const ORX::UInt32 oldCookie = mCookie;
    const IActionRef keeping = CreateAction(CallAction{[] {}}, kKeepDataLock);
    mExecutor->ExecuteAction(keeping);
    EXPECT_EQ(mClient->mRevocations, 0);

    // Told once, and refused until the end, whatever else is tried or done within the edit.
    mExecutor->ExecuteAction(CreateAction(CallAction{[&] {
        EXPECT_FALSE(TryLock());
        EXPECT_THROW(Set(1), exIllegalReentrancy);
        EXPECT_FALSE(TryLock());
        // The end of this inner execution must not open the lock again while the outer edit is
        // still running.
        mExecutor->ExecuteActionWithoutUndo(keeping, false, false);
        EXPECT_FALSE(TryLock());
    }}));
    EXPECT_EQ(mClient->mRevocations, 1);

    EXPECT_TRUE(TryLock());
    // A cookie from an earlier lock releases nothing: the client still holds the lock and is told
    // of the undo that follows.
    mExecutor->GetDataLock()->Unlock(oldCookie);
    mExecutor->Undo();
    EXPECT_EQ(mClient->mRevocations, 2);
    mExecutor->Undo(); // that entry never took the lock
    EXPECT_EQ(mClient->mRevocations, 2);

    EXPECT_TRUE(TryLock());
    // Redoes one entry that keeps the lock and one that takes it. The second is reason enough to
    // revoke the lock, once.
    mExecutor->Redo(2);
    EXPECT_EQ(mClient->mRevocations, 3);
}

TEST_F(ExecutorTests, ClientOfTheDataLockMayEditWhenItIsTold)
{
    EXPECT_TRUE(TryLock());
    // The client is told before the edit begins, so its own edit is accepted and becomes the
    // earlier of the two entries.
    mClient->onRevoked = [&] { Set(1); };
    mExecutor->ExecuteAction(CreateAction(CallAction{[&] { EXPECT_FALSE(TryLock()); }}));
    EXPECT_EQ(mDocument->GetValue(), 1);
    EXPECT_EQ(mExecutor->GetUndoCount(), 2u);
}

TEST_F(ExecutorTests, ClientThatThrowsLeavesTheDataLockFree)
{
    Set(1);
    mClient->onRevoked = [&] { Set(2); }; // refused: an undo has begun
    EXPECT_TRUE(TryLock());
    // The exception of the client ends the undo before anything is changed, and the value stays 1.
    EXPECT_THROW(mExecutor->Undo(), exIllegalReentrancy);
    EXPECT_EQ(mDocument->GetValue(), 1);
    EXPECT_TRUE(TryLock());
}

TEST_F(ExecutorTests, DataLockPassesFromClientToClient)
{
    const auto other = ORX::NewInstance<LockClient>();
    const IDataLockRef lock = mExecutor->GetDataLock();
    ORX::UInt32 otherCookie = 0;
    EXPECT_TRUE(TryLock());
    // Taking the lock again as the same client is no loss, so it is not told.
    EXPECT_TRUE(TryLock());
    EXPECT_EQ(mClient->mRevocations, 0);
    EXPECT_TRUE(lock->TryLock(other, otherCookie));
    EXPECT_EQ(mClient->mRevocations, 1);
    lock->Unlock(mCookie); // no longer its lock
    EXPECT_TRUE(TryLock());
    EXPECT_EQ(other->mRevocations, 1);
    lock->Unlock(mCookie);
    // The lock was given back just before, so passing it on revokes nothing and the count stays at
    // 1.
    EXPECT_TRUE(lock->TryLock(other, otherCookie));
    EXPECT_EQ(mClient->mRevocations, 1);
}

TEST_F(ExecutorTests, ReaderUnderTheBackendLockSeesWholeEdits)
{
    // Each edit changes the value twice; only even values may be seen.
    std::atomic<bool> done = false;
    // The thread joins when it goes out of scope, so the flag it reads is declared before it and
    // set before the end of the test.
    std::jthread reader([&] {
        while (!done) {
            const ORX::CriticalSectionLock lock(GetBackendLock());
            EXPECT_EQ(mDocument->GetValue() % 2, 0);
        }
    });
    for (int i = 0; i < 500; ++i) {
        Set(0);
        mExecutor->ExecuteAction(CreateAction(CallAction{[&] {
            mDocument->SetValue(1);
            // The odd value 1 exists only within the edit. A reader could see it only if the edit
            // ran without the backend lock.
            mDocument->SetValue(2);
        }}));
        mExecutor->Undo();
    }
    done = true;
}

TEST(SimpleExecutor, RunsActionsOfNodesWithoutADocument)
{
    const TestNodeRef parent = ORX::NewInstance<TestNode>(), node = ORX::NewInstance<TestNode>();
    // Set before the node is added, so neither the adding nor the edits may reach the parent.
    parent->onChildMessage = [](const ORX::Message&) { ADD_FAILURE(); };
    parent->Add(node);
    EXPECT_EQ(node->ExecuteAction(node->CreateSetValueAction(1)), 0);
    EXPECT_EQ(node->GetValue(), 1);
    EXPECT_FALSE(node->CanUndo());
    EXPECT_EQ(node->GetChangeIndex(), 1u);
    EXPECT_THROW(node->CanUndo(CreateFreeUndoStack()), kelcore::config::Error);

    const IActionRef nesting = CreateAction(CallAction{[&] { node->ExecuteAction(node->CreateSetValueAction(2)); }});
    EXPECT_THROW(node->ExecuteAction(nesting), exIllegalReentrancy);
    // Without undo and messages the same nesting is allowed, and the inner edit sets the value to
    // 2.
    EXPECT_EQ(ExecuteActionWithoutUndoOrNotification(nesting), 0);
    EXPECT_EQ(node->GetValue(), 2);
}

TEST(Singleton, LivesWhileItIsHeld)
{
    // Static, because a local class cannot use the automatic variables of the function around it.
    static std::atomic<int> sBuilt, sAlive;
    struct Once final : ORX::ORXUnknown {
        Once()
        {
            ++sBuilt;
            EXPECT_EQ(++sAlive, 1);
        }
        ~Once() override { --sAlive; }
        // The counting is left to the Singleton, which has to build the object on the first Get
        // and destroy it with the last reference.
        void AddRef() noexcept override { Singleton<Once>::AddRef(); }
        void Release() noexcept override { Singleton<Once>::Release(); }
        ORX::Result QueryInterface(const ORX::InterfaceID&, void**) noexcept override
        {
            return ORX::kResult_NoInterface;
        }
    };
    {
        // Four threads get and release the object over and over, so it may be built many times but
        // must never exist twice. The threads join at the end of this block, before the count is
        // checked.
        std::vector<std::jthread> threads;
        for (int i = 0; i < 4; ++i)
            threads.emplace_back([] {
                for (int j = 0; j < 5000; ++j) {
                    const auto once = Singleton<Once>::Get();
                    EXPECT_EQ(sAlive, 1);
                }
            });
    }
    EXPECT_EQ(sAlive, 0);
    const auto held = Singleton<Once>::Get();
    const int built = sBuilt;
    // While one reference is held, a further Get hands out the same object and builds none.
    Singleton<Once>::Get();
    EXPECT_EQ(sBuilt, built);
}

} // namespace BE
