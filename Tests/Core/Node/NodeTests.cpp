/*
 * Exercises nodes that may have several parents: which root and ID they report, on which thread
 * and under which lock they end, and how their change messages travel. NodeTests works on bare
 * nodes and on mDocument from DocumentTest, while MessageTests adds a pooler and gives nodes a
 * hook that writes what it hears into mHeard. A change made during an execution is held back until
 * the execution ends; one made outside goes to the hooks at once, and one made on a foreign thread
 * waits for DeliverPosted on the thread of the document. Many expectations therefore depend on
 * what was delivered before, so the order of statements within a test matters.
 */
#include <thread>

#include "BE/Core/BackendLock.h"
#include "Core/DocumentThread.h"
#include "Core/MessagePoolers.h"
#include "ORX/Messaging.h"
#include "Support/DocumentTest.h"

namespace BE {

struct NodeTests : DocumentTest {
    static TestNodeRef NewNode(const std::string& inName = "") { return ORX::NewInstance<TestNode>(inName); }
};

TEST_F(NodeTests, RootFollowsTheParents)
{
    // The node shared gets two parents, left and right, and just left hangs below top. Removing
    // top thus cuts one of its two ways to the document.
    const TestNodeRef top = NewNode(), left = NewNode(), right = NewNode(), shared = NewNode();
    top->Add(left);
    left->Add(shared);
    right->Add(shared);
    EXPECT_EQ(shared->GetNodeID(), 0);
    EXPECT_EQ(shared->GetRoot(), nullptr);

    mDocument->Add(top);
    mDocument->Add(right);
    EXPECT_EQ(shared->GetRoot(), mDocument.Get());
    // Asking for the ID hands it out: it was 0 without a root, the first question below the
    // document gives 1, and the second must repeat that 1 instead of taking the next number.
    EXPECT_EQ(shared->GetNodeID(), 1);
    EXPECT_EQ(shared->GetNodeID(), 1);
    EXPECT_EQ(mDocument->GetSubtreeNodeCount(false), 7u); // the executor and its change index are nodes, too

    mDocument->Remove(top);
    EXPECT_EQ(left->GetRoot(), nullptr);
    EXPECT_EQ(shared->GetRoot(), mDocument.Get());
    right->Remove(shared);
    EXPECT_EQ(shared->GetRoot(), nullptr);
}

TEST_F(NodeTests, SharedNodeNeverKeepsARootThatIsGone)
{
    const TestDocumentRef other = ORX::NewInstance<TestDocument>();
    const TestNodeRef here = NewNode(), there = NewNode(), shared = NewNode();
    here->Add(shared);
    there->Add(shared);
    mDocument->Add(here);
    other->Add(there);
    // With a parent in each document, the one joined last counts. When that way is cut, the node
    // has to fall back to the document that still holds its other parent, not to null.
    EXPECT_EQ(shared->GetRoot(), other.Get());
    other->Remove(there);
    EXPECT_EQ(shared->GetRoot(), mDocument.Get());
}

// A guest may have come to it from one of its children.
TEST_F(NodeTests, EndsUnderTheLockOnTheThreadThatDelivers)
{
    struct End {
        std::thread::id thread;
        bool isLocked = false;
    };
    struct Mortal final : TestNode {
        explicit Mortal(End& outEnd) : end(outEnd) {}
        ~Mortal() override
        {
            // The attempt is made on a second thread because trying a lock on the thread that may
            // own it already proves nothing. If the attempt fails there, the lock was held while
            // the destructor ran.
            std::thread([this] { end.isLocked = !std::unique_lock(GetBackendLock(), std::try_to_lock); }).join();
            end.thread = std::this_thread::get_id();
        }
        // A reference into the test, so the End must outlive each Mortal that is built on it.
        End& end;
    };
    // Settles that this thread is the one that delivers, so that dropping the parent on another
    // thread below has to be handed over to it.
    ORX::Messaging::DeliverPosted();
    End end;
    const TestNodeRef child = NewNode();
    TestNodeRef parent = ORX::NewInstance<Mortal>(end);
    parent->Add(child);

    // Drops the last reference on a foreign thread. The node must not end there: it lives on,
    // still counted as a parent, until this thread delivers.
    std::thread([&] { parent = nullptr; }).join();
    EXPECT_EQ(child->GetParentCount(), 1u); // a message of the child would still find it
    ORX::Messaging::DeliverPosted();
    EXPECT_EQ(end.thread, std::this_thread::get_id());
    EXPECT_TRUE(end.isLocked);

    end = {};
    // After this line the action alone keeps its Mortal alive, and the undo stack keeps the
    // action. Clearing the stack ends the node right here, without a delivery. Resetting end first
    // makes sure that isLocked is not left over from the first half.
    mDocument->ExecuteAction(ORX::NewInstance<Mortal>(end)->CreateSetValueAction(1));
    mDocument->ClearUndoStack();
    EXPECT_TRUE(end.isLocked);
}

// The host may deliver for the first time long after its guests have begun, and stop the engine on any thread.
TEST_F(NodeTests, BelongsToTheThreadThatStartsTheEngineUntilAnotherDelivers)
{
    // Asks from a fresh thread. Once the engine is terminated no thread owns the document, so even
    // a fresh one counts as the document's thread and isGuest is false.
    const auto isGuest = [] {
        bool isDocumentThread = true;
        std::thread([&] { isDocumentThread = IsDocumentThread(); }).join();
        return !isDocumentThread;
    };
    ORX::Messaging::Terminate();
    EXPECT_FALSE(isGuest());
    ORX::Messaging::Initialize();
    EXPECT_TRUE(isGuest());

    TestNodeRef node = NewNode();
    // Nothing is checked after this but that the test comes to its end: a node given up by a
    // guest, with no delivery since, must not hinder Terminate on yet another thread.
    std::thread([&] { node = nullptr; }).join();
    std::thread(ORX::Messaging::Terminate).join();
}

TEST_F(NodeTests, ManyParentsLeaveInLinearTime)
{
    // Static, because the member function of a local class cannot use an automatic variable of the
    // test.
    static int sQuestions;
    struct Parent final : TestNode {
        Node* GetRoot() const override
        {
            ++sQuestions;
            return TestNode::GetRoot();
        }
    };
    constexpr int kParents = 1000;
    const TestNodeRef shared = NewNode(), keeper = NewNode();
    TestNodeRef top = NewNode();
    for (int i = 0; i < kParents; ++i) {
        const TestNodeRef parent = ORX::NewInstance<Parent>();
        parent->Add(shared);
        top->Add(parent);
    }
    // The keeper is the one parent outside top. With top removed, shared must find it among 1001
    // parents; with the keeper removed, it must find its way through one of the other 1000.
    keeper->Add(shared);
    mDocument->Add(keeper);
    mDocument->Add(top);

    sQuestions = 0;
    mDocument->Remove(top);
    EXPECT_EQ(shared->GetRoot(), mDocument.Get());
    mDocument->Add(top);
    mDocument->Remove(keeper);
    EXPECT_EQ(shared->GetRoot(), mDocument.Get());
    mDocument->Remove(top);
    EXPECT_EQ(shared->GetRoot(), nullptr);
    top = nullptr;
    // Allows ten questions per parent, 10000 in all. If each leaving parent made shared ask all
    // those that remain, a single removal of top would already cost about 1000 * 1000 / 2 =
    // 500000.
    EXPECT_LT(sQuestions, 10 * kParents);
}

TEST_F(NodeTests, RootThatOffersNoServices)
{
    const TestNodeRef root = NewNode(), node = NewNode();
    // The node names itself as its root without being a document, so GetRoot answers something
    // that can neither number nodes nor execute or undo actions. Both nodes must then act as if
    // they had no root.
    root->SetRoot(root.Get());
    root->Add(node);
    for (const TestNodeRef& each : {root, node}) {
        EXPECT_EQ(each->GetNodeID(), 0);
        each->SetNodeID(5);
        EXPECT_EQ(each->GetRootString(), u"");
        EXPECT_EQ(each->ExecuteAction(each->CreateSetValueAction(1)), 0);
        EXPECT_FALSE(each->CanUndo());
    }
}

TEST_F(NodeTests, AnswersItsInterfaces)
{
    const INodeRef node(mDocument);
    EXPECT_TRUE(INodePrivateRef(node) && INotificationRef(node) && NotificationImplRef(node) &&
                IPropertyActionsRef(node) && IPropertiesRef(node) && PropertiesImplRef(node) && IExecutorRef(node) &&
                IExecutorPrivateRef(node) && IArbitraryStackExecutorRef(node));
    EXPECT_FALSE(INodeRef(CreateFreeUndoStack()));
}

// What the hooks of all nodes hear, as "parent<child".
struct MessageTests : NodeTests {
    std::string mHeard;

