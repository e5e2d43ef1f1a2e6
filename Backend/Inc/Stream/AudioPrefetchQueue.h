#pragma once
#include "ORX/Sharing.h"
#include "ORX/WorkQueue.h"
#include "Stream/AudioPrefetchRing.h"

namespace BE {

struct AudioPrefetchQueueFailure : ORX::Exception {
    AudioPrefetchQueueFailure() noexcept
        : Exception("ORX::AudioPrefetchQueueFailure failed with message: "
                    "ORX::ThreadedWorkQueue::Initialize failed in ORX::AudioPrefetchQueue.")
    {}
};

// The thread on which sound may be read ahead of playback. Whoever has filled a slot of the ring queues the worker. The
// engine itself gives it no work.
class AudioPrefetchQueue {
public:
    AudioPrefetchQueue(); // throws AudioPrefetchQueueFailure
    ~AudioPrefetchQueue() { Shutdown(); }
    void Shutdown();

    AudioPrefetchRing& GetRing() { return mRing; }
    const ORX::IThreadedQueueRequestRef& GetWorker() const { return mWorker; } // empty after the shutdown

private:
    AudioPrefetchRing mRing;
    const ORX::InterfaceRef<ORX::ThreadedWorkQueue> mWorkQueue = ORX::NewInstance<ORX::ThreadedWorkQueue>();
    ORX::IThreadedQueueRequestRef mWorker;
};

// The one queue is started when it is first asked for, and anew after it was shut down.
ORX::ObjectPtr<AudioPrefetchQueue> GetAudioPrefetchQueue();
void ShutdownAudioPrefetchQueue();

} // namespace BE
