// Where a transition can go, and how far its ends can move.
#include "Sequence/Query/TransitionQueries.h"

#include "Sequence/FeedbackGroup.h"
#include "Sequence/FeedbackTrackItem.h"
#include "Sequence/FrameGrid.h"
#include "Sequence/TrackWalk.h"

namespace BE {

using kelcore::utility::Guid;
using kelmediatypes::FrameRate, kelmediatypes::kTime_Zero, kelmediatypes::TickTime;

namespace {

constexpr TickTime kCutTolerance = TickTime::TicksToTime(kelmediatypes::kTicksPerSecond / 100);

Guid GetGrid(const TransitionTrackItem& inTransition, const Guid& inFrameMediaType)
{
    return inTransition.GetMediaType() == kMediaType_Video ? kMediaType_Video : inFrameMediaType;
}

bool LiesOnLockedTrack(const TransitionTrackItem& inTransition, const ITrackGroup& inTrackGroup)
{
    return std::ranges::any_of(inTrackGroup.GetClipTracks(), [&](const IClipTrackRef& each) {
        const ClipTrackRef track(each);
        return track->IsLocked() && track->Holds(inTransition);
    });
}

// Keeps one of two clips where the transition cannot have both. Answers the transition whose place it takes, if any.
TransitionTrackItemRef ChooseSides(const TransitionTrackItem& inTransition, bool inIsOneSided,
                                   TransitionPlacement& ioPlace)
{
    if (ioPlace.outgoing && ioPlace.incoming) {
        const TransitionTrackItemRef tail = ioPlace.outgoing->GetTail(), head = ioPlace.incoming->GetHead();
        if (tail && tail == head) return tail;
        if (!inIsOneSided && !(tail && head)) return nullptr;
        (inTransition.GetAlignment() == kTime_Zero ? ioPlace.outgoing : ioPlace.incoming) = nullptr;
    }
    return ioPlace.outgoing ? ioPlace.outgoing->GetTail() : ioPlace.incoming->GetHead();
}

// Without spare media pictures can repeat a frame. Sound cannot, and fades on one side alone.
void FitAnew(const TransitionTrackItemRef& inTransition, const FrameRate& inRate, TransitionPlacement& ioPlace)
{
    ioPlace.Fit(inTransition, kLimitToMedia, inRate);
    if (ioPlace.HasRoom()) return;
    if (ioPlace.outgoing && ioPlace.incoming && inTransition->GetMediaType() == kMediaType_Audio)
        (inTransition->GetAlignment() == kTime_Zero ? ioPlace.incoming : ioPlace.outgoing) = nullptr;
    ioPlace.Fit(inTransition, kIgnoreMedia, inRate);
}

// How far the ends of a transition on a track can move.
//
//   |      outgoing      |      incoming      |
//   [head]  <-  [ -> ....|.... <- ]  ->  [tail]
class TransitionRoom {
public:
    TransitionRoom(const SequenceRef& inSequence, const ITransitionTrackItemRef& inTransition, bool inLimitToMedia,
                   const Guid& inFrameMediaType)
        : mSequence(inSequence), mTransition(inTransition), mTrack(inSequence->GetTrackOf(TrackItemInfo(*mTransition))),
          mGrid(GetGrid(*mTransition, inFrameMediaType)),
          mLimitToMedia(inLimitToMedia && mTransition->HasOutgoingClip() && mTransition->HasIncomingClip() &&
                        !mTrack->TransitionExceedsMedia(mTransition))
    {}

    TickTime Trim(SequenceTrimType inSide, const TickTime& inRequest) const
    {
        const bool isHead = inSide == kSequenceTrimType_Head;
        const TickTime offset = Align(isHead ? mTransition->GetStart() : mTransition->GetEnd(), inRequest);
        const TickTime spare = std::max(mTransition->GetDuration() - TickTime(1, GetRate()), kTime_Zero);
        return isHead ? std::min(LimitStart(offset), spare) : std::max(LimitEnd(offset), -spare);
    }

