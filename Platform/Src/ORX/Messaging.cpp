#include "ORX/Messaging.h"

#include <algorithm>
#include <deque>
#include <thread>
#include <unordered_map>
#include <vector>

namespace ORX {

UInt32 HashMessageTypeNameToMessageID(const char* inTypeName) noexcept
{
    UInt32 hash = 2166136261u; // FNV-1a
    for (; *inTypeName; ++inTypeName) hash = (hash ^ UInt8(*inTypeName)) * 16777619u;
    return hash ? hash : 1;
}

// What a listener has on one station.
struct Listener::Place {
    ImmutableString station;
    UInt64 number;   // in the order the places were taken
    Place* previous; // of the same listener
    Place* next;
};

// All stations that have listeners; the others take no room. Never destroyed, since listeners may outlive static
// objects.
class StationTable {
public:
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
        if (station.places.contains(&inListener)) return;
        station.ChangeReceivers().push_back({mNextNumber, &inListener, std::move(reference)});

        Listener::Place& place = station.places[&inListener];
        place = {inStation, mNextNumber++, nullptr, inListener.mPlaces.load(std::memory_order_relaxed)};
        if (place.next) place.next->previous = &place;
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
        for (const auto& [listener, place] : found->second.places) Unlink(*listener, place);
        mStations.erase(found);
        ++mDepartures;
    }

    // Tells those who stand on the station when it begins, in the order they came.
    // A listener that throws keeps no other from hearing.
    void Broadcast(ImmutableString inStation, const Message& inMessage)
    {
        const Reading reading(*this, inStation);
        if (!reading.receivers) return;
        std::exception_ptr failure;
        for (const Receiver& receiver : reading.receivers->all) {
            if (mDepartures != reading.departures && !StandsThere(inStation, receiver)) continue;
            const ORXUnknownRef alive = LockedWeakReference(receiver.reference);
            if (!alive) continue;
            try {
                receiver.listener->OnMessage(inMessage);
            } catch (...) {
                if (!failure) failure = std::current_exception();
            }
        }
        if (failure) std::rethrow_exception(failure);
    }

private:
    struct Receiver {
        UInt64 number;
        Listener* listener;
        WeakReference reference; // none once the listener has left
    };

    struct Receivers {
        std::vector<Receiver> all;
        UInt32 readers = 0; // broadcasts that are under way
    };

    struct Station {
        std::unordered_map<Listener*, Listener::Place> places;
        std::shared_ptr<Receivers> receivers = std::make_shared<Receivers>();

        // A list that is being read stays as it is; its readers keep it.
        std::vector<Receiver>& ChangeReceivers()
        {
            if (receivers->readers) receivers = std::make_shared<Receivers>(Receivers{receivers->all});
            return receivers->all;
        }
    };

    struct Reading {
        Reading(StationTable& ioTable, ImmutableString inStation) : table(ioTable)
        {
            const std::lock_guard lock(table.mLock);
            departures = table.mDepartures;
            const auto found = table.mStations.find(inStation);
            if (found == table.mStations.end()) return;
            receivers = found->second.receivers;
            ++receivers->readers;
        }
        ~Reading()
        {
            if (!receivers) return;
            const std::lock_guard lock(table.mLock);
            --receivers->readers;
        }
        Reading(const Reading&) = delete;
        Reading& operator=(const Reading&) = delete;

        StationTable& table;
        std::shared_ptr<Receivers> receivers; // none when nobody stands there
        UInt64 departures;                    // before the first receiver was called
    };

    // Asked once somebody has left any station during a broadcast, which goes on with the list that it began with.
    bool StandsThere(ImmutableString inStation, const Receiver& inReceiver)
    {
        const std::lock_guard lock(mLock);
        const auto station = mStations.find(inStation);
        if (station == mStations.end()) return false;
        const auto place = station->second.places.find(inReceiver.listener);
        return place != station->second.places.end() && place->second.number == inReceiver.number;
    }

    void RemoveLocked(ImmutableString inStation, Listener& inListener)
    {
        const auto found = mStations.find(inStation);
        if (found == mStations.end()) return;
        Station& station = found->second;
        const auto position = station.places.find(&inListener);
        if (position == station.places.end()) return;
        const UInt64 number = position->second.number;
        ++mDepartures;
        Unlink(inListener, position->second);
        station.places.erase(position);
        if (station.places.empty()) {
            mStations.erase(found);
            return;
        }

        // Leaves a gap, and closes the gaps when they are more than half.
        std::vector<Receiver>& receivers = station.ChangeReceivers();
        std::lower_bound(receivers.begin(), receivers.end(), number, [](const Receiver& receiver, UInt64 wanted) {
            return receiver.number < wanted;
        })->reference.reset();
        if (receivers.size() > 2 * station.places.size())
            std::erase_if(receivers, [](const Receiver& receiver) { return !receiver.reference; });
    }

