/*
 * Checks how messages reach the listeners of a station, either at once through a broadcast or
 * later through posts that wait for DeliverPosted. Listeners write their name and the number they
 * were told into a list owned by the fixture, so one comparison shows who was called and in what
 * order. Broadcast empties that list first, while posts add to it. The tests then disturb this
 * path: listeners are removed, die, throw, are added late or come and go on other threads.
 */
#include <gmock/gmock.h>

#include <thread>

#include "ORX/Messaging.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct NumberMessage : ORX::MessageImpl<NumberMessage> {
    explicit NumberMessage(int inNumber) : number(inNumber) {}
    int number;
};

using Heard = std::vector<std::string>;

class Ear final : public ORX::IWeakReferenceCapable, public ORX::Listener {
    ORX_BROKERED_OBJECT(Ear, ORX::IWeakReferenceCapable)
public:
    Ear(std::string inName, Heard& ioHeard) : mName(std::move(inName)), mHeard(ioHeard) {}

    void OnMessage(const ORX::Message& inMessage) override
    {
        // The number is written down before the answer runs, so a listener that throws or removes
        // others still appears in the list.
        if (const auto* message = ORX::MessageAs<NumberMessage>(inMessage))
            mHeard.push_back(mName + std::to_string(message->number));
        if (answer) answer();
    }

    std::function<void()> answer; // what the listener does about a message

private:
    std::string mName;
    // Refers to the fixture's list, so an ear must not be told anything after the fixture is gone.
    Heard& mHeard;
};
using EarRef = ORX::InterfaceRef<Ear>;

class Stations : public testing::Test {
protected:
    // The station does not keep the ear alive. The caller has to hold the returned reference, or
    // the ear is gone before the next broadcast.
    EarRef AddEar(const char* inName)
    {
        const EarRef ear = ORX::NewInstance<Ear>(inName, heard);
        ORX::StationUtils::AddListener(station, ear.Get());
        return ear;
    }
    // When a listener throws, the return is skipped and the test has to read heard itself.
    Heard Broadcast(int inNumber)
    {
        heard.clear();
        ORX::StationUtils::BroadcastMessage(station, NumberMessage(inNumber));
        return heard;
    }

    // The framework builds a new fixture for each test, so each test gets its own station and
    // listeners left in one cannot hear another.
    const ORX::ImmutableString station = ORX::StationRegistry::RegisterUniqueStation();
    Heard heard;
};

TEST_F(Stations, CallThoseWhoStandThereInTheOrderTheyCame)
{
    EarRef a = AddEar("a"), b = AddEar("b"), c = AddEar("c");
    ORX::StationUtils::AddListener(station, a.Get()); // stands there once
    EXPECT_THAT(Broadcast(1), ElementsAre("a1", "b1", "c1"));

    ORX::StationUtils::RemoveListener(station, a.Get());
    EXPECT_THAT(Broadcast(2), ElementsAre("b2", "c2"));
    // Coming back puts a at the end of the order, behind c, which is why c3 precedes a3 below.
    ORX::StationUtils::AddListener(station, a.Get());
    b = nullptr;
    EXPECT_THAT(Broadcast(3), ElementsAre("c3", "a3"));
    c = nullptr;
    EXPECT_THAT(Broadcast(4), ElementsAre("a4"));

    // The ear a is still alive here, so the silence comes from the disposal alone.
    ORX::StationRegistry::DisposeStation(station);
    EXPECT_THAT(Broadcast(5), IsEmpty());
}

TEST_F(Stations, PassOverThoseWhoAreRemovedDuringABroadcast)
{
    const EarRef a = AddEar("a"), b = AddEar("b"), c = AddEar("c");
    // Runs after a is called and before b has its turn, so the running broadcast has to notice the
    // change.
    a->answer = [&] { ORX::StationUtils::RemoveListener(station, b.Get()); };
    EXPECT_THAT(Broadcast(1), ElementsAre("a1", "c1"));
    // Now c is still listed when a disposes of the station, and it must not be called any more.
    a->answer = [&] { ORX::StationRegistry::DisposeStation(station); };
    EXPECT_THAT(Broadcast(2), ElementsAre("a2"));
}

TEST_F(Stations, CallTheOthersWhenAListenerThrows)
{
    const EarRef a = AddEar("a"), b = AddEar("b"), c = AddEar("c");
    a->answer = [] { throw 1; };
    b->answer = [] { throw 2.0; };
    // The broadcast goes on to c before it throws. Of the two exceptions the first, the int of a,
    // comes out and the double of b is dropped.
    EXPECT_THROW(Broadcast(1), int);
    EXPECT_THAT(heard, ElementsAre("a1", "b1", "c1"));
}

