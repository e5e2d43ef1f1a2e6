/*
 * Keeps one prefetch queue for the process, made on first use and dropped at shutdown, both under
 * one lock. Its worker drains the queue's ring on a work queue thread.
 */
#include "Stream/AudioPrefetchQueue.h"

#include "kelcore/ProcessWide.h"

namespace BE {

namespace {

constexpr ORX::SInt32 kThreadPriority = 5;

struct Prefetching {
    std::mutex lock;
    ORX::ObjectPtr<AudioPrefetchQueue> queue;
};

// Holds the queue while that may run it.
class AudioPrefetchWorker final : public ORX::IThreadedQueueRequest {
    ORX_OBJECT(AudioPrefetchWorker, ORX::IThreadedQueueRequest, AudioPrefetchWorker)
    ORX_INTERFACE_ID(AudioPrefetchWorker, "793307D6-FE55-4055-B134-3AAFB14D0A74")

    void Process() override
    {
        // Fetched here and not on construction: the worker is made inside the queue's constructor,
        // while GetAudioPrefetchQueue holds the lock, which can't be taken twice.
        if (!mQueue) mQueue = GetAudioPrefetchQueue();
        mQueue->GetRing().Drain();
    }

private:
    ORX::ObjectPtr<AudioPrefetchQueue> mQueue;
};

} // namespace

AudioPrefetchQueue::AudioPrefetchQueue() : mWorker(ORX::NewInstance<AudioPrefetchWorker>())
{
    if (!mWorkQueue->Initialize(kThreadPriority, 0, u"BE::Prefetch", u"Backend")) throw AudioPrefetchQueueFailure();
}

void AudioPrefetchQueue::Shutdown()
{
    // Queue and worker hold each other, so neither would be freed unless this link is cut.
    mWorker = nullptr;
    mWorkQueue->Stop();
}

ORX::ObjectPtr<AudioPrefetchQueue> GetAudioPrefetchQueue()
{
    Prefetching& prefetching = kelcore::ProcessWide<Prefetching>();
    const std::lock_guard lock(prefetching.lock);
    if (!prefetching.queue) prefetching.queue = std::make_shared<AudioPrefetchQueue>();
    return prefetching.queue;
}

void ShutdownAudioPrefetchQueue()
{
    Prefetching& prefetching = kelcore::ProcessWide<Prefetching>();
    const std::lock_guard lock(prefetching.lock);
    if (const auto queue = std::exchange(prefetching.queue, nullptr)) queue->Shutdown();
}

} // namespace BE