    TickTime Slide(const TickTime& inRequest) const
    {
        const TickTime offset = Align(mTransition->GetStart(), inRequest);
        return offset < kTime_Zero ? std::max(LimitStart(offset), LimitEnd(offset))
                                   : std::min(LimitStart(offset), LimitEnd(offset));
    }

private:
    FrameRate GetRate() const { return GetTrackGroupFrameRate(mSequence, mGrid); }

    // From between two frames the nearest one may lie the other way.
    static TickTime Along(const TickTime& inRequest, const TickTime& inOffset)
    {
        return inRequest < kTime_Zero ? std::min(inOffset, kTime_Zero) : std::max(inOffset, kTime_Zero);
    }

    TickTime Align(const TickTime& inEnd, const TickTime& inRequest) const
    {
        return Along(inRequest, AlignOffset(mSequence, inEnd, inRequest, mGrid));
    }

    TickTime LimitStart(const TickTime& inOffset) const
    {
        const ClipTrackItemRef clip = mTrack->FindOutgoingClip(*mTransition);
        if (!clip || mTrack->IsLocked()) return kTime_Zero;
        TickTime earliest = clip->GetHead() ? clip->GetHead()->GetEnd() : clip->GetStart();
        if (mLimitToMedia)
            earliest = std::max(earliest, mTrack->GetIncomingMediaLimit(mTransition).AlignToFrame(GetRate()));
        const TickTime start = std::min(std::max(mTransition->GetStart() + inOffset, earliest), clip->GetEnd());
        return Along(inOffset, start - mTransition->GetStart());
    }

    TickTime LimitEnd(const TickTime& inOffset) const
    {
        const ClipTrackItemRef clip = mTrack->FindIncomingClip(*mTransition);
        if (!clip || mTrack->IsLocked()) return kTime_Zero;
        const TickTime latest = clip->GetTail() ? clip->GetTail()->GetStart() : clip->GetEnd();
        TickTime end = std::max(std::min(mTransition->GetEnd() + inOffset, latest), clip->GetStart());
        if (mLimitToMedia && inOffset >= kTime_Zero)
            end = AlignTimeToMediaFrame(mSequence, std::min(end, mTrack->GetOutgoingMediaLimit(mTransition)), mGrid);
        return Along(inOffset, end - mTransition->GetEnd());
    }

