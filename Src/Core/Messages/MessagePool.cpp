#include "Core/MessagePool.h"

#include <optional>

#include "BE/Core/BackendLock.h"
#include "Core/AnsweredEdit.h"
#include "Core/DocumentThread.h"
#include "Core/UndoStack.h"
#include "kelcore/Debug.h"

namespace BE {

namespace {

template <class Function>
void ForEachMessage(const MessagePtr& inMessage, Function inFunction)
{
    const auto* const bundle = dynamic_cast<const MessageBundle*>(inMessage.get());
    if (!bundle) return inFunction(inMessage);
    for (const MessagePtr& message : bundle->messages) inFunction(message);
}

} // namespace

void MessagePool::Append(Node& inNode, const ORX::Message& inMessage)
{
    // While its delivery is still to come a node can tell more at once; anything else waits for the next round.
    Entry* const entry = FindEntry(inNode);
    if (entry && entry->isAffected) return Pool(*entry, inMessage.Clone());
    mSent.push_back({&inNode, inMessage.Clone()});
    KEL_TRACE("BE.MessagePool", 9, "Message pool size: " + std::to_string(mSent.size()));
}

void MessagePool::OnParentAdded(const Node& inNode, Node& inParent)
{
    Entry* const entry = FindEntry(inNode);
    if (entry && entry->isAffected) MarkParent(*entry, inParent);
}

void MessagePool::FindHearers()
{
    if (mSent.empty()) return;
    KEL_TRACE("BE.MessagePool", 9, "Broadcast received. Current pool size: " + std::to_string(mSent.size()));
    for (const auto& [node, message] : std::exchange(mSent, {})) {
        Node* const root = node->GetRoot();
        if (!root) continue;
        Pool(GetEntry(*node), message);
        mRoots.insert(root);
    }
}

void MessagePool::CallHooks()
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    for (FindHearers(); !mRoots.empty(); FindHearers())
        for (Node* const root : std::exchange(mRoots, {})) {
            Entry& entry = GetEntry(*root);
            if (Deliver(entry)) continue;
            FindChildrenAnew();
            Deliver(entry);
        }
}

void MessagePool::Post()
{
    for (Entry* const entry : std::exchange(mToPost, {}))
        for (const MessagePtr& message : std::exchange(entry->heard, {}))
            ForEachMessage(message, [&](const MessagePtr& each) { entry->node->PostToStation(*each); });
    if (mFailure) std::rethrow_exception(std::exchange(mFailure, nullptr));
}

void MessagePool::Broadcast()
{
    if (IsDocumentThread()) {
        CallHooks();
        return Post();
    }
    ORX::AsyncCallFromMainThread([sent = std::exchange(mSent, {}), toParentsOnly = mToParentsOnly] {
        MessagePool pool(toParentsOnly);
        const InstalledMessagePipe installed(pool);
        pool.mSent = sent;
        pool.Broadcast();
    });
}

MessagePool::Entry* MessagePool::FindEntry(const Node& inNode)
{
    const auto found = mEntries.find(&inNode);
    return found == mEntries.end() ? nullptr : &found->second;
}

MessagePool::Entry& MessagePool::GetEntry(Node& inNode)
{
    Entry& entry = mEntries[&inNode];
    if (!entry.node) entry.node = &inNode;
    return entry;
}

void MessagePool::Pool(Entry& ioEntry, MessagePtr inMessage)
{
    Merge(ioEntry.messages, std::move(inMessage));
    MarkAffected(ioEntry);
}

void MessagePool::Merge(Messages& ioMessages, MessagePtr inMessage)
{
    const auto find = [&](ORX::UInt32 inID) {
        return std::find_if(ioMessages.begin(), ioMessages.end(),
                            [=](const MessagePtr& m) { return m->GetMessageID() == inID; });
    };

    if (const MessagePoolerBase* const pooler = MessagePoolerDatabase::FindPooler(inMessage->GetMessageID())) {
        mMergeableIDs.clear();
        pooler->GetMessageIDs(mMergeableIDs);
        auto pooled = ioMessages.end();
        for (const ORX::UInt32 id : mMergeableIDs)
            if ((pooled = find(id)) != ioMessages.end()) break;
        if (pooled == ioMessages.end()) {
            inMessage = pooler->Prepare(std::move(inMessage));
        } else {
            MessagePtr kept = std::move(*pooled);
            ioMessages.erase(pooled);
            inMessage = pooler->Combine(std::move(kept), std::move(inMessage));
        }
    }
    if (find(inMessage->GetMessageID()) == ioMessages.end()) ioMessages.push_back(std::move(inMessage));
}

