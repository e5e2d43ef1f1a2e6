#pragma once
#include "ORX/Sharing.h"
#include "ORX/WorkQueue.h"

namespace BE {

struct AudioPrefetchQueueFailure : ORX::Exception {
    AudioPrefetchQueueFailure() noexcept
        : Exception("ORX::AudioPrefetchQueueFailure failed with message: "
                    "ORX::ThreadedWorkQueue::Initialize failed in ORX::AudioPrefetchQueue.")
    {}
};

// The thread on which sound may be read ahead of playback. The engine itself gives it no work.
class AudioPrefetchQueue {
public:
    AudioPrefetchQueue(); // throws AudioPrefetchQueueFailure
    ~AudioPrefetchQueue() { Shutdown(); }
    void Shutdown() { mWorkQueue->Stop(); }

private:
    const ORX::InterfaceRef<ORX::ThreadedWorkQueue> mWorkQueue = ORX::NewInstance<ORX::ThreadedWorkQueue>();
};

// The one queue is started when it is first asked for, and anew after it was shut down.
ORX::ObjectPtr<AudioPrefetchQueue> GetAudioPrefetchQueue();
void ShutdownAudioPrefetchQueue();

} // namespace BE
