/*
 * Keeps a graph of nodes in which a node may have several parents and remembers the root it
 * belongs to. Linking a child hands it the root and then enters the parent; unlinking makes the
 * child look for another parent with a root and pass the outcome on to its own children. IDs,
 * dirty marks, the executor and the root string are asked of the root, and there is a plain answer
 * where none is found.
 */
#include "Core/Node.h"

#include <cassert>

#include "BE/Core/BackendLock.h"
#include "Core/DocumentThread.h"
#include "Core/MessagePool.h"
#include "Core/SimpleExecutor.h"
#include "kelcore/Contract.h"

namespace BE {

namespace {

// Guards the parents of all nodes. Taken after the backend lock and before the locks of other classes.
ORX::CriticalSection sNodeLock;

// The last references that guests let go of until the next delivery. They end together, since each turn at the backend
// lock may have to be waited for. The posted call owns them.
class LeftNodes {
public:
    ~LeftNodes()
    {
        {
            const std::lock_guard lock(sLock);
            // From here on Add opens a new batch, so the nodes in this one belong to the
            // destructor alone. The lock goes before the wait for the backend, or guests in Add
            // would have to wait as well.
            sOpen = nullptr;
        }
        const ORX::CriticalSectionLock lock(GetBackendLock());
        mNodes.clear();
    }

    static void Add(ORX::InterfaceRef<Node> inLast)
    {
        const std::lock_guard lock(sLock);
        if (!sOpen) {
            auto nodes = std::make_shared<LeftNodes>();
            sOpen = nodes.get();
            // Moved, so that the guest keeps no share: they may neither end on its thread nor under this lock.
            ORX::AsyncCallFromMainThread([nodes = std::move(nodes)] {});
        }
        // The posted call may already be over on the main thread, but the destructor waits for
        // sLock, so the batch cannot end before the node is in it.
        sOpen->mNodes.push_back(std::move(inLast));
    }

private:
    static inline constinit std::mutex sLock;
    static inline LeftNodes* sOpen = nullptr;

