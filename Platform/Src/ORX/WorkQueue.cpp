/*
 * Runs requests one at a time on a single thread, each no earlier than its due time. The queueing
 * methods put them into a map sorted by that time; the thread takes the earliest out in Wait and
 * calls Process without holding the lock. Initialize must come first, as requests are refused
 * before it and after Stop. The thread shares ownership of the Worker, which therefore outlives
 * the queue if need be.
 */
#include "ORX/WorkQueue.h"

#include <condition_variable>
#include <map>
#include <mutex>
#include <system_error>
#include <thread>

#include <pthread.h>

#include "kelcore/Contract.h"

namespace ORX {

struct ThreadedWorkQueue::Worker {
    using Clock = std::chrono::steady_clock;

    std::mutex lock;
    std::condition_variable changed;
    std::multimap<Clock::time_point, IThreadedQueueRequestRef> requests; // by the time when they are due
    // Moves forward only: once stopped, a queue can't be initialized again.
    enum { kNew, kRunning, kStopped } state = kNew;
    std::thread thread;

    // The next request, or an empty reference when it is time to end.
    IThreadedQueueRequestRef Wait()
    {
        std::unique_lock guard(lock);
        // Everything is looked at anew after each wake-up, since a stop or an earlier request may
        // have come in meanwhile.
        while (state != kStopped) {
            if (requests.empty())
                changed.wait(guard);
            else if (const Clock::time_point due = requests.begin()->first; due > Clock::now())
                changed.wait_until(guard, due);
            else
                return std::move(requests.extract(requests.begin()).mapped());
        }
        return {};
    }
};

ThreadedWorkQueue::ThreadedWorkQueue() : mWorker(std::make_shared<Worker>()) {}

ThreadedWorkQueue::~ThreadedWorkQueue() { Stop(); }

bool ThreadedWorkQueue::Initialize(SInt32, SInt32, const kelcore::UTF16String& inName, const kelcore::UTF16String&)
{
    const std::string name = MakeStdString(inName).substr(0, 15); // the system takes no more
    const std::lock_guard guard(mWorker->lock);
    if (mWorker->state != Worker::kNew) return false;
    try {
        mWorker->thread = std::thread([worker = mWorker] {
            while (const IThreadedQueueRequestRef request = worker->Wait()) request->Process();
        });
    } catch (const std::system_error&) {
        return false;
    }
    pthread_setname_np(mWorker->thread.native_handle(), name.c_str());
    mWorker->state = Worker::kRunning;
    return true;
}

bool ThreadedWorkQueue::QueueRequest(const IThreadedQueueRequestRef& inRequest)
{
    // No pause means due now. It still runs after requests that were due before it.
    return QueueRequestAfter({}, inRequest);
}

bool ThreadedWorkQueue::QueueRequestAfter(std::chrono::milliseconds inPause, const IThreadedQueueRequestRef& inRequest)
{
    KEL_REQUIRE(inRequest != nullptr);
    {
        const std::lock_guard guard(mWorker->lock);
        if (mWorker->state != Worker::kRunning) return false;
        mWorker->requests.emplace(Worker::Clock::now() + inPause, inRequest);
    }
    mWorker->changed.notify_one();
    return true;
}

void ThreadedWorkQueue::Stop()
{
    // Released after the lock, as the last reference to a request may be among them.
    decltype(mWorker->requests) dropped;
    std::thread thread;
    {
        const std::lock_guard guard(mWorker->lock);
        mWorker->state = Worker::kStopped;
        // Requests that have not started yet are dropped, not run.
        dropped.swap(mWorker->requests);
        thread.swap(mWorker->thread);
    }
    mWorker->changed.notify_one();
    // There is no thread if Initialize never succeeded or an earlier Stop took it.
    if (!thread.joinable()) return;
    // A request may stop its own queue, and a thread can't join itself. Once detached it returns
    // from Process, sees kStopped and ends.
    if (thread.get_id() == std::this_thread::get_id())
        thread.detach();
    else
        thread.join();
}

} // namespace ORX
