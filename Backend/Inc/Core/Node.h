#pragma once
#include <functional>

#include "Core/ExecutorImpl.h"
#include "Core/INodePrivate.h"
#include "Core/NotificationImpl.h"
#include "Core/ParentSet.h"
#include "Core/PropertyActionsImpl.h"

namespace BE {

class Archive;

// The base of every object of a document: its place in the tree, its messages, its properties, and a front end of
// the document's executor.
//
// A class with children holds counted references to them, lists them in GetChildren, calls AddChild for each after
// its construction, and RemoveChild in its destructor at the latest.
class Node : public INode,
             public INodePrivate,
             public NotificationImpl,
             public PropertyActionsImpl,
             public ExecutorImpl {
    ORX_PART(Node, INode, INodePrivate, NotificationImpl, PropertyActionsImpl, ExecutorImpl)
public:
    explicit Node(const char* inBaseName) : NotificationImpl(inBaseName) {}
    ~Node() override;

    ORX::SInt64 GetNodeID() override;
    void AddChild(const INodePrivateRef& inChild, bool inQuiet) override;
    void RemoveChild(const INodePrivateRef& inChild) override;
    void ExecuteWithMessagePool(const ORX::Message& inMessage) override;
    void ExecuteWithMessagePoolUnlocked(const ORX::Message& inMessage) override;
    std::size_t GetSubtreeNodeCount(bool inOwnedOnly) override;
    bool Read(DataReader& inReader) override;
    void Write(DataWriter& inWriter) override;

    void AddParent(Node* inParent, bool inQuiet) override;
    void RemoveParent(Node* inParent) override;
    Node* GetRoot() const override { return mRoot; }
    void SetRoot(Node* inRoot) override;
    void RefreshRoot() override;
    void CollectSubtree(bool inOwnedOnly, NodeSet& ioNodes) override;
    ORX::SInt64 PeekID() const override { return mNodeID; }
    void SetNodeID(ORX::SInt64 inID) override;
    bool IsActive() const override { return false; }

    // Services of the root, which overrides them. A root that does not, and a node without a root, answer like the
    // simple executor, 0, empty, or do nothing.
    void SetDirty() override;
    IExecutorRef GetExecutor() override;
    ORX::ConstString GetRootString() override;
    ORX::SInt64 NewNodeID() override;
    void RegisterNodeWithRoot(const INodeRef& inNode) override;
    void UnregisterNodeWithRoot(const INodeRef& inNode) override;

    void SendMessage(const ORX::Message& inMessage) override;
    ORX::ORXUnknownRef GetSelfReference() override { return INodeRef(this); }

    // The node's own record: ID and persistent properties. A base class with a record of its own overrides this, and
    // Read and Write follow.
    virtual void SerializePart(Archive& outer);
    void RegisterWithRoot(); // once it has an ID

    // Children know their parents by plain pointers, so a guest must not end a node: it hands its last reference over.
    bool TakeLastReference() noexcept;

    ParentList GetParents() const;
    std::size_t GetParentCount() const;
    // Whether one is as it is meant, asked under the node lock. While fewer and fewer are, each is asked about once.
    bool HasParent(const std::function<bool(const Node&)>& inIsMeant) const;

private:
    // The root when it is another node. It answers for the tree; a root that asked itself would never end.
    Node* GetRootToAsk() const { return mRoot == this ? nullptr : mRoot; }

    Node* FindRootOfParents() const; // under the node lock

    ORX::SInt64 mNodeID = 0;
    Node* mRoot = nullptr;
    ParentSet mParents;
#ifndef NDEBUG
    ORX::UInt32 mLinkedChildCount = 0; // finds parents that leave dead pointers behind
#endif
};

// The base of objects that never have children.
class NodeWithNoChildren : public Node {
    ORX_PART(NodeWithNoChildren, Node, NodeWithNoChildren)
    ORX_INTERFACE_ID(NodeWithNoChildren, "811925c7-a6e7-446e-a87e-bfecf068b2c9")
    using Node::Node;
    void AddChild(const INodePrivateRef&, bool) override {}
    void RemoveChild(const INodePrivateRef&) override {}
    void GetChildren(bool, NodeList&) const override {}
};

// Links or unlinks a range of references as children of a node.
template <class Iterator>
void AddChildNodes(INode& inNode, Iterator inFirst, Iterator inLast, bool inQuiet = false)
{
    for (; inFirst != inLast; ++inFirst) inNode.AddChild(INodePrivateRef(*inFirst), inQuiet);
}
template <class Iterator>
void RemoveChildNodes(INode& inNode, Iterator inFirst, Iterator inLast)
{
    for (; inFirst != inLast; ++inFirst) inNode.RemoveChild(INodePrivateRef(*inFirst));
}

} // namespace BE
