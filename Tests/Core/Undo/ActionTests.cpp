/*
 * Runs actions on the test document and checks what they leave in values, log, messages and
 * history. An action is made from a struct that has either Do and Undo, or a Commit that adds its
 * steps to a transaction. Steps run in order and are undone backwards, and a failure in the middle
 * undoes the steps already done.
 */
#include "Support/DocumentTest.h"

#include "BE/Core/ICompoundAction.h"
#include "Support/TestProgress.h"

namespace BE {

struct ActionTests : DocumentTest {
    std::string mLog;

    // Copies of a step write to the same log through the reference. A step "a" that is done and
    // undone leaves "a-a".
    struct LogStep {
        std::string& mLog;
        std::string mName;
        void Do() const { mLog += mName; }
        void Undo() const { mLog += "-" + mName; }
    };
    struct ThrowingStep {
        void Do() const { throw std::runtime_error("no"); }
        void Undo() const {}
    };
    // Takes at least one action and adds them in the order of the arguments, which is the order
    // they run in.
    template <class First, class... Rest>
    static IActionRef Compound(const First& inFirst, const Rest&... inRest)
    {
        const ICompoundActionRef compound = CreateCompoundAction();
        compound->AddAction(inFirst);
        (compound->AddAction(inRest), ...);
        return IActionRef(compound);
    }
};

TEST_F(ActionTests, SetterActionsReadTheOldValueWhenCommitted)
{
    int messages = 0;
    mDocument->onChildMessage = [&](const ORX::Message& message) {
        messages += ORX::MessageAs<TestNodeChangedMessage>(message) != nullptr;
    };
    const TestNodeRef node = ORX::NewInstance<TestNode>();
    mDocument->Add(node);
    // Both actions are created while the value is 0. If the second read its old value now, undoing
    // it would give 0 instead of 1.
    const IActionRef first = node->CreateSetValueAction(1), second = node->CreateSetValueAction(2);
    EXPECT_EQ(node->GetValue(), 0);

    mDocument->ExecuteAction(first);
    mDocument->ExecuteAction(second);
    mDocument->ExecuteAction(second); // an equal value is an edit, too
    EXPECT_EQ(messages, 3);
    // The history holds 1, 2 and 2 again, so the first undo leads from 2 to 2. It still sends a
    // message, which makes three more.
    for (const int expected : {2, 1, 0}) {
        mDocument->Undo();
        EXPECT_EQ(node->GetValue(), expected);
    }
    EXPECT_EQ(messages, 6);
}

TEST_F(ActionTests, CheckOfASetter)
{
    CheckSetAction(*mDocument, &TestNode::CreateSetValueAction, &TestNode::GetValue, 5);
}

// As one that changes an effect, and then tells its plug-in.
void SetAndRefuseThree(TestNode& ioNode, int inValue)
{
    ioNode.SetValue(inValue);
    // The new value is already set when this throws, so the action itself has to put the old one
    // back.
    if (inValue == 3) throw std::runtime_error("The host fails.");
}

TEST_F(ActionTests, ASetterThatThrowsLeavesTheOldValue)
{
    using SetOrRefuse = SetAction<&TestNode::GetValue, &SetAndRefuseThree>;
    // Uses the plain setter, so that the old value of the next action is one that SetOrRefuse
    // cannot set. Undoing that action then fails and has to leave 4.
    mDocument->ExecuteAction(mDocument->CreateSetValueAction(3));
    mDocument->ExecuteAction(CreateAction(SetOrRefuse{mDocument, 4}));
    EXPECT_THROW(mDocument->ExecuteAction(CreateAction(SetOrRefuse{mDocument, 3})), std::runtime_error);
    EXPECT_EQ(mDocument->GetValue(), 4);
    EXPECT_THROW(mDocument->Undo(), std::runtime_error);
    EXPECT_EQ(mDocument->GetValue(), 4);
}

struct NestedAction {
    std::string& mLog;
    std::string mName;
    void Commit(ITransaction& transaction) const
    {
        transaction.AddAction(ActionTests::LogStep{mLog, "a"});
        // The lambdas copy the struct because they outlive it: the history still calls them after
        // the action is released. Capturing the bare pointer would leave them with a dead object.
        transaction.AddUndoable([=, *this] { mLog += mName; }, [=, *this] { mLog += "-" + mName; });
        transaction.AddAction(CreateAction(ActionTests::LogStep{mLog, "c"}));
    }
};

TEST_F(ActionTests, StepsRunInOrderAndBackwardsOnUndo)
{
    IActionRef action = CreateAction(NestedAction{mLog, "b"});
    mDocument->ExecuteAction(action);
    mDocument->ExecuteAction(action);
    action = nullptr;
    EXPECT_EQ(std::exchange(mLog, {}), "abcabc");
    mDocument->Undo(2);
    EXPECT_EQ(std::exchange(mLog, {}), "-c-b-a-c-b-a");
    mDocument->Redo();
    EXPECT_EQ(mLog, "abc");
    EXPECT_EQ(mDocument->GetUndoCount(), 1u);
}

TEST_F(ActionTests, ActionLivesUntilItIsCommitted)
{
    struct LettingGo {
        IActionRef& mHolder;
        std::shared_ptr<int> mAlive;
        void Commit(ITransaction&) const
        {
            // A local copy is needed, since the members would be gone if letting go of the holder
            // destroyed the action. The executor has to hold a reference of its own during the
            // commit.
            const std::weak_ptr<int> alive = mAlive;
            mHolder = nullptr;
            EXPECT_FALSE(alive.expired());
        }
    };
    IActionRef action;
    action = CreateAction(LettingGo{action, std::make_shared<int>()});
    mDocument->ExecuteAction(action);
    EXPECT_FALSE(action);
}

TEST_F(ActionTests, CompoundThatFailsLeavesNothingBehind)
{
    mDocument->ExecuteAction(mDocument->CreateSetValueAction(1));
    int messages = 0;
    const TestNodeRef node = ORX::NewInstance<TestNode>();
    mDocument->Add(node);
    // Set only now, so that the earlier edit and the adding of the node are not counted.
    mDocument->onChildMessage = [&](const ORX::Message&) { ++messages; };

    const IActionRef last = CreateAction(LogStep{mLog, "never"});
    const IActionRef action =
        Compound(mDocument->CreateSetValueAction(2), node->CreateSetValueAction(3), CreateAction(ThrowingStep{}), last);
    const auto progress = ORX::NewInstance<BE::Test::TestProgress>();
    ICompoundActionRef(action)->SetProgress(progress);
    EXPECT_THROW(mDocument->ExecuteAction(action), std::runtime_error);
    // The two setters were completed before the third action threw. The stage of the progress is
    // closed all the same.
    EXPECT_EQ(progress->steps, 2);
    EXPECT_EQ(progress->openStages, 0);
    EXPECT_EQ(mDocument->GetValue(), 1);
    EXPECT_EQ(node->GetValue(), 0);
    EXPECT_EQ(mLog, "");
    EXPECT_EQ(messages, 0);
    EXPECT_EQ(mDocument->GetUndoCount(), 1u);
    EXPECT_EQ(mDocument->GetChangeIndex(), 1u);
}

TEST_F(ActionTests, RollbackGoesOnWhenAnUndoFails)
{
    struct Stubborn {
        void Do() const {}
        void Undo() const { throw std::logic_error("cannot be undone"); }
    };
    const IActionRef action =
        Compound(CreateAction(LogStep{mLog, "a"}), CreateAction(Stubborn{}), CreateAction(ThrowingStep{}));
    // The error that started the rollback is the one thrown, not the logic_error from the failed
    // undo. The log shows that "a" was still undone after that.
    EXPECT_THROW(mDocument->ExecuteAction(action), std::runtime_error);
    EXPECT_EQ(mLog, "a-a");
}

TEST_F(ActionTests, DataLockFlagAndContainment)
{
    const IActionRef plain = CreateAction(ThrowingStep{}), keeping = CreateAction(ThrowingStep{}, kKeepDataLock);
    EXPECT_FALSE(plain->GetDataLockFlag());
    EXPECT_TRUE(Compound(keeping, keeping)->GetDataLockFlag());
    // One part that needs the data lock is enough for the whole compound to need it.
    EXPECT_FALSE(Compound(keeping, plain)->GetDataLockFlag());

    const IActionRef inner = Compound(plain), outer = Compound(keeping, inner);
    EXPECT_TRUE(plain->Contains(plain));
    EXPECT_FALSE(plain->Contains(keeping));
    EXPECT_TRUE(outer->Contains(plain));
    EXPECT_FALSE(inner->Contains(keeping));
    EXPECT_THROW(ICompoundActionRef(outer)->AddAction(outer), exCantCreateCircularAction);
    // The outer action already holds the inner one, so this would close a ring through two levels.
    EXPECT_THROW(ICompoundActionRef(inner)->AddAction(outer), exCantCreateCircularAction);
    EXPECT_THROW(ICompoundActionRef(inner)->AddAction(nullptr), ORX::NullInterfaceException);
}

} // namespace BE