TEST_F(Stations, ForgetAListenerOfSeveralStations)
{
    const ORX::ImmutableString others[] = {ORX::StationRegistry::RegisterUniqueStation(),
                                           ORX::StationRegistry::RegisterUniqueStation()};
    EarRef a = AddEar("a");
    for (const auto& other : others) ORX::StationUtils::AddListener(other, a.Get());
    // The listener leaves one station by removal, one by disposal and the last, others[1], by its
    // own death.
    ORX::StationUtils::RemoveListener(others[0], a.Get());
    ORX::StationRegistry::DisposeStation(station);
    a = nullptr;
    for (const auto& other : others) ORX::StationUtils::BroadcastMessage(other, NumberMessage(1));
    EXPECT_THAT(heard, IsEmpty());
}

TEST_F(Stations, WaitForThoseWhoAreStillBeingMade)
{
    ORX::LateListeners late;
    EarRef a, b, c;
    {
        // Listeners added while the scope is open stay silent until Join. Meanwhile b is removed
        // and c dies, so only a is left to join, and it comes after d, which was added once the
        // scope had closed.
        const ORX::LateListeners::Scope scope(late);
        a = AddEar("a"), b = AddEar("b"), c = AddEar("c");
        ORX::StationUtils::RemoveListener(station, b.Get());
    }
    const EarRef d = AddEar("d");
    c = nullptr;
    EXPECT_THAT(Broadcast(1), ElementsAre("d1"));
    late.Join();
    EXPECT_THAT(Broadcast(2), ElementsAre("d2", "a2"));
}

TEST_F(Stations, DeliverPostsInOrderWhenAsked)
{
    const EarRef a = AddEar("a");
    ORX::StationUtils::PostMessageToUIThread(station, NumberMessage(1));
    // The call takes its turn between the two posts. The post it makes itself waits for the next
    // delivery, so the counts are 3 and then 1.
    ORX::AsyncCallFromMainThread([this] {
        heard.push_back("call");
        ORX::StationUtils::PostMessageToUIThread(station, NumberMessage(3));
    });
    ORX::StationUtils::PostMessageToUIThread(station, NumberMessage(2));
    EXPECT_THAT(heard, IsEmpty());

    EXPECT_EQ(ORX::Messaging::DeliverPosted(), 3u);
    EXPECT_THAT(heard, ElementsAre("a1", "call", "a2"));
    EXPECT_EQ(ORX::Messaging::DeliverPosted(), 1u);
    EXPECT_THAT(heard, ElementsAre("a1", "call", "a2", "a3"));
}

TEST_F(Stations, KeepTheRestWhenAPostThrows)
{
    const EarRef a = AddEar("a");
    ORX::AsyncCallFromMainThread([] { throw 1; });
    ORX::StationUtils::PostMessageToUIThread(station, NumberMessage(1));
    // The throwing call is used up although it failed, so the next delivery finds one entry and
    // not two.
    EXPECT_THROW(ORX::Messaging::DeliverPosted(), int);
    EXPECT_EQ(ORX::Messaging::DeliverPosted(), 1u);
    EXPECT_THAT(heard, ElementsAre("a1"));

    ORX::StationUtils::PostMessageToUIThread(station, NumberMessage(2));
    // Drops the post that is still waiting, hence the count of 0.
    ORX::Messaging::Terminate();
    EXPECT_EQ(ORX::Messaging::DeliverPosted(), 0u);
}

// Objects die on one thread while their station is told, emptied and filled on others.
TEST_F(Stations, SurviveListenersThatDieDuringABroadcast)
{
    struct Deaf final : ORX::IWeakReferenceCapable, ORX::Listener {
        ORX_BROKERED_OBJECT(Deaf, ORX::IWeakReferenceCapable)
    public:
        void OnMessage(const ORX::Message&) override { ++calls; }
        // Atomic because the broadcasting thread raises it while the object belongs to another
        // thread.
        std::atomic<int> calls{0};
    };
    std::vector<std::thread> threads;
    for (int t = 0; t < 2; ++t) {
        threads.emplace_back([this] {
            for (int i = 0; i < 2000; ++i) {
                // The only strong reference held here ends with each turn, so a listener may die
                // while the main thread is calling it.
                const auto listener = ORX::NewInstance<Deaf>();
                ORX::StationUtils::AddListener(station, listener.Get());
            }
        });
    }
    for (int i = 0; i < 2000; ++i) {
        ORX::StationUtils::BroadcastMessage(station, NumberMessage(i));
        if (i % 8 == 0) ORX::StationRegistry::DisposeStation(station);
    }
    // The threads use the fixture through this, so they must end before the test does.
    for (std::thread& thread : threads) thread.join();
    EXPECT_THAT(Broadcast(1), IsEmpty());
}

} // namespace
