#include "kelcore/Threads.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <exception>
#include <mutex>
#include <system_error>
#include <thread>
#include <unistd.h>
#include <utility>
#include <vector>

#include "kelcore/Debug.h"

namespace kelcore::threads {

namespace {

using Task = std::function<void()>;
using Lock = std::unique_lock<std::mutex>;

// Takes the task by value: what it holds is released before the task counts as done.
void Run(Task inTask) noexcept
{
    const auto report = [](const char* inText) {
        debug::Trace(debug::MakeTraceLine("kelcore.Executor", 1, std::string("A task failed: ") + inText) + '\n');
    };
    try {
        inTask();
    } catch (const std::exception& error) {
        report(error.what());
    } catch (...) {
        report("unknown exception");
    }
}

Task TakeFirst(std::deque<Task>& ioTasks)
{
    Task task = std::move(ioTasks.front());
    ioTasks.pop_front();
    return task;
}

class ThreadPool final : public AsyncThreadedExecutor {
public:
    ~ThreadPool() override
    {
        {
            const Lock lock(mState->lock);
            mState->paused = false;
            mState->stopping = true;
        }
        mState->changed.notify_all();
        for (std::thread& thread : mThreads) {
            if (thread.get_id() == std::this_thread::get_id())
                thread.detach();
            else
                thread.join();
        }
    }

    void Submit(Task inTask, int) override
    {
        const Lock lock(mState->lock);
        mState->tasks.push_back(std::move(inTask));
        if (mState->tasks.size() > mState->idle && mThreads.size() < kMostThreads) StartThread();
        mState->changed.notify_one();
    }

    void Pause() override
    {
        const Lock lock(mState->lock);
        mState->paused = true;
    }

    void Resume() override
    {
        {
            const Lock lock(mState->lock);
            mState->paused = false;
        }
        mState->changed.notify_all();
    }

private:
    static constexpr std::size_t kMostThreads = 8;

    // Outlives the pool on a thread that released it.
    struct State {
        std::mutex lock;
        std::condition_variable changed;
        std::deque<Task> tasks;
        std::size_t idle = 0;
        bool paused = false;
        bool stopping = false;
    };

    void StartThread()
    {
        try {
            mThreads.emplace_back([state = mState] { Work(*state); });
        } catch (const std::system_error&) {
            if (mThreads.empty()) {
                mState->tasks.pop_back();
                throw;
            }
        }
    }

    static void Work(State& ioState)
    {
        Lock lock(ioState.lock);
        for (;;) {
            ++ioState.idle;
            ioState.changed.wait(lock, [&] { return ioState.stopping || (!ioState.paused && !ioState.tasks.empty()); });
            --ioState.idle;
            if (ioState.tasks.empty()) return;
            Task task = TakeFirst(ioState.tasks);
            lock.unlock();
            Run(std::move(task));
            lock.lock();
        }
    }

    std::shared_ptr<State> mState = std::make_shared<State>();
    std::vector<std::thread> mThreads;
};

// Keeps its own queue. For each task that may begin, the parent gets a call that takes whichever is first by then.
class SubExecutor final : public AsyncThreadedExecutor {
public:
    SubExecutor(std::shared_ptr<AsyncThreadedExecutor> inParent, int inMaxConcurrent)
        : mState(std::make_shared<State>())
    {
        mState->parent = std::move(inParent);
        if (inMaxConcurrent > 0) mState->most = std::size_t(inMaxConcurrent);
    }

    ~SubExecutor() override
    {
        std::shared_ptr<AsyncThreadedExecutor> parent; // released last, and outside the lock
        Lock lock(mState->lock);
        mState->paused = false;
        Feed(mState);
        if (mState->IsRunningHere()) return; // the tasks left keep the state alive
        mState->done.wait(lock, [&] { return mState->tasks.empty() && mState->running.empty(); });
        parent = std::move(mState->parent);
    }

    void Submit(Task inTask, int) override
    {
        const Lock lock(mState->lock);
        mState->tasks.push_back(std::move(inTask));
        Feed(mState);
    }

    void Pause() override
    {
        const Lock lock(mState->lock);
        mState->paused = true;
    }

    void Resume() override
    {
        const Lock lock(mState->lock);
        mState->paused = false;
        Feed(mState);
    }

private:
    struct State {
        bool IsRunningHere() const { return std::ranges::find(running, std::this_thread::get_id()) != running.end(); }

        std::mutex lock;
        std::condition_variable done;
        std::shared_ptr<AsyncThreadedExecutor> parent;
        std::deque<Task> tasks;
        std::size_t most = std::size_t(-1);
        std::size_t called = 0;               // calls that the parent has yet to make
        std::vector<std::thread::id> running; // the threads inside a task
        bool paused = false;
    };

    // Under the lock.
    static void Feed(const std::shared_ptr<State>& inState)
    {
        State& state = *inState;
        while (!state.paused && state.called < state.tasks.size() && state.called + state.running.size() < state.most) {
            state.parent->Submit([inState] { RunNext(inState); }, 0);
            ++state.called;
        }
    }

    static void RunNext(const std::shared_ptr<State>& inState)
    {
        State& state = *inState;
        Lock lock(state.lock);
        --state.called;
        if (state.paused || state.tasks.empty()) return;
        const auto here = std::this_thread::get_id();
        state.running.push_back(here);
        Task task = TakeFirst(state.tasks);
        lock.unlock();
        Run(std::move(task));
        lock.lock();
        state.running.erase(std::ranges::find(state.running, here));
        Feed(inState);
        if (state.tasks.empty() && state.running.empty()) state.done.notify_all();
    }

    std::shared_ptr<State> mState;
};

} // namespace

std::uint32_t GetCurrentThreadID() noexcept
{
    static thread_local std::uint32_t sID = 0;
    if (!sID) sID = std::uint32_t(gettid());
    return sID;
}

std::shared_ptr<AsyncThreadedExecutor> CreateIOBoundExecutor() { return std::make_shared<ThreadPool>(); }

std::shared_ptr<AsyncThreadedExecutor> CreateSubExecutor(const std::shared_ptr<AsyncThreadedExecutor>& inParent,
                                                         int inMaxConcurrent)
{
    return std::make_shared<SubExecutor>(inParent, inMaxConcurrent);
}

} // namespace kelcore::threads
