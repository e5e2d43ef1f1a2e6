#include "Stream/AudioPrefetchQueue.h"

#include "kelcore/ProcessWide.h"

namespace BE {

namespace {

constexpr ORX::SInt32 kThreadPriority = 5;

struct Prefetching {
    std::mutex lock;
    ORX::ObjectPtr<AudioPrefetchQueue> queue;
};

} // namespace

AudioPrefetchQueue::AudioPrefetchQueue()
{
    if (!mWorkQueue->Initialize(kThreadPriority, 0, u"BE::Prefetch", u"Backend")) throw AudioPrefetchQueueFailure();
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
