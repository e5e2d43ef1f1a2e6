#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <future>
#include <sstream>
#include <stdexcept>
#include <thread>

#include "kelcore/Debug.h"
#include "kelcore/Threads.h"

namespace {

using namespace kelcore::threads;

TEST(Executor, HoldsTasksWhilePausedAndRunsAllBeforeItGoes)
{
    std::atomic<int> ran{0};
    {
        const auto executor = CreateSubExecutor(CreateIOBoundExecutor(), -1);
        std::promise<void> first;
        executor->Submit([&] { first.set_value(); }, 0);
        first.get_future().wait();

        executor->Pause();
        for (int i = 0; i < 500; ++i) executor->Submit([&] { ++ran; }, 0);
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        EXPECT_EQ(ran, 0);
        executor->Resume();
        executor->Pause();
    }
    EXPECT_EQ(ran, 500);
}

TEST(Executor, PausesAloneAndKeepsItsLimit)
{
    const auto parent = CreateIOBoundExecutor();
    const auto paused = CreateSubExecutor(parent, -1);
    paused->Pause();
    std::atomic<bool> ranWhilePaused{false};
    paused->Submit([&] { ranWhilePaused = true; }, 0);

    std::atomic<int> running{0}, most{0}, order{0};
    {
        const auto single = CreateSubExecutor(parent, 1);
        for (int i = 0; i < 200; ++i)
            single->Submit(
                [&, i] {
                    most = std::max(most.load(), ++running);
                    EXPECT_EQ(order++, i);
                    --running;
                },
                0);
    }
    EXPECT_EQ(order, 200);
    EXPECT_EQ(most, 1);
    EXPECT_FALSE(ranWhilePaused);
}

TEST(Executor, SurvivesATaskThatThrows)
{
    std::ostringstream trace;
    kelcore::debug::SetTraceOutput(&trace);
    std::atomic<int> ran{0};
    {
        const auto executor = CreateSubExecutor(CreateIOBoundExecutor(), 2);
        for (int i = 0; i < 10; ++i) {
            executor->Submit([] { throw std::runtime_error("no such disk"); }, 0);
            executor->Submit([&] { ++ran; }, 0);
        }
    }
    kelcore::debug::SetTraceOutput(nullptr);
    EXPECT_EQ(ran, 10);
    EXPECT_NE(trace.str().find("no such disk\n"), std::string::npos);
}

TEST(Executor, MayBeReleasedByItsOwnTask)
{
    std::promise<void> last;
    auto executor = CreateSubExecutor(CreateIOBoundExecutor(), 1);
    auto& submitting = *executor;
    std::promise<void> go;
    submitting.Submit(
        [&last, &go, held = std::shared_ptr<AsyncThreadedExecutor>(executor)]() mutable {
            go.get_future().wait();
            held->Submit([&last] { last.set_value(); }, 0);
            held.reset();
        },
        0);
    executor.reset();
    go.set_value();
    last.get_future().wait();
}

TEST(Threads, HaveIDsOfTheirOwn)
{
    const std::uint32_t here = GetCurrentThreadID();
    EXPECT_EQ(here, GetCurrentThreadID());
    EXPECT_NE(std::async(std::launch::async, GetCurrentThreadID).get(), here);
}

} // namespace
