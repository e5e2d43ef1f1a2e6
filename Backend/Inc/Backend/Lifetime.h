#pragma once
#include <span>

#include "ORX/Sharing.h"

namespace BE {

// Counts starts and stops: only the first start and the last stop do anything.
class Lifetime {
public:
    struct Step {
        void (*start)();
        void (*stop)() = nullptr;
    };
    constexpr explicit Lifetime(std::span<const Step> inSteps) : mSteps(inSteps) {}

    // Takes the steps in their order. When one throws, those before it are undone.
    void Start();

    // Undoes them in the opposite order. Without a start to match it does nothing.
    void Stop();

private:
    void UndoSteps();

    ORX::CriticalSection mLock;
    const std::span<const Step> mSteps;
    std::size_t mDoneSteps = 0;
    ORX::UInt32 mStartCount = 0;
};

} // namespace BE
