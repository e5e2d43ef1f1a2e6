/*
 * Snaps times to the frames of a sequence, at its video or its audio frame rate depending on the
 * media type. With kMediaType_Any a time is left as it is. AlignOffset puts the same rounding to
 * use for a point that moves, and returns the offset that reaches the rounded place.
 */
#include "Sequence/FrameGrid.h"

#include <algorithm>

#include "BE/Core/MediaTypes.h"
#include "Sequence/ClipTrack.h"

namespace BE {

using kelcore::utility::Guid;
using kelmediatypes::FrameRate, kelmediatypes::TickTime;

FrameRate GetTrackGroupFrameRate(const ISequenceRef& inSequence, const Guid& inMediaType)
{
    // Each type but video gets the audio rate, kMediaType_Any too, so the functions below test for
    // that one first.
    return inMediaType == kMediaType_Video ? inSequence->GetVideoFrameRate() : inSequence->GetAudioFrameRate();
}

TickTime AlignTimeToMediaFrame(const ISequenceRef& inSequence, TickTime inTime, const Guid& inMediaType)
{
    if (inMediaType != kMediaType_Any) inTime.AlignToFrame(GetTrackGroupFrameRate(inSequence, inMediaType));
    return inTime;
}

TickTime AlignTimeToMediaFrameOutward(const ISequenceRef& inSequence, TickTime inTime, const Guid& inMediaType)
{
    if (inMediaType != kMediaType_Any) AlignTimeToFrame(inTime, GetTrackGroupFrameRate(inSequence, inMediaType));
    return inTime;
}

TickTime RoundTimeToMediaFrame(const ISequenceRef& inSequence, TickTime inTime, const Guid& inMediaType)
{
    if (inMediaType == kMediaType_Any) return inTime;
    return RoundTimeToNearestFrame(inTime, GetTrackGroupFrameRate(inSequence, inMediaType));
}

TickTime AlignOffset(const ISequenceRef& inSequence, const TickTime& inAnchor, const TickTime& inOffset,
                     const Guid& inMediaType)
{
    // The target is rounded, not the offset: with frames of 40 ms, an anchor at 100 and an offset
    // of 30 lead to 130, then 120, and so to an offset of 20. A target before zero is held at
    // zero.
    const TickTime target = RoundTimeToMediaFrame(inSequence, inAnchor + inOffset, inMediaType);
    return std::max(target, kelmediatypes::kTime_Zero) - inAnchor;
}

TickTime RoundTimeToNearestFrame(TickTime inTime, const FrameRate& inRate)
{
    using namespace kelmediatypes;
    // Adding half a frame would turn the invalid time into an ordinary one.
    if (inTime == kTime_Invalid) return inTime;
    const TickTime half = TickTime(1, inRate) / 2;
    // Half a frame is added away from zero before the time is cut to a whole frame: with frames of
    // 40 ms, 70 becomes 90 and then 80.
    inTime += inTime < kTime_Zero ? -half : half;
    return std::clamp(inTime.AlignToFrame(inRate), kTime_Min, kTime_Max);
}

} // namespace BE