    MessageTests()
    {
        AddPooler<SimpleMessagePooler<TestNodeChangedMessage>>();
        Listen(mDocument);
    }
    void Listen(const TestNodeRef& inNode)
    {
        // The parent is captured as a plain pointer: the hook belongs to that node, and a counted
        // reference in it would keep the node alive for good. Messages of other types, such as
        // those of the executor, are passed over.
        inNode->onChildMessage = [this, parent = inNode.Get()](const ORX::Message& message) {
            if (auto* changed = ORX::MessageAs<TestNodeChangedMessage>(message))
                mHeard += parent->GetName() + "<" + changed->subject->GetName() + " ";
        };
    }
    TestNodeRef AddNode(const TestNodeRef& inParent, const std::string& inName)
    {
        const TestNodeRef node = NewNode(inName);
        inParent->Add(node);
        Listen(node);
        return node;
    }
    // Runs any function as the Commit of an action, so that what it changes happens during an
    // execution.
    void Execute(const std::function<void()>& inChange)
    {
        struct Change {
            std::function<void()> mChange;
            void Commit(ITransaction&) const { mChange(); }
        };
        mDocument->ExecuteAction(CreateAction(Change{inChange}));
    }
};

TEST_F(MessageTests, EachNodeTellsOnceAndChildrenFirst)
{
    const TestNodeRef a = AddNode(mDocument, "a"), b = AddNode(mDocument, "b"), leaf = AddNode(a, "leaf");
    b->Add(leaf);
    Execute([&] {
        // Nine changes on three nodes may leave just four entries: one for each pair of parent and
        // child.
        for (int i = 0; i < 3; ++i)
            for (const TestNodeRef& node : {a, leaf, b}) node->SetValue(i);
        EXPECT_EQ(mHeard, "");
    });
    // The two parents come in any order, each after their child.
    EXPECT_EQ(mHeard.size(), std::string("a<leaf b<leaf document<a document<b ").size());
    // Taking the larger position asks that both parents of leaf heard before the document did. A
    // missing entry gives npos, the largest value, and fails as well.
    EXPECT_LT(std::max(mHeard.find("a<leaf"), mHeard.find("b<leaf")), mHeard.find("document<"));
    EXPECT_NE(mHeard.find("document<a"), std::string::npos);
    EXPECT_NE(mHeard.find("document<b"), std::string::npos);
}

TEST_F(MessageTests, SentOutsideAnExecutionItGoesOutAtOnce)
{
    AddNode(mDocument, "a")->SetValue(1);
    EXPECT_EQ(mHeard, "document<a ");
    // No parent leads from here to the document, so its hook must stay silent, whether the change
    // comes outside or during an execution.
    const TestNodeRef lonely = NewNode("lonely");
    AddNode(lonely, "child")->SetValue(1);
    Execute([&] { lonely->SetValue(1); });
    EXPECT_EQ(mHeard, "document<a ");
}

TEST_F(MessageTests, HooksRunOnTheThreadOfTheDocument)
{
    const TestNodeRef node = AddNode(mDocument, "a");
    ORX::Messaging::DeliverPosted(); // makes this thread the owner
    std::jthread([&] { node->SetValue(1); }).join();
    EXPECT_EQ(mHeard, "");
    ORX::Messaging::DeliverPosted();
    EXPECT_EQ(mHeard, "document<a ");
}

TEST_F(MessageTests, HooksMayChangeTheirChildAndOthers)
{
    const TestNodeRef a = AddNode(mDocument, "a"), b = AddNode(mDocument, "b"), leaf = AddNode(a, "leaf");
    // The counter ends the exchange: the hook changes leaf, which calls the hook again, and
    // without the early return this would never stop. The second message of leaf still comes
    // before those of a and b, as children go first.
    a->onChildMessage = [&, times = 0](const ORX::Message&) mutable {
        mHeard += "a<leaf ";
        if (++times > 1) return;
        leaf->SetValue(2); // while its message is being delivered
        a->SetValue(2);
        b->SetValue(2);
    };
    leaf->SetValue(1);
    EXPECT_EQ(mHeard, "a<leaf a<leaf document<a document<b ");
}

TEST_F(MessageTests, HooksMayDestroyAnotherParent)
{
    TestNodeRef first = AddNode(mDocument, "parent"), second = AddNode(mDocument, "parent");
    if (second.Get() < first.Get()) std::swap(first, second); // parents hear in the order of their addresses
    const TestNodeRef leaf = AddNode(first, "leaf");
    // This hook replaces the one that writes, so the single entry in mHeard comes from second. It
    // is joined during the first message, hears once, and is destroyed during the next one before
    // its turn.
    first->onChildMessage = [&, times = 0](const ORX::Message&) mutable {
        if (++times == 1) {
            struct AddLeaf {
                TestNodeRef mParent, mLeaf;
                void Do() const { mParent->Add(mLeaf); }
                void Undo() const {}
            };
            mDocument->ExecuteActionWithoutUndo(CreateAction(AddLeaf{second, leaf}), false, false);
            leaf->SetValue(2);
        } else {
            mDocument->Remove(std::exchange(second, nullptr));
        }
    };
    leaf->SetValue(1);
    EXPECT_EQ(mHeard, "parent<leaf ");
}

TEST_F(MessageTests, NewParentHearsWhatIsPending)
{
    const TestNodeRef a = AddNode(mDocument, "a"), b = AddNode(mDocument, "b"), leaf = AddNode(a, "leaf");
    // The change of a is still pending when b becomes its parent. Both b and the document must
    // hear of it, although b was no parent when the change was made.
    a->onChildMessage = [&](const ORX::Message&) {
        a->SetValue(1);
        b->Add(a);
    };
    leaf->SetValue(1);
    EXPECT_NE(mHeard.find("b<a"), std::string::npos);
    EXPECT_NE(mHeard.find("document<a"), std::string::npos);
}

class StationListener final : public ORX::Listener, public ORX::IWeakReferenceCapable {
    ORX_BROKERED_OBJECT(StationListener, ORX::IWeakReferenceCapable)
public:
    void OnMessage(const ORX::Message&) override { ++mMessages; }
    int mMessages = 0;
};

TEST_F(MessageTests, ListenersHearOnTheStation)
{
    const TestNodeRef named = AddNode(mDocument, "named"), unnamed = AddNode(mDocument, "unnamed");
    const ORX::ImmutableString station = named->GetStationName();
    EXPECT_EQ(station.View().substr(0, 17), "TestNode.Station.");
    EXPECT_EQ(named->GetStationName(), station);

    const auto listener = ORX::NewInstance<StationListener>();
    ORX::StationUtils::AddListener(station, listener.Get());
    Execute([&] {
        // Two nodes change, yet one message is posted: the two changes of named are joined, and
        // unnamed, whose station name nobody has asked for, adds none.
        for (const TestNodeRef& node : {named, unnamed, named}) node->SetValue(1);
    });
    EXPECT_EQ(listener->mMessages, 0);
    EXPECT_EQ(ORX::Messaging::DeliverPosted(), 1u);
    EXPECT_EQ(listener->mMessages, 1);

    // With both flags true nothing is posted for the listeners, but the hook of the document still
    // hears the change.
    mDocument->ExecuteActionWithoutUndo(named->CreateSetValueAction(3), true, true);
    EXPECT_EQ(ORX::Messaging::DeliverPosted(), 0u);
    EXPECT_EQ(mHeard, "document<named document<unnamed document<named ");
}

TEST_F(MessageTests, OwnersOfAnExecutorHearOfEachNewState)
{
    std::vector<ORX::UInt32> states;
    mDocument->onChildMessage = [&](const ORX::Message& message) {
        if (ORX::MessageAs<ExecutorChangeIndexChangedMessage>(message)) states.push_back(mDocument->GetChangeIndex());
    };
    Execute([] {});
    Execute([] {});
    mDocument->Undo();
    mDocument->Redo();
    // Empty actions count as states too: two executions give 1 and 2, undo goes back to 1 and redo
    // to 2.
    EXPECT_EQ(states, (std::vector<ORX::UInt32>{1, 2, 1, 2}));
}

} // namespace BE
