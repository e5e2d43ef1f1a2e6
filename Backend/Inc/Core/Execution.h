#pragma once
#include <atomic>

#include "BE/Core/IExecutor.h"

namespace BE {

// Marks an executor as busy for as long as it lives. An execution within another is refused.
class Execution {
public:
    explicit Execution(std::atomic<bool>& ioIsExecuting) : mIsExecuting(ioIsExecuting)
    {
        if (mIsExecuting.exchange(true)) throw exIllegalReentrancy();
    }
    ~Execution() { mIsExecuting = false; }
    Execution(const Execution&) = delete;
    Execution& operator=(const Execution&) = delete;

private:
    std::atomic<bool>& mIsExecuting;
};

} // namespace BE
