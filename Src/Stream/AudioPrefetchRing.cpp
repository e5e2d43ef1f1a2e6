#include "Stream/AudioPrefetchRing.h"

#include "Core/Steps.h"

namespace BE {

// To read ahead only saves time, so a source that fails is left to the playback.
void AudioPrefetchRing::Drain()
{
    constexpr std::time_t kPatience = 3;
    for (; readIndex != writeIndex; readIndex = (readIndex + 1) % kSize) {
        Slot& slot = slots[readIndex];
        if (!slot.isReady) return;
        const AudioPrefetchRequest request = std::exchange(slot.request, {});
        slot.isReady = false;
        const bool isWanted = request.state == request.kWaiting && std::time(nullptr) - request.stamp < kPatience;
        if (isWanted && request.target) TryStep([&] { request.target->Prefetch(request.time, request.frameCount); });
    }
}

} // namespace BE
