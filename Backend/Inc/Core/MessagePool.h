#pragma once
#include <exception>
#include <functional>
#include <set>
#include <unordered_map>

#include "Core/MessagePipe.h"
#include "Core/MessagePoolers.h"
#include "Core/Node.h"

namespace BE {

// Collects what nodes have to tell during an execution and delivers it afterwards: merged per node by the poolers,
// children before parents. The parents hear it first, since their hooks may have to change the document in answer, and
// the listeners at the end. What is not delivered is thrown away with the pool.
class MessagePool final : public MessagePipe {
public:
    explicit MessagePool(bool inToParentsOnly = false) : mToParentsOnly(inToParentsOnly) {}

    void Append(Node& inNode, const ORX::Message& inMessage) override;
    void OnParentAdded(const Node& inNode, Node& inParent) override;

    // Notes who is to hear what has been told so far. For a node that leaves the document before the hooks are called.
    void FindHearers();

    // Calls the hooks of the parents until they have nothing more to tell, under the backend lock. The pool has to be
    // the thread's pipe meanwhile. A hook that throws keeps no other from hearing.
    void CallHooks();

    // Posts what the parents have heard. It comes once to each listener, however often the hooks were called. Then
    // throws what a hook has thrown, if any has.
    void Post();

    // Both, for what changes outside an edit. On the thread of a guest, that which owns the documents does it later.
    void Broadcast();

private:
    using NodeRef = ORX::InterfaceRef<Node>;

    using Messages = std::vector<MessagePtr>; // one of a type, in the order in which the types came up

    struct Sent {
        NodeRef node;
        MessagePtr message;
    };

    // What a node, or a node below it, has yet to tell.
    struct Entry {
        NodeRef node;
        Messages messages;
        Messages heard; // by the parents, and still to be posted
        std::vector<Entry*> affectedChildren;
        bool isAffected = false;
        bool isVisited = false; // its delivery is on the call stack
    };

    Entry* FindEntry(const Node& inNode);
    Entry& GetEntry(Node& inNode);
    void Pool(Entry& ioEntry, MessagePtr inMessage);
    void Merge(Messages& ioMessages, MessagePtr inMessage);
    void MarkAffected(Entry& ioEntry);
    void MarkParent(Entry& ioChild, Node& inParent);
    void FindChildrenAnew();
    bool Deliver(Entry& ioEntry);
    bool DeliverChildren(Entry& ioEntry);
    void DeliverMessage(Entry& ioEntry, const MessagePtr& inMessage);

    const bool mToParentsOnly;
    std::vector<Sent> mSent;
    std::set<Node*> mRoots; // whose nodes have something to tell; held by their entries
    std::unordered_map<const Node*, Entry> mEntries;
    std::vector<Entry*> mToPost;
    std::exception_ptr mFailure;            // of the first hook that threw
    std::vector<ORX::UInt32> mMergeableIDs; // kept for its memory
};

// Makes a change of the document of a node that has no undo: under the backend lock, and the nodes tell of it when all
// of it is done. A hook that heard of it earlier would work on half a document.
//
// The function answers the part of it that earlier edits must not meet, or nothing: see UndoStack::AddChange. What the
// hooks change in their turn belongs to that part.
void ChangeAtOnce(INodePrivate& inNode, const std::function<IUndoableRef()>& inChange);

} // namespace BE
