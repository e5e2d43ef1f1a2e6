#pragma once
#include <atomic>

#include "BE/Core/INotification.h"
#include "ORX/Messaging.h"

namespace BE {

class MessagePipe;

// The voice and the ear of a node. Its station exists once somebody has asked for the name.
class NotificationImpl : public INotification {
    ORX_PART(NotificationImpl, INotification, NotificationImpl)
    ORX_INTERFACE_ID(NotificationImpl, "87f30cd3-a83e-40d0-adce-c133ea037ab2")

    // The base name is a literal, as a rule that of the class.
    explicit NotificationImpl(const char* inBaseStationName);
    ~NotificationImpl() override;
    NotificationImpl(const NotificationImpl&) = delete;
    NotificationImpl& operator=(const NotificationImpl&) = delete;

    ORX::ImmutableString GetStationName() override;
    bool HasStation() const { return !mStationName.load().empty(); } // without one, nobody outside listens

    // Hears what a direct child has to tell, after the change is complete. Relay here what your own listeners should
    // hear.
    virtual void OnChildMessage(const ORX::Message& /*inMessage*/) {}

    // Within an execution the message is kept until the end of it and merged with others; else it goes out at once.
    virtual void SendMessage(const ORX::Message& inMessage) = 0;

    // Where the calling thread's messages go; null outside an execution. Setting answers the one before.
    static MessagePipe* GetCurrentMessagePipe() noexcept;
    static MessagePipe* SetCurrentMessagePipe(MessagePipe* inPipe) noexcept;

    // Tells the listeners of the station, on the user-interface thread.
    void PostToStation(const ORX::Message& inMessage) const;

private:
    const char* const mBaseStationName;
    std::atomic<ORX::ImmutableString> mStationName;
};
using NotificationImplRef = ORX::InterfaceRef<NotificationImpl>;

} // namespace BE
