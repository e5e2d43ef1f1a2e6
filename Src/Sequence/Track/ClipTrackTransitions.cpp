#include "Sequence/ClipTrack.h"
#include "Sequence/FrameGrid.h"

namespace BE {

using kelmediatypes::FrameRate;
using kelmediatypes::kTime_Max;
using kelmediatypes::kTime_Zero;
using kelmediatypes::TickTime;

namespace {

TransitionTrackItemRef CheckedTransition(const ITransitionTrackItemRef& inTransition)
{
    KEL_REQUIRE(inTransition != NULL);
    const TransitionTrackItemRef transitionImpl(inTransition);
    KEL_REQUIRE(transitionImpl != NULL);
    return transitionImpl;
}

// Where on the time line the media of a clip would begin and end, if the clip were pulled out as far as it goes.
TickTime MediaStartOf(const ClipTrackItemRef& inItem)
{
    return inItem->GetStart() - ClipTrack::GetClipMediaStart(inItem->GetClip());
}

TickTime MediaEndOf(const ClipTrackItemRef& inItem)
{
    return std::min(inItem->GetEnd() + ClipTrack::GetAvailableMediaDuration(inItem), kTime_Max);
}

// Half of an odd number of frames is no whole frame, so the part before the cut is the shorter one.
TickTime AlignmentOnFrames(const TransitionTrackItem& inTransition, const FrameRate& inFrameRate)
{
    const std::int64_t frames = inTransition.GetDuration().ToFrame64(inFrameRate);
    const bool isCentered = inTransition.GetAlignment() == inTransition.GetDuration() / 2;
    return isCentered && frames % 2 != 0 ? TickTime(frames / 2, inFrameRate) : inTransition.GetAlignment();
}

} // namespace

void AlignTimeToFrame(TickTime& ioTime, const FrameRate& inFrameRate)
{
    const TickTime time = ioTime;
    if (ioTime.AlignToFrame(inFrameRate) != time) ioTime.AddFrames(time < kTime_Zero ? -1 : 1, inFrameRate);
}

ClipTrackItemRef ClipTrack::FindOutgoingClip(const TransitionTrackItem& inTransition) const
{
    if (!inTransition.HasOutgoingClip()) return nullptr;
    const ORX::CriticalSectionLock lock(mLock);
    const TrackItemTrack::Stretch atStart = mClips.FindAt(inTransition.GetStart());
    const bool startsAtCut = inTransition.GetAlignment() == kTime_Zero;
    return static_cast<ClipTrackItem*>(startsAtCut ? mClips.FindBefore(atStart.start).item : atStart.item);
}

ClipTrackItemRef ClipTrack::FindIncomingClip(const TransitionTrackItem& inTransition) const
{
    if (!inTransition.HasIncomingClip()) return nullptr;
    const ORX::CriticalSectionLock lock(mLock);
    const TrackItemTrack::Stretch atStart = mClips.FindAt(inTransition.GetStart());
    const bool startsAtCut = inTransition.GetAlignment() == kTime_Zero;
    return static_cast<ClipTrackItem*>(startsAtCut ? atStart.item : mClips.FindAt(atStart.end).item);
}

bool ClipTrack::HasLostClips(const TransitionTrackItem& inTransition) const
{
    return !FindOutgoingClip(inTransition) && !FindIncomingClip(inTransition);
}

IClipTrackItemRef ClipTrack::GetTransitionOutgoingItem(const ITransitionTrackItemRef& inTransition) const
{
    return FindOutgoingClip(*CheckedTransition(inTransition));
}

IClipTrackItemRef ClipTrack::GetTransitionIncomingItem(const ITransitionTrackItemRef& inTransition) const
{
    return FindIncomingClip(*CheckedTransition(inTransition));
}

TickTime ClipTrack::GetOutgoingMediaLimit(const ITransitionTrackItemRef& inTransition) const
{
    const TransitionTrackItemRef transition = CheckedTransition(inTransition);
    const ClipTrackItemRef outgoing = FindOutgoingClip(*transition);
    return outgoing ? MediaEndOf(outgoing) : transition->GetEnd();
}

TickTime ClipTrack::GetIncomingMediaLimit(const ITransitionTrackItemRef& inTransition) const
{
    const TransitionTrackItemRef transition = CheckedTransition(inTransition);
    const ClipTrackItemRef incoming = FindIncomingClip(*transition);
    return incoming ? MediaStartOf(incoming) : transition->GetStart();
}

bool ClipTrack::TransitionExceedsMedia(const ITransitionTrackItemRef& inTransition) const
{
    const TransitionTrackItemRef transition = CheckedTransition(inTransition);
    const ClipTrackItemRef outgoing = FindOutgoingClip(*transition), incoming = FindIncomingClip(*transition);
    if (!outgoing || !incoming) return false;
    return MediaEndOf(outgoing) < transition->GetEnd() || MediaStartOf(incoming) > transition->GetStart();
}

TickTime ClipTrack::GetClipMediaStart(const IClipRef& inClip) { return inClip->GetInPoint(); }

TickTime ClipTrack::GetAvailableMediaDuration(const IClipTrackItemRef& inItem)
{
    if (inItem->HasUnboundedMedia()) return kTime_Max;
    const IClipRef clip = inItem->GetChildClip()->GetClip();
    return clip->GetCurrentSourceDuration() - clip->GetOutPoint();
}

void ClipTrack::ComputeTransitionPlacement(const TransitionTrackItemRef& inOrigTransition,
                                           const IClipTrackItemRef& inOutgoingItem,
                                           const IClipTrackItemRef& inIncomingItem, bool inLimitToMedia,
                                           const FrameRate& inFrameRate, Time& outStart, Time& outEnd,
                                           Time& outAlignment)
{
    KEL_REQUIRE(inOrigTransition != NULL);
    KEL_REQUIRE(inOutgoingItem != NULL || inIncomingItem != NULL);
    const ClipTrackItemRef outgoing(inOutgoingItem), incoming(inIncomingItem);
    const Time duration = inOrigTransition->GetDuration();

    Time start = incoming ? incoming->GetStart() : outgoing->GetEnd() - duration;
    if (outgoing && incoming) {
        const Time cut = start;
        start -= AlignmentOnFrames(*inOrigTransition, inFrameRate);
        // The alignment was told as a fraction in single precision, which misses its frame by a trace. What begins or
        // ends at the cut stays there, also between two frames.
        if (start < cut && cut < start + duration) start = RoundTimeToNearestFrame(start, inFrameRate);
    }
    Time end = start + duration;
    if (outgoing && incoming && inLimitToMedia) {
        start = std::max(start, MediaStartOf(incoming));
        end = std::min(end, MediaEndOf(outgoing));
    }

    // Each side gives way to its clip and to the frames, but the cut stays inside.
    outAlignment = kTime_Zero;
    if (outgoing) {
        start = std::max(start, outgoing->GetStart());
        if (const TransitionTrackItemRef head = outgoing->GetHead()) start = std::max(start, head->GetEnd());
        AlignTimeToFrame(start, inFrameRate);
        start = std::min(start, outgoing->GetEnd());
        end = std::max(end, outgoing->GetEnd());
        outAlignment = outgoing->GetEnd() - start;
    }
    if (incoming) {
        end = std::min(end, incoming->GetEnd());
        if (const TransitionTrackItemRef tail = incoming->GetTail()) end = std::min(end, tail->GetStart());
        end.AlignToFrame(inFrameRate);
        end = std::max(end, incoming->GetStart());
        start = std::min(start, incoming->GetStart());
    }
    outStart = start;
    outEnd = end;
}

} // namespace BE
