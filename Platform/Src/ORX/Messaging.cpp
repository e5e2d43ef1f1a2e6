#include "ORX/Messaging.h"

#include <algorithm>
#include <deque>
#include <unordered_map>
#include <vector>

namespace ORX {

UInt32 HashMessageTypeNameToMessageID(const char* inTypeName) noexcept
{
    UInt32 hash = 2166136261u;                                      // FNV-1a
    for (; *inTypeName; ++inTypeName) hash = (hash ^ UInt8(*inTypeName)) * 16777619u;
    return hash ? hash : 1;
}

// What a listener has on one station.
struct Listener::Place {
    ImmutableString station;
    WeakReference reference;
    UInt64 number;                                                  // places are numbered in the order they were taken
    Place* next;                                                    // of the same listener
};

// All stations that have listeners; the others take no room. Never destroyed, since listeners may outlive static objects.
class StationTable {
public:
    struct Receiver {
        Listener* listener;
        WeakReference reference;
    };
    using Receivers = std::shared_ptr<const std::vector<Receiver>>;

    static StationTable& Get()
    {
        static auto* const sTable = new StationTable;
        return *sTable;
    }

    void Add(ImmutableString inStation, Listener& inListener)
    {
        WeakReference reference = inListener.GetWeakReference();
        const std::lock_guard lock(mLock);
        Station& station = mStations[inStation];
        const auto [position, isNew] = station.places.try_emplace(&inListener);
        if (!isNew) return;
        station.receivers.reset();
        Listener::Place& place = position->second;
        place = {inStation, std::move(reference), mNextNumber++, inListener.mPlaces.load(std::memory_order_relaxed)};
        inListener.mPlaces.store(&place, std::memory_order_release);
    }

    void Remove(ImmutableString inStation, Listener& inListener)
    {
        const std::lock_guard lock(mLock);
        RemoveLocked(inStation, inListener);
    }

    void RemoveFromAll(Listener& inListener)
    {
        const std::lock_guard lock(mLock);
        while (const Listener::Place* const place = inListener.mPlaces.load(std::memory_order_relaxed))
            RemoveLocked(place->station, inListener);
    }

    void Dispose(ImmutableString inStation)
    {
        const std::lock_guard lock(mLock);
        const auto found = mStations.find(inStation);
        if (found == mStations.end()) return;
        for (auto& [listener, place] : found->second.places) Unlink(*listener, place);
        mStations.erase(found);
    }

    // Those who stand on the station now, in the order they came. The list is kept until somebody comes or leaves.
    Receivers GetReceivers(ImmutableString inStation)
    {
        const std::lock_guard lock(mLock);
        const auto found = mStations.find(inStation);
        if (found == mStations.end()) return nullptr;
        Station& station = found->second;
        if (!station.receivers) station.receivers = MakeReceivers(station.places);
        return station.receivers;
    }

private:
    using Places = std::unordered_map<Listener*, Listener::Place>;
    struct Station {
        Places places;
        Receivers receivers;
    };

    static Receivers MakeReceivers(const Places& inPlaces)
    {
        std::vector<const Places::value_type*> ordered;
        ordered.reserve(inPlaces.size());
        for (const auto& entry : inPlaces) ordered.push_back(&entry);
        std::sort(ordered.begin(), ordered.end(), [](auto* a, auto* b) { return a->second.number < b->second.number; });

        auto receivers = std::make_shared<std::vector<Receiver>>();
        receivers->reserve(ordered.size());
        for (const auto* entry : ordered) receivers->push_back({entry->first, entry->second.reference});
        return receivers;
    }

    void RemoveLocked(ImmutableString inStation, Listener& inListener)
    {
        const auto found = mStations.find(inStation);
        if (found == mStations.end()) return;
        Station& station = found->second;
        const auto position = station.places.find(&inListener);
        if (position == station.places.end()) return;
        Unlink(inListener, position->second);
        station.places.erase(position);
        station.receivers.reset();
        if (station.places.empty()) mStations.erase(found);
    }

