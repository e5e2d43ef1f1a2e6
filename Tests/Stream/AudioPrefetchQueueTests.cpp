#include "Stream/AudioPrefetchQueue.h"

#include <gtest/gtest.h>

#include "BE/Backend.h"

TEST(AudioPrefetchQueue, EndsWithTheEngine)
{
    BE::Initialize();
    const std::weak_ptr queue = BE::GetAudioPrefetchQueue();
    EXPECT_EQ(BE::GetAudioPrefetchQueue(), queue.lock());
    BE::Shutdown();
    EXPECT_TRUE(queue.expired());
}
