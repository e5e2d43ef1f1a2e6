#include "ORX/WorkQueue.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <system_error>
#include <thread>

#include <pthread.h>

#include "kelcore/Contract.h"

namespace ORX {

struct ThreadedWorkQueue::Worker {
    std::mutex lock;
    std::condition_variable changed;
    std::deque<IThreadedQueueRequestRef> requests;
    enum { kNew, kRunning, kStopped } state = kNew;
    std::thread thread;

    // The next request, or an empty reference when it is time to end.
    IThreadedQueueRequestRef Wait()
    {
        std::unique_lock guard(lock);
        changed.wait(guard, [this] { return state == kStopped || !requests.empty(); });
        if (state == kStopped) return {};
        IThreadedQueueRequestRef request = std::move(requests.front());
        requests.pop_front();
        return request;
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
    KEL_REQUIRE(inRequest != nullptr);
    {
        const std::lock_guard guard(mWorker->lock);
        if (mWorker->state != Worker::kRunning) return false;
        mWorker->requests.push_back(inRequest);
    }
    mWorker->changed.notify_one();
    return true;
}

void ThreadedWorkQueue::Stop()
{
    // Released after the lock, as the last reference to a request may be among them.
    std::deque<IThreadedQueueRequestRef> dropped;
    std::thread thread;
    {
        const std::lock_guard guard(mWorker->lock);
        mWorker->state = Worker::kStopped;
        dropped.swap(mWorker->requests);
        thread.swap(mWorker->thread);
    }
    mWorker->changed.notify_one();
    if (!thread.joinable()) return;
    if (thread.get_id() == std::this_thread::get_id())
        thread.detach();
    else
        thread.join();
}

} // namespace ORX
