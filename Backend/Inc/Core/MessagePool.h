#pragma once
#include <functional>
#include <unordered_map>

#include "Core/MessagePipe.h"
#include "Core/MessagePoolers.h"
#include "Core/Node.h"

namespace BE {

// Collects what nodes have to tell during an execution and delivers it afterwards: merged per node by the poolers,
// children before parents, each message to the parents of its node and then to the listeners. What is not broadcast is
// thrown away with the pool.
class MessagePool final : public MessagePipe {
public:
    explicit MessagePool(bool inToParentsOnly = false) : mToParentsOnly(inToParentsOnly) {}

    void Append(Node& inNode, const ORX::Message& inMessage) override;
    void OnParentAdded(const Node& inNode, Node& inParent) override;

    // Ends when the hooks of the parents have nothing more to tell. The pool has to be the thread's pipe meanwhile.
    void Broadcast();

private:
    using NodeRef = ORX::InterfaceRef<Node>;

    struct Sent {
        NodeRef node;
        MessagePtr message;
    };

    // What a node, or a node below it, has yet to tell.
    struct Entry {
        NodeRef node;
        std::vector<MessagePtr> messages; // one of a type, in the order in which the types came up
        std::vector<Entry*> affectedChildren;
        bool isAffected = false;
        bool isVisited = false; // its delivery is on the call stack
    };

    Entry* FindEntry(const Node& inNode);
    Entry& GetEntry(Node& inNode);
    void Pool(Entry& ioEntry, MessagePtr inMessage);
    void MarkAffected(Entry& ioEntry);
    void MarkParent(Entry& ioChild, Node& inParent);
    bool Deliver(Entry& ioEntry);
    bool DeliverChildren(Entry& ioEntry);
    void DeliverMessage(Node& inNode, const ORX::Message& inMessage) const;

    const bool mToParentsOnly;
    std::vector<Sent> mSent;
    std::unordered_map<const Node*, Entry> mEntries;
    std::vector<ORX::UInt32> mMergeableIDs; // kept for its memory
};

// Makes a change of the document of a node that has no undo: under the backend lock, and the nodes tell of it when all
// of it is done. A hook that heard of it earlier would work on half a document.
void ChangeAtOnce(INodePrivate& inNode, const std::function<void()>& inChange);

} // namespace BE
