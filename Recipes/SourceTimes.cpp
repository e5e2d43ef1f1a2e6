#include "SourceTimes.h"

#include <algorithm>
#include <ranges>

#include "Clips.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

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
