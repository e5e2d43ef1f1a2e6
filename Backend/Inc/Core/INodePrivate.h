#pragma once
#include <unordered_set>

#include "BE/Core/IExecutor.h"
#include "BE/Core/INode.h"

namespace BE {

class Node;

struct NodeHash {
    std::size_t operator()(const INodePrivateRef& inNode) const noexcept
    {
        return std::hash<const void*>()(inNode.Get());
    }
};
using NodeSet = std::unordered_set<INodePrivateRef, NodeHash>;

// What nodes ask of each other: links upwards, and the services of the root of their tree. A node without a root has
// ID 0, an empty root string and the simple executor.
struct INodePrivate : ORX::ORXUnknown {
    ORX_INTERFACE_ID(INodePrivate, "0e6f57f1-62d4-4771-b456-ae01ebc88a50")

    // Parents are not counted: one that goes removes its children first.
    virtual void AddParent(Node* inParent, bool inQuiet) = 0;
    virtual void RemoveParent(Node* inParent) = 0;

    virtual Node* GetRoot() const = 0;      // null in no rooted tree
    virtual void SetRoot(Node* inRoot) = 0; // for the node and all below it
    virtual void RefreshRoot() = 0;         // lets go of a root that no parent leads to

    // Adds the node and all below it, each once.
    virtual void CollectSubtree(bool inOwnedOnly, NodeSet& ioNodes) = 0;

    virtual void SetDirty() = 0; // after a change that leaves no step of undo
    virtual IExecutorRef GetExecutor() = 0;
    virtual ORX::ConstString GetRootString() = 0;

    virtual ORX::SInt64 NewNodeID() = 0;
    virtual ORX::SInt64 PeekID() const = 0; // gives no new ID
    virtual void SetNodeID(ORX::SInt64 inID) = 0;
    virtual void RegisterNodeWithRoot(const INodeRef& inNode) = 0;
    virtual void UnregisterNodeWithRoot(const INodeRef& inNode) = 0;

    virtual bool IsActive() const = 0;
};

} // namespace BE