void MessagePool::MarkAffected(Entry& ioEntry)
{
    if (ioEntry.isAffected) return;
    ioEntry.isAffected = true;
    for (Node* const parent : ioEntry.node->GetParents()) MarkParent(ioEntry, *parent);
}

// A parent keeps the list of its affected children, because it may have ten thousand others.
void MessagePool::MarkParent(Entry& ioChild, Node& inParent)
{
    Entry& parent = GetEntry(inParent);
    parent.affectedChildren.push_back(&ioChild);
    MarkAffected(parent);
}

// Between the steps of one undo two scenes may have changed places. Each is then listed as a child of the other, and
// both would wait.
void MessagePool::FindChildrenAnew()
{
    for (auto& [node, entry] : mEntries) entry.affectedChildren.clear();
    for (auto& [node, entry] : mEntries) {
        if (!entry.isAffected) continue;
        for (Node* const each : node->GetParents())
            if (Entry* const parent = FindEntry(*each)) parent->affectedChildren.push_back(&entry);
    }
}

// False when the node has to wait for a child whose delivery is on the call stack; that child comes back to it.
bool MessagePool::Deliver(Entry& ioEntry)
{
    if (!ioEntry.isAffected) return true;
    if (ioEntry.isVisited) return false;

    ioEntry.isVisited = true;
    bool areChildrenDone = false;
    // The hooks may make this very node, or its children, tell more.
    while ((areChildrenDone = DeliverChildren(ioEntry)) && !ioEntry.messages.empty()) {
        const MessagePtr message = std::move(ioEntry.messages.front());
        ioEntry.messages.erase(ioEntry.messages.begin());
        ForEachMessage(message, [&](const MessagePtr& each) { DeliverMessage(ioEntry, each); });
    }
    ioEntry.isVisited = false;
    if (!areChildrenDone) return false;

    ioEntry.isAffected = false;
    for (Node* const parent : ioEntry.node->GetParents())
        if (Entry* const entry = FindEntry(*parent)) Deliver(*entry);
    return true;
}

bool MessagePool::DeliverChildren(Entry& ioEntry)
{
    std::vector<Entry*> waiting;
    for (std::size_t i = 0; i < ioEntry.affectedChildren.size(); ++i)
        if (Entry* const child = ioEntry.affectedChildren[i]; !Deliver(*child)) waiting.push_back(child);
    ioEntry.affectedChildren = std::move(waiting);
    return ioEntry.affectedChildren.empty();
}

void MessagePool::DeliverMessage(Entry& ioEntry, const MessagePtr& inMessage)
{
    // Held, because the hook of one parent may be the end of another.
    const ParentList parents = ioEntry.node->GetParents();
    for (const NodeRef& parent : std::vector<NodeRef>(parents.begin(), parents.end())) {
        try {
            parent->OnChildMessage(*inMessage);
        } catch (...) {
            if (!mFailure) mFailure = std::current_exception();
        }
    }
    if (mToParentsOnly || !ioEntry.node->HasStation()) return;
    if (ioEntry.heard.empty()) mToPost.push_back(&ioEntry);
    Merge(ioEntry.heard, inMessage);
}

void ChangeAtOnce(INodePrivate& inNode, const std::function<IUndoableRef()>& inChange)
{
    MessagePool pool;
    std::optional<InstalledMessagePipe> installed; // within an execution its pipe takes the messages
    if (!NotificationImpl::GetCurrentMessagePipe()) installed.emplace(pool);
    const TransactionRef answers = ORX::NewInstance<Transaction>();
    {
        const ORX::CriticalSectionLock lock(GetBackendLock());
        const IUndoableRef change = inChange();
        inNode.SetDirty();
        const IUndoStackRef history = inNode.GetExecutor()->GetUndoStack();
        // Within an execution it has its place in the history already.
        if (auto* const entries = dynamic_cast<UndoStack*>(history.Get()); entries && installed) {
            if (change) entries->AddChange(change);
            entries->AddChange(new Undoable(
                FunctionStep{[=] { DoSteps(answers->GetUndoables()); }, [=] { UndoSteps(answers->GetUndoables()); }}));
        }
    }
    const AnsweredEdit answered(answers);
    pool.Broadcast();
}

} // namespace BE
