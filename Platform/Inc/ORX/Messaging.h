#pragma once
#include <atomic>
#include <functional>
#include <typeinfo>
#include <vector>

#include "ORX/Sharing.h"
#include "ORX/Strings.h"
#include "ORX/Unknown.h"

namespace ORX {

UInt32 HashMessageTypeNameToMessageID(const char* inTypeName) noexcept;

// A change that listeners hear of. A message is a struct with its payload: struct XChanged : MessageImpl<XChanged>.
class Message {
public:
    virtual ~Message() = default;
    virtual ObjectPtr<Message> Clone() const = 0;
    UInt32 GetMessageID() const noexcept { return mMessageID; }

protected:
    explicit Message(UInt32 inMessageID) noexcept : mMessageID(inMessageID) {}

private:
    UInt32 mMessageID;
};

template <class T>
class MessageImpl : public Message {
public:
    MessageImpl() noexcept : Message(GetID()) {}

    static UInt32 GetID() noexcept
    {
        static const UInt32 sID = HashMessageTypeNameToMessageID(typeid(T).name());
        return sID;
    }

    ObjectPtr<Message> Clone() const override { return std::make_shared<T>(static_cast<const T&>(*this)); }
};

// The message as T when it is one, else null.
template <class T>
const T* MessageAs(const Message& inMessage) noexcept
{
    return inMessage.GetMessageID() == T::GetID() ? static_cast<const T*>(&inMessage) : nullptr;
}
template <class T>
T* MessageAs(Message& ioMessage) noexcept
{
    return ioMessage.GetMessageID() == T::GetID() ? static_cast<T*>(&ioMessage) : nullptr;
}

// Hears the messages of the stations that it was added to. Every listening class is an ORX_BROKERED_OBJECT, which
// answers GetWeakReference. Add it from the constructor of the concrete class, not of an abstract part.
class Listener {
public:
    virtual void OnMessage(const Message& inMessage) = 0;
    virtual WeakReference GetWeakReference() const = 0;

protected:
    Listener() = default;
    Listener(const Listener&) {} // a copy stands on no station
    Listener& operator=(const Listener&) { return *this; }
    ~Listener()
    {
        if (mPlaces.load(std::memory_order_acquire)) LeaveAllStations();
    }

private:
    friend class StationTable;
    struct Place;
    void LeaveAllStations() noexcept;

    std::atomic<Place*> mPlaces{nullptr}; // a list, changed under the lock of the stations
};

// A station is a name with listeners.
namespace StationRegistry {
void RegisterStation(const ImmutableString& inName);
ImmutableString RegisterUniqueStation();
void DisposeStation(const ImmutableString& inName);
} // namespace StationRegistry

namespace StationUtils {
// A listener stands on a station once. The station need not be registered. Once removed, it hears nothing more, not
// even the rest of a broadcast that is under way on this thread.
void AddListener(const ImmutableString& inStation, Listener* inListener);
void RemoveListener(const ImmutableString& inStation, Listener* inListener);

// Calls every listener at once on this thread, in the order they were added.
void BroadcastMessage(const ImmutableString& inStation, const Message& inMessage);

// Queues a copy for a broadcast on the user-interface thread.
void PostMessageToUIThread(const ImmutableString& inStation, const Message& inMessage, bool inWait = false);
} // namespace StationUtils

// Listeners that wait until what they belong to is complete, so that no other thread calls them while it is being made.
class LateListeners {
public:
    void Add(const ImmutableString& inStation, Listener& inListener);
    void Remove(const ImmutableString& inStation, const Listener& inListener);
    void Join(); // has those who are still there hear from now on

    // Makes those wait who are added on this thread while it lives.
    class Scope {
    public:
        explicit Scope(LateListeners& ioListeners) noexcept;
        ~Scope();
        Scope(const Scope&) = delete;
        Scope& operator=(const Scope&) = delete;

    private:
        LateListeners* const mOuter;
    };

private:
    struct Entry {
        ImmutableString station;
        Listener* listener;
        WeakReference reference;
    };
    std::vector<Entry> mEntries;
};

// Queues a call for the user-interface thread.
void AsyncCallFromMainThread(std::function<void()> inCall);

namespace Messaging {
void Initialize();
void Terminate(); // throws away what is still queued

// For the event loop of the user-interface thread: runs what was queued when the call began, first in, first out,
// and answers how many that were. An exception leaves it with the rest still queued.
std::size_t DeliverPosted();

// Whether the calling thread is the one that delivers or, as long as none has, the one that called Initialize. Without
// either, each thread counts as that.
bool IsUIThread() noexcept;
} // namespace Messaging

} // namespace ORX
