#include "Video/RenderStatusMap.h"

namespace BE {

void RenderStatusMap::Merge(const std::vector<RenderStatusRange>& inRanges)
{
    const std::lock_guard lock(mLock);
    for (const RenderStatusRange& range : inRanges)
        if (range.start < range.end) Set(range.start, range.end, range.status);
}

RenderStatusMap::Steps RenderStatusMap::GetSteps(const Time& inStart, const Time& inEnd) const
{
    const std::lock_guard lock(mLock);
    Steps steps{{inStart, At(inStart)}};
    if (inStart < inEnd) steps.insert(mSteps.upper_bound(inStart), mSteps.lower_bound(inEnd));
    return steps;
}

ORX::UInt32 RenderStatusMap::At(const Time& inTime) const
{
    const auto next = mSteps.upper_bound(inTime);
    return next == mSteps.begin() ? kRenderStatus_Unknown : std::prev(next)->second;
}

// A step that changes nothing is left out, except at the start of a range that lies behind all others.
void RenderStatusMap::Set(const Time& inStart, const Time& inEnd, ORX::UInt32 inStatus)
{
    const ORX::UInt32 atEnd = At(inEnd);
    const auto first = mSteps.lower_bound(inStart);
    const bool needsStart = first == mSteps.begin() || first == mSteps.end() || std::prev(first)->second != inStatus;
    mSteps.erase(first, mSteps.upper_bound(inEnd));
    if (needsStart) mSteps[inStart] = inStatus;
    if (inStatus != atEnd) mSteps[inEnd] = atEnd;
}

} // namespace BE
