#pragma once
#include "Core/NotificationImpl.h"

namespace BE {

class Node;

// Where the messages go that a thread's nodes send. Each thread has at most one.
class MessagePipe {
public:
    virtual ~MessagePipe() = default;
    virtual void Append(Node& inNode, const ORX::Message& inMessage) = 0;

    // The parent has to hear what the node and those below it are still going to tell.
    virtual void OnParentAdded(const Node& /*inNode*/, Node& /*inParent*/) {}
};

// Makes a pipe that of the calling thread for as long as it lives.
class InstalledMessagePipe {
public:
    explicit InstalledMessagePipe(MessagePipe& inPipe) : mPrevious(NotificationImpl::SetCurrentMessagePipe(&inPipe)) {}
    ~InstalledMessagePipe() { NotificationImpl::SetCurrentMessagePipe(mPrevious); }
    InstalledMessagePipe(const InstalledMessagePipe&) = delete;
    InstalledMessagePipe& operator=(const InstalledMessagePipe&) = delete;

private:
    MessagePipe* const mPrevious;
};

} // namespace BE
