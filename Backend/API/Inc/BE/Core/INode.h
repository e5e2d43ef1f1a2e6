#pragma once
#include <vector>

#include "ORX/Messaging.h"
#include "ORX/Unknown.h"

namespace BE {

class DataReader;
class DataWriter;

struct INodePrivate;
using INodePrivateRef = ORX::InterfaceRef<INodePrivate>;
using NodeList = std::vector<INodePrivateRef>;

// An object of a document. A node may have several parents.
struct INode : ORX::ORXUnknown {
    ORX_INTERFACE_ID(INode, "33558572-f9fd-47cf-a1f7-6d3a5bb523e8")

    // Unique in the document and given on the first call; 0 as long as the node belongs to no document.
    virtual ORX::SInt64 GetNodeID() = 0;

    // Links a child that the caller holds and lists in GetChildren; an empty reference does nothing. Quiet: the parent
    // need not hear what the child has to tell already.
    virtual void AddChild(const INodePrivateRef& inChild, bool inQuiet) = 0;
    virtual void RemoveChild(const INodePrivateRef& inChild) = 0;

    // Send a message from this node at once. Both are the same: only the hooks that hear it hold the backend lock.
    virtual void ExecuteWithMessagePool(const ORX::Message& inMessage) = 0;
    virtual void ExecuteWithMessagePoolUnlocked(const ORX::Message& inMessage) = 0;

    // The distinct nodes from this one on downwards.
    virtual std::size_t GetSubtreeNodeCount(bool inOwnedOnly) = 0;

    // The record that the node's base classes keep in a file.
    virtual bool Read(DataReader& inReader) = 0;
    virtual void Write(DataWriter& inWriter) = 0;

    // Appends the children; empty references are allowed. With inOwnedOnly a class may leave out what it only refers
    // to.
    virtual void GetChildren(bool inOwnedOnly, NodeList& ioChildren) const = 0;
};
using INodeRef = ORX::InterfaceRef<INode>;

} // namespace BE
