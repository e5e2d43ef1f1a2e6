#include "SourceTimes.h"

#include <algorithm>
#include <ranges>

#include "Clips.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

TickTime GetSourceTime(const IClipTrackItemRef& inClip, const TickTime& inTime)
{
    constexpr TickTime kTick = TickTime::TicksToTime(1);
    const IClipRef clip = ClipOf(ITrackItemRef(inClip));
    TickTime time = clip->GetTimeTransform()->MapTime(inTime - ITrackItemRef(inClip)->GetStart(), false);
    if (clip->GetPlayBackwards()) time -= kTick; // it was the end of the picture

    // What a transition or a speed curve shows can lie outside the source: the nearest picture stands in.
    const IContentRef source = clip->GetContent();
    time = std::max(kTime_Zero, std::min(time, source->GetCurrentDuration() - kTick));

    TickTime start, end; // of the piece that a subclip stands for; its time counts from there
    source->GetBoundaries(start, end);
    return start + time;
}

// A speed curve has no inverse, so this tries.
TickTime FindTime(const ITrackItemRef& inClip, const TickTime& inSourceTime)
{
    const auto sourceAt = [&](auto tick) {
        return GetSourceTime(IClipTrackItemRef(inClip), TickTime::TicksToTime(tick));
    };
    const auto ticks = std::views::iota(inClip->GetStart().GetTicks(), inClip->GetEnd().GetTicks());
    return TickTime::TicksToTime(*std::ranges::lower_bound(ticks, inSourceTime, {}, sourceAt));
}

MF::ITimeTransformRef CopyTimes(const ITrackItemRef& inClip)
{
    return IClipTrackItemRef(inClip)->GetChildClip()->Clone()->GetClip()->GetTimeTransform();
}

} // namespace Recipes
