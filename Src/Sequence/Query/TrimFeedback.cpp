#include "Sequence/Query/TrimFeedback.h"

#include "Sequence/FeedbackGroup.h"
#include "Sequence/FeedbackTrackItem.h"

namespace BE {

using kelmediatypes::kTime_Zero;
using kelmediatypes::TickTime;

namespace {

class Sketch {
public:
    explicit Sketch(TickTime inOffset) : mOffset(inOffset) {}

    void AddClip(const ClipMove& inMove)
    {
        const FeedbackTrackItemRef copy = FeedbackTrackItem::CreateFromItem(inMove.clip);
        if (inMove.start) copy->SetStart(std::max(copy->GetStart() + mOffset, kTime_Zero));
        if (inMove.end) copy->SetEnd(std::max(copy->GetEnd() + mOffset, kTime_Zero));
        if (inMove.media && !inMove.start) copy->SetInPoint(copy->GetInPoint() - mOffset);
        if (inMove.media && !inMove.end) copy->SetOutPoint(copy->GetOutPoint() - mOffset);
        mItems.push_back(copy);
    }

    // One between two clips comes as the tail of the first.
    void AddTransitions(ClipTrack& inTrack, const ClipMove& inMove)
    {
        ClipTrackItem& clip = *inMove.clip;
        if (const auto head = clip.GetHead(); head && inMove.start && !head->HasOutgoingClip())
            AddTransition(head, kTime_Zero, clip.GetEnd());
        if (const auto tail = clip.GetTail(); tail && inMove.end)
            AddTransition(tail, clip.GetStart(), Edge{inTrack, clip, kSequenceTrimType_Tail}.FarTime());
    }

    ITrackItemGroupRef ToGroup() const
    {
        const FeedbackGroupRef group = FeedbackGroup::Create();
        group->AddItems(mItems);
        return group;
    }

private:
    // A copy with nothing left within its bounds might start where another one does, which the group refuses.
    void AddTransition(const TransitionTrackItemRef& inTransition, TickTime inEarliest, TickTime inLatest)
    {
        const TickTime start = std::max(inTransition->GetStart() + mOffset, inEarliest);
        const TickTime end = std::min(inTransition->GetEnd() + mOffset, inLatest);
        if (end <= start) return;

        const FeedbackTrackItemRef copy = FeedbackTrackItem::CreateFromItem(inTransition);
        copy->SetStart(start);
        copy->SetEnd(end);
        mItems.push_back(copy);
    }

    const TickTime mOffset;
    TrackItemGroup::Items mItems;
};

} // namespace

ITrackItemGroupRef ShowTrim(const TrackItemGroup& inSelection, SequenceTrimType inSide, TickTime inOffset)
{
    Sketch sketch(inOffset);
    const bool isHead = inSide == kSequenceTrimType_Head;
    for (const ITrackItemRef& item : inSelection.GetTrackItems())
        sketch.AddClip({.clip = ClipTrackItemRef(item), .start = isHead, .end = !isHead});
    return sketch.ToGroup();
}

ITrackItemGroupRef ShowMoves(const Sequence& inSequence, const TrackItemGroup& inSelection,
                             const std::function<ClipMoves(ClipTrack&, const ClipItems&)>& inPlan, TickTime inOffset)
{
    Sketch sketch(inOffset);
    ForEachTrack(inSequence, inSelection, [&](ClipTrack& track, const ClipItems& clips) {
        for (const ClipMove& move : inPlan(track, clips)) {
            sketch.AddClip(move);
            sketch.AddTransitions(track, move);
        }
    });
    return sketch.ToGroup();
}

} // namespace BE