    // A listener whose list becomes empty may be gone the moment after, so the store is the last that touches it.
    static void Unlink(Listener& inListener, const Listener::Place& inPlace)
    {
        Listener::Place* place = inListener.mPlaces.load(std::memory_order_relaxed);
        if (place == &inPlace) return inListener.mPlaces.store(inPlace.next, std::memory_order_release);
        while (place->next != &inPlace) place = place->next;
        place->next = inPlace.next;
    }

    std::mutex mLock;
    std::unordered_map<ImmutableString, Station> mStations;
    UInt64 mNextNumber = 0;
};

void Listener::LeaveAllStations() noexcept
{
    StationTable::Get().RemoveFromAll(*this);
}

void StationRegistry::RegisterStation(const ImmutableString& inName)
{
    KEL_REQUIRE(!inName.empty());
}

ImmutableString StationRegistry::RegisterUniqueStation()
{
    static std::atomic<UInt64> sNext{1};
    return ImmutableString::CreateDynamic("orx.station." + std::to_string(sNext.fetch_add(1, std::memory_order_relaxed)));
}

void StationRegistry::DisposeStation(const ImmutableString& inName)
{
    StationTable::Get().Dispose(inName);
}

void StationUtils::AddListener(const ImmutableString& inStation, Listener* inListener)
{
    KEL_REQUIRE(inListener != nullptr);
    StationTable::Get().Add(inStation, *inListener);
}

void StationUtils::RemoveListener(const ImmutableString& inStation, Listener* inListener)
{
    if (inListener) StationTable::Get().Remove(inStation, *inListener);
}

void StationUtils::BroadcastMessage(const ImmutableString& inStation, const Message& inMessage)
{
    const StationTable::Receivers receivers = StationTable::Get().GetReceivers(inStation);
    if (!receivers) return;
    for (const auto& [listener, reference] : *receivers)
        if (const ORXUnknownRef alive = LockedWeakReference(reference)) listener->OnMessage(inMessage);
}

namespace {

// Calls that wait for the user-interface thread.
struct PostedCalls {
    std::mutex lock;
    std::deque<std::function<void()>> calls;
    UInt64 taken = 0;                                               // how many calls ever left the queue

    static PostedCalls& Get()
    {
        static auto* const sCalls = new PostedCalls;
        return *sCalls;
    }

    void Add(std::function<void()> inCall)
    {
        const std::lock_guard guard(lock);
        calls.push_back(std::move(inCall));
    }

    UInt64 End()
    {
        const std::lock_guard guard(lock);
        return taken + calls.size();
    }

    // The next call, or nothing when the queue has come to inEnd.
    std::function<void()> Take(UInt64 inEnd)
    {
        const std::lock_guard guard(lock);
        if (taken >= inEnd) return nullptr;
        std::function<void()> call = std::move(calls.front());
        calls.pop_front();
        ++taken;
        return call;
    }
};

} // namespace

void StationUtils::PostMessageToUIThread(const ImmutableString& inStation, const Message& inMessage, bool)
{
    PostedCalls::Get().Add([station = inStation, message = inMessage.Clone()] { BroadcastMessage(station, *message); });
}

void AsyncCallFromMainThread(std::function<void()> inCall)
{
    KEL_REQUIRE(inCall != nullptr);
    PostedCalls::Get().Add(std::move(inCall));
}

void Messaging::Initialize() {}

void Messaging::Terminate()
{
    // One at a time and without the lock: what a call holds may post again while it is destroyed.
    PostedCalls& posted = PostedCalls::Get();
    while (posted.Take(posted.End())) {}
}

std::size_t Messaging::DeliverPosted()
{
    PostedCalls& posted = PostedCalls::Get();
    const UInt64 end = posted.End();
    std::size_t count = 0;
    for (; const std::function<void()> call = posted.Take(end); ++count) call();
    return count;
}

} // namespace ORX
