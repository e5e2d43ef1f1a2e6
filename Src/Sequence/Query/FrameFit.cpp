#include "Sequence/Query/FrameFit.h"

#include <algorithm>

#include "Clip/Clip.h"
#include "Sequence/ClipTrackItem.h"
#include "Sequence/FrameGrid.h"
#include "Sequence/TransitionTrackItem.h"

namespace BE {

namespace {

// Counted from so early, half a frame always goes up. Else a shot could reach a frame behind the end of its media.
constexpr ORX::SInt64 kFramesBeforeStart = 1 << 24;

} // namespace

bool ArePicturesOnFrames(const SequenceRef& inSequence, const TrackItemGroup& inSelection)
{
    const auto isOnFrame = [&](const kelmediatypes::TickTime& time) {
        return RoundTimeToMediaFrame(inSequence, time, kMediaType_Video) == time;
    };
    // Of another rate they may be on frames where their sound is not.
    const auto hasOtherRate = [&](const ITrackItemRef& item) {
        const ClipTrackItemRef clip(item);
        return clip && IClipRef(clip->GetClip())->GetFrameRate() != inSequence->GetVideoFrameRate();
    };
    return !inSelection.AnyItemMatches([&](const ITrackItemRef& item) {
        return item->GetMediaType() == kMediaType_Video &&
               !(isOnFrame(item->GetStart()) && isOnFrame(item->GetEnd()) && !hasOtherRate(item));
    });
}

FrameFit::FrameFit(const SequenceRef& inSequence, const TrackItemGroup& inSelection,
                   const kelcore::utility::Guid& inMediaType, bool inKeepsShortClips)
    : mGrid(inMediaType == kMediaType_Audio && !inSelection.ContainsMediaType(kMediaType_Video)
                ? inSequence->GetAudioFrameRate()
                : inSequence->GetVideoFrameRate()),
      mAnchor(inSelection.GetStart() - Time(kFramesBeforeStart, mGrid)),
      mKeepsTimes(ArePicturesOnFrames(inSequence, inSelection))
{
    for (const ITrackItemRef& item : inSelection.GetTrackItems())
        if (item->GetType() == kTrackItemType_Clip) mClipStarts.push_back(item->GetStart());
    std::ranges::sort(mClipStarts); // a host may have moved an item since it selected it
    for (const ITrackItemRef& item : inSelection.GetTrackItems()) {
        if (item->GetType() != kTrackItemType_Clip) continue;
        const Time end = FitEnd(*item);
        const bool isShort = end <= Fit(item->GetStart());
        if (isShort && inKeepsShortClips) continue;
        if (isShort || end != item->GetEnd()) mNewEnds[PlaceOf(*item, item->GetEnd())] = end;
        if (isShort) mLostHeads.insert(PlaceOf(*item, item->GetStart()));
    }
}

auto FrameFit::PlaceOf(const ITrackItem& inItem, const Time& inTime) -> Place
{
    return {inItem.GetMediaType(), inItem.GetTrackIndex(), inTime};
}

bool FrameFit::LeavesOut(const ITrackItem& inItem) const
{
    const auto newEnd = mNewEnds.find(PlaceOf(inItem, inItem.GetEnd()));
    if (newEnd != mNewEnds.end() && newEnd->second <= Fit(inItem.GetStart())) return true;
    const auto* const transition = dynamic_cast<const TransitionTrackItem*>(&inItem);
    if (!transition) return false;
    const Time cut = inItem.GetStart() + transition->GetAlignment();
    return Fit(inItem.GetEnd()) <= Fit(inItem.GetStart()) ||
           (transition->HasIncomingClip() && mLostHeads.contains(PlaceOf(inItem, cut)));
}

auto FrameFit::Fit(const Time& inTime) const -> Time
{
    return mKeepsTimes ? inTime : mAnchor + RoundTimeToNearestFrame(inTime - mAnchor, mGrid);
}

auto FrameFit::FitEnd(const ITrackItem& inItem) const -> Time
{
    const Time end = Fit(inItem.GetEnd());
    if (inItem.GetType() != kTrackItemType_Clip || std::ranges::binary_search(mClipStarts, inItem.GetEnd())) return end;
    const Time start = Fit(inItem.GetStart());
    return start + RoundTimeToNearestFrame(end - start, mGrid);
}

auto FrameFit::FitInPoint(const ITrackItem& inItem, const Time& inInPoint) const -> Time
{
    return RoundTimeToNearestFrame(Fit(inItem.GetStart()) - Fit(inItem.GetStart() - inInPoint), mGrid);
}

} // namespace BE
