#include "Stream/AudioPrefetchQueue.h"

#include <gtest/gtest.h>

#include "BE/Backend.h"

namespace BE {

struct CountingSource final : AR::IAsyncAudioSource {
    ORX_OBJECT(CountingSource, AR::IAsyncAudioSource)
public:
    ORX::Result Prefetch(const kelmediatypes::TickTime&, ORX::UInt64 inFrames) override
    {
        frames += inFrames;
        return 0;
    }
    ORX::UInt64 frames = 0;
};

TEST(AudioPrefetchQueue, EndsWithTheEngine)
{
    Initialize();
    const std::weak_ptr queue = GetAudioPrefetchQueue();
    EXPECT_EQ(GetAudioPrefetchQueue(), queue.lock());
    GetAudioPrefetchQueue()->GetWorker()->Process();
    Shutdown();
    EXPECT_TRUE(queue.expired());
}

TEST(AudioPrefetchQueue, ServesWhatIsReadyAndNotTooOld)
{
    AudioPrefetchRing ring;
    const auto source = ORX::NewInstance<CountingSource>();
    const auto fill = [&](ORX::UInt32 inFrames, bool inIsReady, std::time_t inAge = 0) {
        AudioPrefetchRing::Slot& slot = ring.slots[ring.writeIndex];
        slot.request = {source, source, AudioPrefetchRequest::kWaiting, {}, inFrames, std::time(nullptr) - inAge};
        slot.isReady = inIsReady;
        ring.writeIndex = (ring.writeIndex + 1) % ring.kSize;
    };
    fill(1, true);
    fill(10, true, 4);
    fill(100, false);
    fill(1000, true);
    ring.Drain();
    EXPECT_EQ(source->frames, 1u);
    EXPECT_EQ(ring.readIndex, 2u);
    EXPECT_FALSE(ring.slots[1].request.target);

    ring.slots[2].isReady = true;
    ring.Drain();
    EXPECT_EQ(source->frames, 1101u);
    for (ORX::UInt32 served = 4; served < ring.kSize; ++served) {
        fill(0, true);
        ring.Drain();
    }
    EXPECT_EQ(ring.readIndex, 0u);
}

} // namespace BE
