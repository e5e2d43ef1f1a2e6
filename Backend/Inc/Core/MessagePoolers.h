#pragma once
#include <algorithm>
#include <unordered_set>
#include <vector>

#include "ORX/Messaging.h"
#include "kelcore/Contract.h"
#include "kelcore/ProcessWide.h"

namespace BE {

using MessagePtr = ORX::ObjectPtr<ORX::Message>;

class MessagePoolerBase {
public:
    virtual ~MessagePoolerBase() = default;
    virtual void GetMessageIDs(std::vector<ORX::UInt32>& ioIDs) const = 0;
    virtual MessagePtr Prepare(MessagePtr inMessage) const = 0;
    virtual MessagePtr Combine(MessagePtr inOneMessage, MessagePtr inAnotherMessage) const = 0;
};

// The first message stays. A special pooler overrides Merge to let it take in something of the later ones.
template <class MessageClass>
class SimpleMessagePooler : public MessagePoolerBase {
public:
    void GetMessageIDs(std::vector<ORX::UInt32>& ioIDs) const override { ioIDs.push_back(MessageClass::GetID()); }
    MessagePtr Prepare(MessagePtr inMessage) const override { return inMessage; }
    MessagePtr Combine(MessagePtr inOneMessage, MessagePtr inAnotherMessage) const override
    {
        KEL_REQUIRE(inOneMessage->GetMessageID() == MessageClass::GetID());
        KEL_REQUIRE(inAnotherMessage->GetMessageID() == MessageClass::GetID());
        Merge(static_cast<MessageClass&>(*inOneMessage), static_cast<const MessageClass&>(*inAnotherMessage));
        return inOneMessage;
    }
protected:
    virtual void Merge(MessageClass& /*ioKept*/, const MessageClass& /*inSent*/) const {}
};

template <class Range>
void ExtendRange(Range& ioRange, const Range& inOther)
{
    ioRange.start = std::min(ioRange.start, inOther.start);
    ioRange.end = std::max(ioRange.end, inOther.end);
}

// The first message stays and its range grows.
template <class T>
class RangeMessagePooler : public SimpleMessagePooler<T> {
    void Merge(T& ioKept, const T& inSent) const override { ExtendRange(ioKept, inSent); }
};

// What a node relays for others, each with a message of its own. It is merged as one, and delivered one by one.
struct MessageBundle {
    virtual ~MessageBundle() = default;
    std::vector<MessagePtr> messages;
};

// The first message of each subject stays.
template <class MessageClass>
class RelayedMessagePooler final : public SimpleMessagePooler<MessageClass> {
public:
    MessagePtr Prepare(MessagePtr inMessage) const override
    {
        return std::make_shared<Bundle>(static_cast<const MessageClass&>(*inMessage));
    }

private:
    struct Bundle final : MessageClass, MessageBundle {
        explicit Bundle(const MessageClass& inFirst) : MessageClass(inFirst) { Add(inFirst); }
        void Add(const MessageClass& inSent)
        {
            if (subjects.insert(dynamic_cast<const void*>(inSent.subject.Get())).second)
                messages.push_back(inSent.Clone());
        }
        std::unordered_set<const void*> subjects;
    };
    void Merge(MessageClass& ioKept, const MessageClass& inSent) const override
    {
        dynamic_cast<Bundle&>(ioKept).Add(inSent);
    }
};

// The subjects of all messages are gathered in one plural message.
template <class SingularMessage, class PluralMessage>
class VectorMessagePooler : public MessagePoolerBase {
public:
    void GetMessageIDs(std::vector<ORX::UInt32>& ioIDs) const override
    {
        ioIDs.insert(ioIDs.end(), {PluralMessage::GetID(), SingularMessage::GetID()});
    }
    MessagePtr Prepare(MessagePtr inMessage) const override
    {
        auto* singular = ORX::MessageAs<SingularMessage>(*inMessage);
        return singular ? std::make_shared<PluralMessage>(*singular) : inMessage;
    }
    MessagePtr Combine(MessagePtr inOneMessage, MessagePtr inAnotherMessage) const override
    {
        KEL_REQUIRE(inOneMessage->GetMessageID() == PluralMessage::GetID());
        KEL_REQUIRE((inAnotherMessage->GetMessageID() == SingularMessage::GetID()) ||
                    (inAnotherMessage->GetMessageID() == PluralMessage::GetID()));
        auto& subjects = static_cast<PluralMessage&>(*inOneMessage).subjects;
        if (auto* singular = ORX::MessageAs<SingularMessage>(*inAnotherMessage)) {
            subjects.push_back(singular->subject);
        } else {
            auto& more = static_cast<const PluralMessage&>(*inAnotherMessage).subjects;
            subjects.insert(subjects.end(), more.begin(), more.end());
        }
        return inOneMessage;
    }
};

class MessagePoolerDatabase {
public:
    static void AddPooler(const MessagePoolerBase* inPooler);
    static const MessagePoolerBase* FindPooler(ORX::UInt32 inMessageID);
    static std::vector<const MessagePoolerBase*> GetPoolers(); // in order of registration
    static void ClearPoolers();
};

// Registers the one instance of a pooler class, which serves documents that change while the process ends, too.
template <class Pooler>
void AddPooler()
{
    MessagePoolerDatabase::AddPooler(&kelcore::ProcessWide<Pooler>());
}

} // namespace BE
