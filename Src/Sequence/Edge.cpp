/*
 * Measures how far one end of a clip can move, and carries out the move through a transaction.
 * Facing, FarTime and Gap build on Beyond, which finds the stretch of track on the far side of the
 * end. The handles come from the media of the clip and the limits of its transition instead. Trim
 * shows more or less of the media, while Stretch keeps the media and changes the speed.
 */
#include "Sequence/Edge.h"

#include <limits>

#include "Sequence/Action/ClipItemActions.h"
#include "Sequence/Action/TrackItemActions.h"

namespace BE {

using kelmediatypes::kTime_Max;
using kelmediatypes::kTime_Zero;
using kelmediatypes::TickTime;

namespace {

TrackItemTrack::Stretch Beyond(const Edge& inEdge)
{
    const TrackItemTrack& clips = inEdge.track.GetClipItemTrack();
    if (!inEdge.IsHead()) return clips.FindAt(inEdge.Time());
    // Nothing lies before zero, so a head there gets an empty stretch without a lookup.
    return inEdge.Time() == kTime_Zero ? TrackItemTrack::Stretch{} : clips.FindBefore(inEdge.Time());
}

TickTime AtLeastZero(TickTime inTime) { return std::max(inTime, kTime_Zero); }

} // namespace

Edge Edge::Opposite() const { return {track, item, IsHead() ? kSequenceTrimType_Tail : kSequenceTrimType_Head}; }

std::optional<Edge> Edge::Facing() const
{
    TrackItem* const neighbour = Beyond(*this).item;
    if (!neighbour) return std::nullopt;
    // The neighbour touches with its other end: beyond a tail lies a head.
    return Edge{track, ClipTrack::AsClip(neighbour), Opposite().side};
}

TickTime Edge::FarTime() const { return IsHead() ? Beyond(*this).start : Beyond(*this).end; }

TransitionTrackItemRef Edge::JoiningTransition() const
{
    const TransitionTrackItemRef transition = Transition();
    return transition && transition->HasOutgoingClip() && transition->HasIncomingClip() ? transition : nullptr;
}

TickTime Edge::Gap() const
{
    const TrackItemTrack::Stretch beyond = Beyond(*this);
    return beyond.item ? kTime_Zero : beyond.end - beyond.start;
}

TickTime Edge::Handle() const
{
    // Held at zero, since media that falls short of the clip would give a negative length.
    return AtLeastZero(IsHead() ? ClipTrack::GetClipMediaStart(item.GetClip())
                                : ClipTrack::GetAvailableMediaDuration(&item));
}

TickTime Edge::TransitionHandle() const
{
    const TransitionTrackItemRef transition = JoiningTransition();
    // kTime_Max stands for no limit, which also covers a transition that already exceeds its
    // media.
    if (!transition || track.TransitionExceedsMedia(transition)) return kTime_Max;
    return AtLeastZero(IsHead() ? transition->GetStart() - track.GetIncomingMediaLimit(transition)
                                : track.GetOutgoingMediaLimit(transition) - transition->GetEnd());
}

TickTime Edge::Spare(TickTime inFrame) const { return AtLeastZero(item.GetDuration() - inFrame); }

void Edge::Trim(ITransaction& transaction, TickTime inOffset) const
{
    // A negative offset lengthens the clip at its head and shortens it at its tail.
    if (IsHead())
        transaction.AddAction(TrackItemTrimStartAction{&item, Time() + inOffset});
    else
        transaction.AddAction(TrackItemTrimEndAction{&item, Time() + inOffset});
}

void Edge::Stretch(ITransaction& transaction, TickTime inOffset) const
{
    if (IsHead())
        transaction.AddAction(TrackItemSetStartAction{&item, Time() + inOffset});
    else
        transaction.AddAction(TrackItemSetEndAction{&item, Time() + inOffset});
    // From here on the item is read with its new length, so the action added above must have taken
    // effect by now. The check also keeps a length of zero out of the divisions below.
    KEL_REQUIRE(item.GetEnd() > item.GetStart());

    const IClipRef clip = item.GetClip();
    const TickTime media = clip->GetNativeOutPoint() - clip->GetNativeInPoint();
    // Media of 10 s in an item of 5 s gives a speed of 2, in one of 20 s a speed of 0.5.
    double speed = media / item.GetDuration();
    // Rounding must not end the media before the clip.
    if (media / speed < item.GetDuration()) speed -= speed * std::numeric_limits<double>::epsilon();
    transaction.AddAction(clip->CreateSetPlaybackSpeedAction(speed));
    // A sliver may have stopped at the slowest speed.
    if (speed < clip->GetPlaybackSpeed())
        transaction.AddAction(clip->CreateSetOutPointAction(clip->GetInPoint() + item.GetDuration()));
}

} // namespace BE