    std::vector<ORX::InterfaceRef<Node>> mNodes;
};

} // namespace

Node::~Node()
{
#ifndef NDEBUG
    const ORX::CriticalSectionLock lock(sNodeLock);
    assert(mLinkedChildCount == 0 && "A node has to remove its children before it goes.");
    // A child may go while it is still linked. Its parents would otherwise count it on and fail
    // the assertion above.
    for (Node* const parent : mParents.GetAll()) --parent->mLinkedChildCount;
#endif
}

void Node::AddChild(const INodePrivateRef& inChild, bool inQuiet)
{
    if (!inChild) return;
    // A parent without a root leaves the child's alone, since another parent may have given it.
    // Done before linking, so that OnParentAdded meets a child that has its root.
    if (mRoot) inChild->SetRoot(mRoot);
    inChild->AddParent(this, inQuiet);
}

// Mostly called by destructors, which must not throw for a child that was never there.
void Node::RemoveChild(const INodePrivateRef& inChild)
{
    if (inChild) inChild->RemoveParent(this);
}

void Node::AddParent(Node* inParent, bool inQuiet)
{
    KEL_REQUIRE(inParent != NULL);
    {
        const ORX::CriticalSectionLock lock(sNodeLock);
        [[maybe_unused]] const bool isNew = mParents.Insert(inParent);
#ifndef NDEBUG
        inParent->mLinkedChildCount += isNew;
#endif
    }
    if (MessagePipe* const pipe = GetCurrentMessagePipe(); pipe && !inQuiet) pipe->OnParentAdded(*this, *inParent);
}

void Node::RemoveParent(Node* inParent)
{
    KEL_REQUIRE(inParent != NULL);
    const ORX::CriticalSectionLock lock(sNodeLock);
    [[maybe_unused]] const bool wasThere = mParents.Erase(inParent);
#ifndef NDEBUG
    inParent->mLinkedChildCount -= wasThere;
#endif
    RefreshRoot();
}

// On the document's own thread it drops the reference under the backend lock, and so comes here again.
bool Node::TakeLastReference() noexcept
{
    static thread_local bool sIsLocked = false;
    // The inner call, made when the reference is dropped below, leaves the ending to its caller.
    // Children that go along with the node pass here too, as the backend lock is already held.
    if (sIsLocked) return false;
    auto last = ORX::InterfaceRef<Node>::Adopt(this);
    if (!IsDocumentThread()) {
        LeftNodes::Add(std::move(last));
        return true;
    }
    const ORX::CriticalSectionLock lock(GetBackendLock());
    sIsLocked = true;
    last = nullptr;
    sIsLocked = false;
    return true;
}

ParentList Node::GetParents() const
{
    const ORX::CriticalSectionLock lock(sNodeLock);
    return mParents.GetAll();
}

std::size_t Node::GetParentCount() const
{
    const ORX::CriticalSectionLock lock(sNodeLock);
    return mParents.GetCount();
}

bool Node::HasParent(const std::function<bool(const Node&)>& inIsMeant) const
{
    const ORX::CriticalSectionLock lock(sNodeLock);
    // The predicate runs under sNodeLock, so it must not be the first to take the backend lock,
    // which comes before this one.
    return mParents.Find([&](const Node* parent) { return inIsMeant(*parent); });
}

Node* Node::FindRootOfParents() const
{
    const Node* const rooted = mParents.Find([](const Node* parent) { return parent->GetRoot() != nullptr; });
    return rooted ? rooted->GetRoot() : nullptr;
}

void Node::SetRoot(Node* inRoot)
{
    // Also ends the walk at a node that is reached again through a second parent or a ring.
    if (inRoot == mRoot) return;
    if (mRoot && mNodeID != 0) UnregisterNodeWithRoot(INodeRef(this));
    mRoot = inRoot;
    if (mRoot && mNodeID != 0) RegisterNodeWithRoot(INodeRef(this));

    NodeList children;
    GetChildren(false, children);
    for (const INodePrivateRef& child : children) {
        if (!child) continue;
        // A new root holds for all children. When the root is lost, a child may still have another
        // parent with one, so each looks for itself.
        if (inRoot)
            child->SetRoot(inRoot);
        else
            child->RefreshRoot();
    }
}

void Node::RefreshRoot()
{
    if (!mRoot) return;
    Node* root = nullptr;
    {
        const ORX::CriticalSectionLock lock(sNodeLock);
        // Another parent with the same root is enough to change nothing. Otherwise a parent with
        // any root will do: a node of root A whose remaining parents have none and B moves to B,
        // and with no such parent it ends up without a root.
        if (mParents.Find([this](const Node* parent) { return parent->GetRoot() == mRoot; })) return;
        root = FindRootOfParents();
    }
    SetRoot(root);
}

void Node::CollectSubtree(bool inOwnedOnly, NodeSet& ioNodes)
{
    // A node already in the set is not entered again, so a ring ends and a shared child counts
    // once: A with children B and C, which both have D, gives 4.
    if (!ioNodes.emplace(this).second) return;
    NodeList children;
    GetChildren(inOwnedOnly, children);
    for (const INodePrivateRef& child : children)
        if (child) child->CollectSubtree(inOwnedOnly, ioNodes);
}

std::size_t Node::GetSubtreeNodeCount(bool inOwnedOnly)
{
    NodeSet nodes;
    CollectSubtree(inOwnedOnly, nodes);
    return nodes.size();
}

ORX::SInt64 Node::GetNodeID()
{
    if (mNodeID == 0) {
        // Zero means no ID. Without a root NewNodeID gives zero again, so the node stays without
        // an ID and the next call tries anew.
        mNodeID = NewNodeID();
        RegisterNodeWithRoot(INodeRef(this));
    }
    return mNodeID;
}

void Node::SetNodeID(ORX::SInt64 inID)
{
    if (inID == 0 && mNodeID != 0) UnregisterNodeWithRoot(INodeRef(this));
    mNodeID = inID;
    if (inID != 0) RegisterNodeWithRoot(INodeRef(this));
}

void Node::SetDirty()
{
    if (Node* const root = GetRootToAsk()) root->SetDirty();
}

IExecutorRef Node::GetExecutor()
{
    if (Node* const root = GetRootToAsk()) return root->GetExecutor();
    return SimpleExecutor::Get();
}

ORX::ConstString Node::GetRootString()
{
    Node* const root = GetRootToAsk();
    return root ? root->GetRootString() : ORX::ConstString();
}

ORX::SInt64 Node::NewNodeID()
{
    Node* const root = GetRootToAsk();
    return root ? root->NewNodeID() : 0;
}

void Node::RegisterNodeWithRoot(const INodeRef& inNode)
{
    if (Node* const root = GetRootToAsk()) root->RegisterNodeWithRoot(inNode);
}

void Node::UnregisterNodeWithRoot(const INodeRef& inNode)
{
    if (Node* const root = GetRootToAsk()) root->UnregisterNodeWithRoot(inNode);
}

void Node::SendMessage(const ORX::Message& inMessage)
{
    if (MessagePipe* const pipe = GetCurrentMessagePipe())
        pipe->Append(*this, inMessage);
    else
        ExecuteWithMessagePool(inMessage);
}

// A guest must not even ask for the executor, which is that of the tree.
void Node::ExecuteWithMessagePool(const ORX::Message& inMessage)
{
    if (IsDocumentThread()) return ExecutorImpl::ExecuteWithMessagePool(*this, inMessage);
    MessagePool pool;
    pool.Append(*this, inMessage);
    pool.Broadcast();
}
void Node::ExecuteWithMessagePoolUnlocked(const ORX::Message& inMessage) { ExecuteWithMessagePool(inMessage); }

} // namespace BE
