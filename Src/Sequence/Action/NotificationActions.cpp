#include "Sequence/Action/NotificationActions.h"

#include <unordered_set>

#include "BE/Core/MediaTypes.h"
#include "BE/Video/VideoSegmentMessages.h"
#include "Sequence/TrackItem.h"

namespace BE {

using kelmediatypes::TickTime;

TrackChangedAction::TrackChangedAction(const TrackRef& inTrack, const TickTime& inStart, const TickTime& inEnd)
    : mTrack(inTrack), mStart(inStart), mEnd(inEnd)
{
    KEL_REQUIRE(inTrack != NULL);
    KEL_REQUIRE(inStart >= kelmediatypes::kTime_Zero);
    KEL_REQUIRE(inEnd > inStart);
}

SequenceChangedAction::SequenceChangedAction(const ISequenceRef& inSequence, const TickTime& inStart,
                                             const TickTime& inEnd, bool inVideo, bool inAudio)
    : mSequence(inSequence), mStart(inStart), mEnd(inEnd), mVideo(inVideo), mAudio(inAudio)
{
    KEL_REQUIRE(inSequence != NULL);
    KEL_REQUIRE(inStart >= kelmediatypes::kTime_Zero);
    KEL_REQUIRE(inEnd > inStart);
}

void SequenceChangedAction::Do() const
{
    if (const ITrackGroupRef group = mVideo ? mSequence->GetTrackGroup(kMediaType_Video) : nullptr) {
        SendFrom(group, TrackGroupChangedMessage(group, mStart, mEnd));
        SendFrom(group, SegmentsChangedMessage(IVideoSegmentsRef(group), mStart, mEnd));
    }
    if (const ITrackGroupRef group = mAudio ? mSequence->GetTrackGroup(kMediaType_Audio) : nullptr)
        SendFrom(group, TrackGroupChangedMessage(group, mStart, mEnd));
}

TrackInfoChangedFromLinksAction::TrackInfoChangedFromLinksAction(const ISequenceRef& inSequence,
                                                                 const ITrackItemGroupRef& inSelection)
    : mSequence(inSequence), mSelection(inSelection)
{
    KEL_REQUIRE(inSequence != NULL);
    KEL_REQUIRE(inSelection != NULL);
}

void TrackInfoChangedFromLinksAction::Commit(ITransaction& transaction) const
{
    std::vector<ITrackItemRef> clips, partners;
    mSelection->GetItemsOfType(kTrackItemType_Clip, clips);
    std::unordered_set<const ITrackItemGroup*> announced;
    for (const ITrackItemRef& clip : clips) {
        if (!TrackItemRef(clip)->IsInTrack() || !IClipTrackItemRef(clip)->IsLinked()) continue;
        const ITrackItemGroupRef link = mSequence->GetLink(clip, true);
        if (!link || !announced.insert(link.Get()).second) continue;
        link->GetItems(partners);
        for (const ITrackItemRef& item : partners) {
            if (!TrackItemRef(item)->IsInTrack()) continue;
            const TrackRef track(mSequence->GetTrackGroup(item->GetMediaType())->GetClipTrack(item->GetTrackIndex()));
            transaction.AddAction(TrackInfoChangedAction{track, item->GetStart(), item->GetEnd()});
        }
    }
}

} // namespace BE
