#pragma once
#include <utility>
#include <vector>

#include "AR/AudioSource.h"

namespace AR {

// Spans of time whose sound will be needed soon, each with its start and end.
struct AudioPrefetchRanges {
    std::vector<std::pair<kelmediatypes::TickTime, kelmediatypes::TickTime>> mRanges;
};

struct IAudioPrefetchNotify : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioPrefetchNotify, "db02f6e9-6bd8-4007-9b73-135df1a243f8")
    virtual void PrefetchDone() = 0;
};
using IAudioPrefetchNotifyRef = ORX::InterfaceRef<IAudioPrefetchNotify>;

struct AudioPrefetch {
    // Fetches the samples on the waveform queue and then notifies; at once without a source. Nobody need be notified.
    static void PrefetchAudio(const IAsyncAudioSourceRef& inSource, const kelmediatypes::TickTime& inStart,
                              ORX::UInt64 inFrames, bool inFlag, const IAudioPrefetchNotifyRef& inNotify);
};

} // namespace AR
