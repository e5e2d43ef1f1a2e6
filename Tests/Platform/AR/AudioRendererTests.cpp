/*
 * Runs the audio module through start, work and shutdown twice, to show that no setting or queue
 * outlives a shutdown.
 */
#include <gtest/gtest.h>

#include <future>

#include "AR/AudioChannelMix.h"
#include "AR/AudioRenderer.h"
#include "AR/AudioWaveform.h"

namespace {

class Request final : public ORX::IThreadedQueueRequest {
    ORX_OBJECT(Request, ORX::IThreadedQueueRequest)
public:
    void Process() override { mDone.set_value(); }
    std::promise<void> mDone;
};

TEST(AudioRenderer, StartsAfreshEachTime)
{
    for (int round = 0; round < 2; ++round) {
        AR::Initialize();
        EXPECT_EQ(AR::AudioChannelMix::Get51MixdownType(), 2u);
        AR::AudioChannelMix::Set51MixdownType(round);
        EXPECT_EQ(AR::AudioChannelMix::Get51MixdownType(), ORX::UInt32(round));

        const auto request = ORX::NewInstance<Request>();
        const auto queue = AR::AudioWaveformQueue::GetQueue();
        ASSERT_TRUE(queue->QueueRequest(request));
        request->mDone.get_future().wait();

        AR::Shutdown();
        // The queue object is still held here but must refuse the request. Processing it again
        // would set the promise a second time, which throws.
        EXPECT_FALSE(queue->QueueRequest(request));
        EXPECT_FALSE(AR::AudioWaveformQueue::GetQueue());
    }
    // A shutdown without a matching start has to be harmless.
    AR::Shutdown();
}

} // namespace