    // A listener without places may be gone the moment after, so that store is the last that touches it.
    static void Unlink(Listener& inListener, const Listener::Place& inPlace) noexcept
    {
        if (inPlace.next) inPlace.next->previous = inPlace.previous;
        if (inPlace.previous)
            inPlace.previous->next = inPlace.next;
        else
            inListener.mPlaces.store(inPlace.next, std::memory_order_release);
    }

    std::mutex mLock;
    std::unordered_map<ImmutableString, Station> mStations;
    UInt64 mNextNumber = 0;
    std::atomic<UInt64> mDepartures{0}; // changed under the lock
};

void Listener::LeaveAllStations() noexcept { StationTable::Get().RemoveFromAll(*this); }

void StationRegistry::RegisterStation(const ImmutableString& inName) { KEL_REQUIRE(!inName.empty()); }

ImmutableString StationRegistry::RegisterUniqueStation()
{
    static std::atomic<UInt64> sNext{1};
    return ImmutableString::CreateDynamic("orx.station." +
                                          std::to_string(sNext.fetch_add(1, std::memory_order_relaxed)));
}

void StationRegistry::DisposeStation(const ImmutableString& inName) { StationTable::Get().Dispose(inName); }

namespace {

thread_local LateListeners* sLateListeners = nullptr;

} // namespace

LateListeners::Scope::Scope(LateListeners& ioListeners) noexcept : mOuter(std::exchange(sLateListeners, &ioListeners))
{}
LateListeners::Scope::~Scope() { sLateListeners = mOuter; }

void LateListeners::Add(const ImmutableString& inStation, Listener& inListener)
{
    mEntries.push_back({inStation, &inListener, inListener.GetWeakReference()});
}

// Whoever leaves again has mostly come a moment ago.
void LateListeners::Remove(const ImmutableString& inStation, const Listener& inListener)
{
    const auto found = std::find_if(mEntries.rbegin(), mEntries.rend(), [&](const Entry& entry) {
        return entry.listener == &inListener && entry.station == inStation;
    });
    if (found != mEntries.rend()) mEntries.erase(std::prev(found.base()));
}

void LateListeners::Join()
{
    for (const Entry& entry : std::exchange(mEntries, {}))
        if (const ORXUnknownRef alive = LockedWeakReference(entry.reference))
            StationUtils::AddListener(entry.station, entry.listener);
}

void StationUtils::AddListener(const ImmutableString& inStation, Listener* inListener)
{
    KEL_REQUIRE(inListener != nullptr);
    if (sLateListeners) return sLateListeners->Add(inStation, *inListener);
    StationTable::Get().Add(inStation, *inListener);
}

void StationUtils::RemoveListener(const ImmutableString& inStation, Listener* inListener)
{
    if (!inListener) return;
    if (sLateListeners) sLateListeners->Remove(inStation, *inListener);
    StationTable::Get().Remove(inStation, *inListener);
}

void StationUtils::BroadcastMessage(const ImmutableString& inStation, const Message& inMessage)
{
    StationTable::Get().Broadcast(inStation, inMessage);
}

namespace {

// Calls that wait for the user-interface thread.
struct PostedCalls {
    std::mutex lock;
    std::deque<std::function<void()>> calls;
    UInt64 taken = 0; // how many calls ever left the queue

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

namespace {

std::atomic<std::thread::id> sUIThread;

} // namespace

// A host may have guests before it delivers for the first time.
void Messaging::Initialize()
{
    std::thread::id none;
    sUIThread.compare_exchange_strong(none, std::this_thread::get_id());
}

void Messaging::Terminate()
{
    sUIThread = std::this_thread::get_id(); // or what must end on that thread would be queued again
    // One at a time and without the lock: what a call holds may post again while it is destroyed.
    PostedCalls& posted = PostedCalls::Get();
    while (posted.Take(posted.End())) {}
    sUIThread = std::thread::id();
}

bool Messaging::IsUIThread() noexcept
{
    const std::thread::id thread = sUIThread.load(std::memory_order_relaxed);
    return thread == std::thread::id() || thread == std::this_thread::get_id();
}

std::size_t Messaging::DeliverPosted()
{
    sUIThread = std::this_thread::get_id();
    PostedCalls& posted = PostedCalls::Get();
    const UInt64 end = posted.End();
    std::size_t count = 0;
    for (; const std::function<void()> call = posted.Take(end); ++count) call();
    return count;
}

} // namespace ORX