    const SequenceRef mSequence;
    const TransitionTrackItemRef mTransition;
    const ClipTrackRef mTrack;
    const Guid mGrid;
    const bool mLimitToMedia;
};

ITrackItemGroupRef ShowMoved(const ITransitionTrackItemRef& inTransition, const TickTime& inStartOffset,
                             const TickTime& inEndOffset)
{
    const FeedbackTrackItemRef copy = FeedbackTrackItem::CreateFromItem(ITrackItemRef(inTransition));
    copy->SetStart(copy->GetStart() + inStartOffset);
    copy->SetEnd(copy->GetEnd() + inEndOffset);
    const FeedbackGroupRef feedback = FeedbackGroup::Create();
    feedback->AddItem(copy);
    return feedback;
}

ITrackItemGroupRef ShowPlaced(const TransitionTrackItemRef& inTransition, ORX::UInt64 inTrackIndex,
                              const TransitionPlacement& inPlace)
{
    const FeedbackTrackItemRef copy = FeedbackTrackItem::CreateFromItem(inTransition);
    copy->SetStart(inPlace.start);
    copy->SetEnd(inPlace.end);
    copy->SetTrackIndex(inTrackIndex);
    copy->SetAlignment(inPlace.alignment);
    const FeedbackGroupRef feedback = FeedbackGroup::Create();
    feedback->AddItem(copy);
    for (const ClipTrackItemRef& clip : {inPlace.outgoing, inPlace.incoming})
        if (clip) feedback->AddItem(FeedbackTrackItem::CreateFromItem(clip));
    return feedback;
}

} // namespace

void TransitionPlacement::Fit(const TransitionTrackItemRef& inTransition, bool inLimitToMedia, const FrameRate& inRate)
{
    ClipTrack::ComputeTransitionPlacement(inTransition, outgoing, incoming, inLimitToMedia, inRate, start, end,
                                          alignment);
}

SequenceResult PlaceTransition(const SequenceRef& inSequence, const TransitionTrackItemRef& inTransition,
                               ORX::UInt64 inTrackIndex, const TickTime& inTime, bool inIsOneSided,
                               const Guid& inFrameMediaType, TransitionPlacement& outPlace)
{
    if (inTime < kTime_Zero) return kSequenceResult_InvalidTime;
    const ITrackGroupRef trackGroup = inSequence->GetTrackGroup(inTransition->GetMediaType());
    if (inTrackIndex >= trackGroup->GetClipTrackCount()) return kSequenceResult_TracksMissing;
    const ClipTrackRef track(trackGroup->GetClipTrack(inTrackIndex));
    const TickTime cut = track->GetClipItemTrack().FindAt(inTime).start;
    if (inTime - cut > kCutTolerance) return kSequenceResult_EdgeMissing;
    if (track->IsLocked() || LiesOnLockedTrack(*inTransition, *trackGroup)) return kSequenceResult_LockedObject;

    outPlace = {track->FindClipEndingAt(cut), track->FindClipAt(cut)};
    if (!outPlace.outgoing && !outPlace.incoming) return kSequenceResult_ClipMissing;
    if (const TransitionTrackItemRef old = ChooseSides(*inTransition, inIsOneSided, outPlace))
        outPlace = {outPlace.outgoing, outPlace.incoming, old->GetStart(), old->GetEnd(), old->GetAlignment()};
    else
        FitAnew(inTransition, GetTrackGroupFrameRate(inSequence, GetGrid(*inTransition, inFrameMediaType)), outPlace);
    return outPlace.HasRoom() ? kSequenceResult_Ok : kSequenceResult_NoRoom;
}

SequenceResult SequenceEditor::QueryAddTransition(const ITransitionTrackItemRef& inTransition, const Guid& inMediaType,
                                                  ORX::UInt64 inTrackIndex, const Time& inTime, bool inIsOneSided,
                                                  const Guid& inFrameMediaType, ITrackItemGroupRef* outFeedback)
{
    KEL_REQUIRE(inMediaType == kMediaType_Video || inMediaType == kMediaType_Audio);
    const TransitionTrackItemRef transitionImpl(inTransition);
    KEL_REQUIRE(transitionImpl != NULL);
    if (inTime >= kTime_Zero && transitionImpl->GetMediaType() != inMediaType) return kSequenceResult_MediaTypeMismatch;
    TransitionPlacement place;
    const SequenceResult result =
        PlaceTransition(GetSequence(), transitionImpl, inTrackIndex, inTime, inIsOneSided, inFrameMediaType, place);
    if (result == kSequenceResult_Ok && outFeedback) *outFeedback = ShowPlaced(transitionImpl, inTrackIndex, place);
    return result;
}

TickTime SequenceEditor::QueryTrimTransition(const ITransitionTrackItemRef& inTransition, SequenceTrimType inSideToTrim,
                                             const Time& inOffset, bool inLimitToMedia, const Guid& inFrameMediaType,
                                             ITrackItemGroupRef* outFeedback)
{
    KEL_REQUIRE(inTransition != NULL);
    KEL_REQUIRE(inSideToTrim == kSequenceTrimType_Head || inSideToTrim == kSequenceTrimType_Tail);
    const Time offset =
        TransitionRoom(GetSequence(), inTransition, inLimitToMedia, inFrameMediaType).Trim(inSideToTrim, inOffset);
    if (outFeedback)
        *outFeedback = inSideToTrim == kSequenceTrimType_Head ? ShowMoved(inTransition, offset, kTime_Zero)
                                                              : ShowMoved(inTransition, kTime_Zero, offset);
    return offset;
}

TickTime SequenceEditor::QuerySlideTransition(const ITransitionTrackItemRef& inTransition, const Time& inOffset,
                                              bool inLimitToMedia, const Guid& inFrameMediaType,
                                              ITrackItemGroupRef* outFeedback)
{
    KEL_REQUIRE(inTransition != NULL);
    const Time offset = TransitionRoom(GetSequence(), inTransition, inLimitToMedia, inFrameMediaType).Slide(inOffset);
    if (outFeedback) *outFeedback = ShowMoved(inTransition, offset, offset);
    return offset;
}

} // namespace BE
