#pragma once
#include <atomic>
#include <ctime>
#include <vector>

#include "AR/AudioSource.h"

namespace BE {

// A stretch of sound that a source is to read before it is played.
struct AudioPrefetchRequest {
    enum State : ORX::UInt32 { kWaiting = 0, kEmpty = 2 };

    ORX::ORXUnknownRef owner; // kept alive while the request waits
    AR::IAsyncAudioSourceRef target;
    State state = kEmpty;
    kelmediatypes::TickTime time;
    ORX::UInt32 frameCount = 0;
    std::time_t stamp = std::time(nullptr); // one that has waited for three seconds comes too late
};

// Hands requests to the thread that serves them:
//
//     | served | ready | ready | being filled | free ...
//              ^ readIndex                    ^ writeIndex
struct AudioPrefetchRing {
    static constexpr ORX::UInt32 kSize = 4096;

    struct Slot {
        AudioPrefetchRequest request;
        std::atomic<bool> isReady = false; // set last
    };

    void Drain(); // serves what is ready

    std::vector<Slot> slots{kSize};
    std::atomic<ORX::UInt32> writeIndex = 0;
    ORX::UInt32 readIndex = 0;
};

} // namespace BE
