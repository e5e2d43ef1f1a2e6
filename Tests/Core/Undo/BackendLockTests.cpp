#include "BE/Core/BackendLock.h"

#include <algorithm>
#include <thread>

#include "Support/DocumentTest.h"

namespace BE {

// Guests that draw without a pause.
struct BackendLockTests : DocumentTest {
    static constexpr int kGuests = 3;

    BackendLockTests()
    {
        ORX::Messaging::DeliverPosted(); // makes this thread the owner
        for (std::jthread& guest : mGuests) guest = std::jthread([this](std::stop_token inStop) { Draw(inStop); });
    }

    void Draw(const std::stop_token& inStop)
    {
        while (!inStop.stop_requested()) {
            const ORX::CriticalSectionLock lock(GetBackendLock());
            ++mTurns;
            std::this_thread::sleep_for(std::chrono::microseconds(200));
        }
    }

    void WaitUntilAllDraw() const
    {
        for (const int now = mTurns; mTurns < now + kGuests;) std::this_thread::yield();
    }

    std::atomic<int> mTurns = 0;
    std::array<std::jthread, kGuests> mGuests;
};

TEST_F(BackendLockTests, GuestsGetOneTurnEachWhileAnEditWaits)
{
    struct CountAction {
        const std::atomic<int>& mTurns;
        std::vector<int>& mWaits;
        int mBefore = mTurns;
        void Commit(ITransaction&) const { mWaits.push_back(mTurns - mBefore); }
    };
    constexpr int kEdits = 100;
    std::vector<int> waits;
    for (int i = 0; i < kEdits; ++i) {
        WaitUntilAllDraw();
        mDocument->ExecuteAction(CreateAction(CountAction{mTurns, waits}));
    }
    // A busy machine may put this thread to sleep between its look at the turns and the lock, so the median counts.
    std::ranges::nth_element(waits, waits.begin() + kEdits / 2);
    EXPECT_LE(waits[kEdits / 2], kGuests + 1);
}

TEST_F(BackendLockTests, WhatGuestsLetGoOfEndsInOneTurn)
{
    std::vector<TestNodeRef> nodes(1000);
    for (TestNodeRef& node : nodes) node = ORX::NewInstance<TestNode>();
    std::jthread([&] { nodes.clear(); }).join();
    WaitUntilAllDraw();
    const int before = mTurns;
    ORX::Messaging::DeliverPosted();
    EXPECT_LT(mTurns - before, 500); // one by one takes a thousand
}

} // namespace BE
