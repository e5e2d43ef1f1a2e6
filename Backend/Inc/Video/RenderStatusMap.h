#pragma once
#include <map>
#include <mutex>

#include "BE/Sequence/IVideoTrackGroup.h"

namespace BE {

// The status that the host has reported for every time, as a step function. It may be used from any thread.
class RenderStatusMap {
public:
    using Time = kelmediatypes::TickTime;
    using Steps = std::map<Time, ORX::UInt32>; // each holds up to the next

    // All at once, and the later ones over the earlier. Ranges without a length are passed over.
    void Merge(const std::vector<RenderStatusRange>& inRanges);

    // A step at the start, and those that follow before the end.
    Steps GetSteps(const Time& inStart, const Time& inEnd) const;

private:
    ORX::UInt32 At(const Time& inTime) const;
    void Set(const Time& inStart, const Time& inEnd, ORX::UInt32 inStatus);

    mutable std::mutex mLock;
    Steps mSteps{{kelmediatypes::kTime_Min, kRenderStatus_Unknown}};
};

} // namespace BE
