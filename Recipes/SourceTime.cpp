#include "SourceTime.h"

#include <algorithm>

using namespace BE;
using namespace kelmediatypes;

TickTime GetSourceTime(const IClipTrackItemRef& inClip, const TickTime& inTime)
{
    constexpr TickTime kTick = TickTime::TicksToTime(1);
    const IClipRef clip = inClip->GetChildClip()->GetClip();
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
    TickTime from = inClip->GetStart(), to = inClip->GetEnd();
    while (from < to) {
        const TickTime middle = from + (to - from) / 2;
        if (GetSourceTime(IClipTrackItemRef(inClip), middle) < inSourceTime)
            from = middle + TickTime::TicksToTime(1);
        else
            to = middle;
    }
    return from;
}

MF::ITimeTransformRef CopyTimes(const ITrackItemRef& inClip)
{
    return IClipTrackItemRef(inClip)->GetChildClip()->Clone()->GetClip()->GetTimeTransform();
}
