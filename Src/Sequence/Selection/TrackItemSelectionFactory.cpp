/*
 * Builds selections from child clips, from items that exist or from a range of their source, and
 * fits a source to the length of its target. Most functions work out frame rate, shifts and
 * tracks, and leave the making and linking to a SelectionBuilder. Create4PointSelection uses
 * FourPointEdit instead: its constructor sorts the items into parties, a trim or a stretch changes
 * them and their clips in place, and Select gathers what is left.
 */
#include "BE/Sequence/TrackItemSelectionFactory.h"

#include "BE/Core/MediaTypes.h"
#include "BE/Sequence/SequenceTrimType.h"
#include "Sequence/Selection/SelectionBuilder.h"

// The selections of child clips and of items.
namespace BE::TrackItemSelectionFactory {

namespace {

using Items = TrackItemGroup::Items;
using kelmediatypes::kTime_Zero;

void CheckChildClip(const ChildClip& inChildClip)
{
    KEL_REQUIRE(inChildClip != NULL);
    KEL_REQUIRE(inChildClip->GetClip() != NULL);
}

void CheckVideoChildClip(const ChildClip& inVideoChildClip)
{
    KEL_REQUIRE(inVideoChildClip == NULL || inVideoChildClip->GetClip()->GetMediaType() == kMediaType_Video);
}

ClipRef ClipOf(const ClipTrackItemRef& inItem) { return ClipRef(inItem->GetClip()); }

// Brings the items of a source to the length of their target. The further ones do whatever the audio item does.
class FourPointEdit {
public:
    // The first item of a party leads it, and its times stand for the whole party. The span runs
    // from the earliest start to the latest end of the leaders: video from 0 to 100 and audio from
    // 20 to 120 give 0 to 120.
    FourPointEdit(const ITrackItemRef& inVideo, const ITrackItemRef& inAudio, const ITrackItemSelectionRef& inFurther)
    {
        if (inVideo) mParties.push_back({ClipTrackItemRef(inVideo)});
        if (inAudio) mParties.push_back({ClipTrackItemRef(inAudio)});
        // The audio party was pushed last, so back() is the one that the further items join.
        // Without an audio item they are left out.
        if (inAudio && inFurther)
            for (const ITrackItemRef& item : TrackItemGroupRef(inFurther)->GetTrackItems())
                mParties.back().emplace_back(item);
        for (const Party& party : mParties) {
            mStart = std::min(mStart, party.front()->GetStart());
            mEnd = std::max(mEnd, party.front()->GetEnd());
        }
    }

    void TrimHead(const Time& inExcess)
    {
        // The cut is counted from the common start, so a party that starts later loses less. With
        // a start of 0 and an excess of 30, an item at 0 moves its in point by 30, one at 20 moves
        // it by 10, and one at 40 stays as it is.
        const Time cut = mStart + inExcess;
        for (Party& party : mParties) {
            // Taken before the loop, which moves the start of the leader as well. The followers
            // get the same delta, so they are expected to start where the leader does.
            const Time delta = cut - party.front()->GetStart();
            if (delta <= kTime_Zero) continue;
            // An emptied party gives the loop below nothing to do, and Select nothing to add.
            if (party.front()->GetEnd() <= cut) party.clear();
            for (const ClipTrackItemRef& item : party) {
                item->SetStart(cut);
                ClipOf(item)->SetInPoint(ClipOf(item)->GetInPoint() + delta);
            }
        }
    }

    void TrimTail(const Time& inExcess)
    {
        // Counted from the common end, with a negative delta for what reaches past the cut. With
        // an end of 100 and an excess of 30 the cut is at 70: an item that ends at 100 has its out
        // point moved back by 30, one that ends at 60 stays, and one that starts at 80 goes.
        const Time cut = mEnd - inExcess;
        for (Party& party : mParties) {
            const Time delta = cut - party.front()->GetEnd();
            if (delta >= kTime_Zero) continue;
            if (party.front()->GetStart() >= cut) party.clear();
            for (const ClipTrackItemRef& item : party) {
                item->SetEnd(cut);
                ClipOf(item)->SetOutPoint(ClipOf(item)->GetOutPoint() + delta);
            }
        }
    }

    void Stretch(double inRatio, const FrameRate& inFrameRate)
    {
        // Scales the distance from the common start, so that the start stays put and the gaps
        // between the parties scale too. With a start of 100 and a ratio of 0.5, the time 300
        // becomes 200 before it is aligned.
        const auto stretch = [&](const Time& inTime) {
            return (mStart + (inTime - mStart) * inRatio).AlignToFrame(inFrameRate);
        };
        for (Party& party : mParties) {
            const Time start = stretch(party.front()->GetStart()), end = stretch(party.front()->GetEnd());
            // Both ends can fall on the same frame. Such a party has to go, as the speed below is
            // divided by its length.
            if (start == end) party.clear();
            for (const ClipTrackItemRef& item : party) {
                item->SetStart(start);
                item->SetEnd(end);
                const ClipRef clip = ClipOf(item);
                // 200 of source in 100 of the time line play at a speed of 2.
                clip->SetPlaybackSpeed(float((clip->GetNativeOutPoint() - clip->GetNativeInPoint()) / (end - start)));
            }
        }
    }

