// Where one clip can stand in for a selection without changing what lies over what.
#include <algorithm>

#include "Sequence/TrackWalk.h"

namespace BE {

namespace {

using Index = ORX::SInt64;

constexpr Index kNoTrack = -1;

class FreeTrackSearch {
public:
    FreeTrackSearch(const Sequence& inSequence, const TrackItemGroup& inSelection)
        : mSequence(inSequence), mSelection(inSelection), mSpan{inSelection.GetStart(), inSelection.GetEnd()}
    {}

    Index FindVideoTrack()
    {
        if (!mSelection.ContainsMediaType(kMediaType_Video)) return kNoTrack;
        const Index bottom = Index(mSelection.GetMinTrackIndex(kMediaType_Video));
        const Index top = Index(mSelection.GetMaxTrackIndex(kMediaType_Video));
        mLow = bottom;
        mHigh = top;
        for (Index index = bottom; index <= top; ++index) Narrow(index);
        StepOverBlockedTracks();
        return mLow <= mHigh ? mLow : FindEmptyTrackFrom(top);
    }

    bool IsAudioTrackFree() const
    {
        if (!mSelection.ContainsMediaType(kMediaType_Audio)) return false;
        const ORX::UInt64 index = mSelection.GetMinTrackIndex(kMediaType_Audio);
        if (index != mSelection.GetMaxTrackIndex(kMediaType_Audio)) return false;
        const ClipTrackRef track = GetTrack(mSequence, kMediaType_Audio, index);
        return !track->IsLocked() && GetStrangers(*track).empty();
    }

private:
    ClipTrackRef GetVideoTrack(Index inIndex) const
    {
        return GetTrack(mSequence, kMediaType_Video, ORX::UInt64(inIndex));
    }

    // The clips within the span that are not selected.
    std::vector<const TrackItem*> GetStrangers(const ClipTrack& inTrack) const
    {
        const TrackItemTrack& clips = inTrack.GetClipItemTrack();
        std::vector<const TrackItem*> strangers;
        for (std::size_t i = clips.CountEndingUpTo(mSpan.start), end = clips.CountStartingBefore(mSpan.end); i < end;
             ++i)
            if (TrackItem* const clip = clips.GetStoredItems()[i]; !mSelection.FindItem(clip))
                strangers.push_back(clip);
        return strangers;
    }

    // A stranger over a selected item has to stay over it, and one under it has to stay under it.
    void Narrow(Index inIndex)
    {
        std::span<const ITrackItemRef> selected = mSelection.GetTrackItems();
        for (const TrackItem* stranger : GetStrangers(*GetVideoTrack(inIndex))) {
            if (inIndex == mLow) {
                ++mLow;
                return;
            }
            if (inIndex == mHigh) --mHigh;
            mBlocked.push_back(inIndex);

            while (!selected.empty() && selected.front()->GetEnd() <= stranger->GetStart())
                selected = selected.subspan(1);
            const Index other = FindOtherTrackMeeting(*stranger, selected);
            if (other == kNoTrack) continue;
            if (other < inIndex)
                mHigh = std::min(mHigh, inIndex - 1);
            else
                mLow = std::max(mLow, inIndex + 1);
        }
    }

    static Index FindOtherTrackMeeting(const TrackItem& inClip, std::span<const ITrackItemRef> inItems)
    {
        for (const ITrackItemRef& item : inItems) {
            if (item->GetStart() >= inClip.GetEnd()) break;
            if (item->GetEnd() > inClip.GetStart() && item->GetTrackIndex() != inClip.GetTrackIndex())
                return Index(item->GetTrackIndex());
        }
        return kNoTrack;
    }

    // Locks count only below a blocked track.
    void StepOverBlockedTracks()
    {
        for (const Index blocked : mBlocked) {
            while (mLow <= mHigh && mLow < blocked && GetVideoTrack(mLow)->IsLocked()) ++mLow;
            if (mLow > mHigh || mLow < blocked) return;
            if (mLow == blocked) ++mLow;
        }
    }

    Index FindEmptyTrackFrom(Index inIndex) const
    {
        const Index count = Index(mSequence.GetTrackGroup(kMediaType_Video)->GetClipTrackCount());
        while (inIndex < count && !GetVideoTrack(inIndex)->IsRangeFree(kTrackItemType_Clip, mSpan.start, mSpan.end))
            ++inIndex;
        return inIndex;
    }

    const Sequence& mSequence;
    const TrackItemGroup& mSelection;
    const TimeSpan mSpan;
    Index mLow = 0, mHigh = 0; // the video tracks that are still in question
    std::vector<Index> mBlocked;
};

} // namespace

ORX::SInt64 SequenceEditor::FindFreeVideoTrack(const ITrackItemSelectionRef& inSelection, bool& outIsAudioTrackFree)
{
    const TrackItemGroupRef selection(inSelection);
    if (selection->GetItemCount() == 0) return kNoTrack;
    FreeTrackSearch search(*GetSequence(), *selection);
    outIsAudioTrackFree = search.IsAudioTrackFree();
    return search.FindVideoTrack();
}

} // namespace BE
