#pragma once
#include <cstdint>
#include <functional>
#include <memory>

namespace kelcore::threads {

std::uint32_t GetCurrentThreadID() noexcept;

// Runs tasks on other threads, in any interleaving. An exception that leaves a task ends that task alone. The last
// release resumes the executor and waits until all its tasks have run, unless it is itself made by one of them.
class AsyncThreadedExecutor {
public:
    virtual ~AsyncThreadedExecutor() = default;
    virtual void Submit(std::function<void()> inTask, int inPriority) = 0; // the priority has no effect
    virtual void Pause() = 0;                                              // holds back what has not begun
    virtual void Resume() = 0;
};

// For tasks that mostly wait for files: up to eight threads, started when first needed.
std::shared_ptr<AsyncThreadedExecutor> CreateIOBoundExecutor();

// Runs its tasks on the threads of the parent, at most so many at once (-1: no limit), and can be paused by itself.
std::shared_ptr<AsyncThreadedExecutor> CreateSubExecutor(const std::shared_ptr<AsyncThreadedExecutor>& inParent,
                                                         int inMaxConcurrent);

} // namespace kelcore::threads