    ITrackItemSelectionRef Select() const
    {
        Items items;
        for (const Party& party : mParties) items.insert(items.end(), party.begin(), party.end());
        const ITrackItemSelectionRef selection = CreateSelection();
        // AddLink brings in the items by itself, but requires two of them. A single item, or none,
        // goes in without a link.
        if (items.size() >= 2)
            selection->AddLink(Link::Create(items));
        else
            selection->AddItems(items);
        return selection;
    }

private:
    using Party = std::vector<ClipTrackItemRef>; // an item and its followers; none when nothing is left of it
    // An edit may leave a party empty, and then it has no front item to read, so an object takes
    // one edit at most.
    std::vector<Party> mParties;
    // The start begins at the largest time, so that the first leader replaces it.
    Time mStart = kelmediatypes::kTime_Max, mEnd;
};

} // namespace

ITrackItemSelectionRef CreateSelection() { return ORX::NewInstance<TrackItemSelection>(); }

ITrackItemSelectionRef CreateSelection(const ChildClip& inChildClip, const FrameRate& inFrameRate,
                                       const SourceFactory& inSourceFactory)
{
    CheckChildClip(inChildClip);
    SelectionBuilder builder(inFrameRate, inSourceFactory);
    // The answer is not needed: a clip too short for an item leaves the selection empty.
    builder.PlaceChildClip(inChildClip, kTime_Zero, 0);
    return builder.Finish(false);
}

ITrackItemSelectionRef CreateSelection(const ChildClip& inChildClip, const SourceFactory& inSourceFactory)
{
    CheckChildClip(inChildClip);
    return CreateSelection(inChildClip, inChildClip->GetClip()->GetFrameRate(), inSourceFactory);
}

ITrackItemSelectionRef CreateSelection(const ChildClip& inVideoChildClip, const ChildClip& inAudioChildClip,
                                       const SourceFactory& inSourceFactory, const Time& inOffset,
                                       const FrameRate& inFrameRate)
{
    KEL_REQUIRE(inVideoChildClip != NULL || inAudioChildClip != NULL);
    CheckVideoChildClip(inVideoChildClip);
    KEL_REQUIRE(inAudioChildClip == NULL || inAudioChildClip->GetClip()->GetMediaType() == kMediaType_Audio);
    // Makes a list of one clip or of none, so that both forms share the code below.
    return CreateSelection(inVideoChildClip, std::vector<ChildClip>(inAudioChildClip ? 1 : 0, inAudioChildClip),
                           inSourceFactory, inOffset, inFrameRate);
}

ITrackItemSelectionRef CreateSelection(const ChildClip& inVideoChildClip,
                                       const std::vector<ChildClip>& inAudioChildClips,
                                       const SourceFactory& inSourceFactory, const Time& inOffset,
                                       const FrameRate& inFrameRate)
{
    KEL_REQUIRE(inVideoChildClip != NULL || inAudioChildClips.size());
    CheckVideoChildClip(inVideoChildClip);
    KEL_REQUIRE(inAudioChildClips.size() == 0 || inAudioChildClips[0]->GetClip()->GetMediaType() == kMediaType_Audio);

    // Without a video clip the list has a first entry, as the check above made sure.
    const ChildClip& first = inVideoChildClip ? inVideoChildClip : inAudioChildClips[0];
    // A frame rate of zero stands for none given, and the first clip supplies its own.
    SelectionBuilder builder(inFrameRate != kelmediatypes::kFrameRate_Zero ? inFrameRate
                                                                           : first->GetClip()->GetFrameRate(),
                             inSourceFactory);
    // An offset lies between video and audio, so it counts for nothing when one of them is absent.
    const Time offset = inVideoChildClip && !inAudioChildClips.empty() ? inOffset : kTime_Zero;
    // Whichever comes later is shifted, so no shift is negative. An offset of -40 shifts the video
    // by 40 and the audio by 0, and an offset of 40 does the reverse.
    const bool hasVideo =
        inVideoChildClip && builder.PlaceChildClip(inVideoChildClip, std::max(-offset, kTime_Zero), 0) != kTime_Zero;
    // The place in the list is the track. A clip too short for an item leaves its track out, and
    // those after it do not move up.
    for (std::size_t i = 0; i < inAudioChildClips.size(); ++i)
        builder.PlaceChildClip(inAudioChildClips[i], std::max(offset, kTime_Zero), i);
    // Several audio clips stay unlinked unless the video got an item to tie them to.
    return builder.Finish(hasVideo);
}

ITrackItemSelectionRef CreateLinkedSelection(const Items& inVideoItems, const Items& inAudioItems,
                                             const std::vector<int>& inVideoTracks,
                                             const std::vector<int>& inAudioTracks)
{
    SelectionBuilder builder;
    const auto place = [&](const Items& inItems, const std::vector<int>& inTracks) {
        for (std::size_t i = 0; i < inItems.size(); ++i) {
            // The list of tracks may be shorter than that of the items; the rest keep the track
            // they have.
            if (i < inTracks.size()) ClipTrackItemRef(inItems[i])->SetTrackIndex(ORX::UInt64(inTracks[i]));
            builder.Place(inItems[i]);
        }
    };
    place(inVideoItems, inVideoTracks);
    place(inAudioItems, inAudioTracks);
    return builder.Finish(true);
}

ITrackItemSelectionRef CreateLinkedSelection(const ITrackItemSelectionRef& inSelection)
{
    const TrackItemGroupRef group(inSelection);
    // Gathered before the loop below, which overwrites the indices that these are taken from.
    std::map<kelcore::utility::Guid, ORX::UInt64> lowestTracks;
    for (const auto& mediaType : {kMediaType_Video, kMediaType_Audio})
        if (group->ContainsMediaType(mediaType)) lowestTracks[mediaType] = group->GetMinTrackIndex(mediaType);

    SelectionBuilder builder;
    // An item must come up just once, or its index would be lowered twice. With a lowest track of
    // 3, an item on 3 goes to 0, and a second round would wrap the unsigned number below zero.
    for (const ITrackItemRef& item : GetDistinctItems(group->GetTrackItems())) {
        // Video and audio are each counted from their own lowest track, so video on tracks 3 and 5
        // goes to 0 and 2.
        if (const auto lowest = lowestTracks.find(item->GetMediaType()); lowest != lowestTracks.end())
            ClipTrackItemRef(item)->SetTrackIndex(item->GetTrackIndex() - lowest->second);
        builder.Place(item);
    }
    // The items of the given selection were changed in place, so it is put in order again.
    group->Sort();
    return builder.Finish(true);
}

ITrackItemSelectionRef CreateSelectionFromSrcInAndOutPoint(const ITrackItemRef& inItem, const FrameRate& inFrameRate,
                                                           const SourceFactory& inSourceFactory, bool /*inFlag1*/,
                                                           bool /*inFlag2*/, const Time& inInPoint,
                                                           const Time& inOutPoint)
{
    return CreateSelectionFromSrcInAndOutPoint(inItem, nullptr, inFrameRate, inSourceFactory, inInPoint, inOutPoint);
}

ITrackItemSelectionRef CreateSelectionFromSrcInAndOutPoint(const ITrackItemRef& inVideoItem,
                                                           const ITrackItemRef& inAudioItem,
                                                           const FrameRate& inFrameRate,
                                                           const SourceFactory& inSourceFactory, const Time& inInPoint,
                                                           const Time& inOutPoint)
{
    SelectionBuilder builder(inFrameRate, inSourceFactory);
    builder.PlaceItemSourceRange(inVideoItem, inInPoint, inOutPoint);
    // The builder passes over an item that is null or no clip, so a link comes about only if both
    // were placed.
    builder.PlaceItemSourceRange(inAudioItem, inInPoint, inOutPoint);
    return builder.Finish(true);
}

ITrackItemSelectionRef Create4PointSelection(const ITrackItemRef& inVideoTrackItem,
                                             const ITrackItemRef& inAudioTrackItem,
                                             const ITrackItemSelectionRef& inFurtherItems, const Time& inSourceDuration,
                                             const Time& inTargetDuration, bool inFitToFill, ORX::UInt32 inSideToTrim,
                                             const FrameRate& inFrameRate)
{
    KEL_REQUIRE(inVideoTrackItem != NULL || inAudioTrackItem != NULL);
    KEL_REQUIRE(inSideToTrim == kSequenceTrimType_Head || inSideToTrim == kSequenceTrimType_Tail);
    FourPointEdit edit(inVideoTrackItem, inAudioTrackItem, inFurtherItems);
    if (inFitToFill) {
        // Equal lengths are left alone, which keeps the speeds of the clips untouched. A source of
        // 200 for a target of 100 gives a ratio of 0.5.
        if (inSourceDuration != inTargetDuration) edit.Stretch(inTargetDuration / inSourceDuration, inFrameRate);
    } else if (inSourceDuration > inTargetDuration) {
        // A source no longer than its target never gets here. The target is aligned so that the
        // cut leaves whole frames; should that lift it to the source duration or beyond, the
        // excess is zero or negative and both trims change nothing.
        const Time excess = inSourceDuration - Time(inTargetDuration).AlignToFrame(inFrameRate);
        inSideToTrim == kSequenceTrimType_Head ? edit.TrimHead(excess) : edit.TrimTail(excess);
    }
    return edit.Select();
}

} // namespace BE::TrackItemSelectionFactory
