/*
 * Checks the life of a work queue that runs requests on a thread of its own. Each request wraps a
 * function, and promises hold the worker at chosen points so that the order of events does not
 * depend on timing. Requests are refused before Initialize and once Stop has begun.
 */
#include <gmock/gmock.h>

#include <future>

#include "ORX/WorkQueue.h"

namespace {

using testing::ElementsAre;

class Request final : public ORX::IThreadedQueueRequest {
    ORX_OBJECT(Request, ORX::IThreadedQueueRequest)
public:
    explicit Request(std::function<void()> inWork) : mWork(std::move(inWork)) {}
    void Process() override { mWork(); }

private:
    std::function<void()> mWork;
};

using QueueRef = ORX::InterfaceRef<ORX::ThreadedWorkQueue>;

struct WorkQueue : testing::Test {
    bool Queue(std::function<void()> inWork)
    {
        return queue->QueueRequest(ORX::NewInstance<Request>(std::move(inWork)));
    }

    QueueRef queue = ORX::NewInstance<ORX::ThreadedWorkQueue>();
    std::vector<int> done;
};

TEST_F(WorkQueue, RunsInOrderAndStopsAfterTheRunningRequest)
{
    EXPECT_FALSE(Queue([] {}));
    ASSERT_TRUE(queue->Initialize(0, 0, u"a name longer than the system takes", u"Tests"));

    // The first tells that the second request has begun, the other keeps it from going on until
    // the test is about to stop the queue.
    std::promise<void> running, stopping;
    EXPECT_TRUE(Queue([&] { done.push_back(1); }));
    EXPECT_TRUE(Queue([&] {
        running.set_value();
        stopping.get_future().wait();
        while (Queue([&] { done.push_back(4); })) std::this_thread::yield(); // until the queue refuses
        done.push_back(2);
    }));
    // Waits behind the running request when Stop comes, so it is dropped and 3 never appears.
    EXPECT_TRUE(Queue([&] { done.push_back(3); }));
    running.get_future().wait();
    stopping.set_value();
    queue->Stop();
    // May be read without a lock because Stop returns only after the running request has ended.
    EXPECT_THAT(done, ElementsAre(1, 2));
    EXPECT_FALSE(Queue([] {}));
    queue->Stop();
}

TEST_F(WorkQueue, MayLoseItsLastReferenceInARequest)
{
    ASSERT_TRUE(queue->Initialize(0, 0, u"Tests", u"Tests"));
    std::promise<void> released;
    // Shared with the request, since the worker may still be inside set_value when the test
    // returns.
    const auto gone = std::make_shared<std::promise<void>>();
    Queue([&released, gone, held = queue]() mutable {
        released.get_future().wait();
        // The test gave up its reference before it set released, so this one is the last and the
        // queue ends on its own worker thread. Waiting for that thread here would never finish.
        held = nullptr;
        gone->set_value();
    });
    queue = nullptr;
    released.set_value();
    gone->get_future().wait();
}

} // namespace
