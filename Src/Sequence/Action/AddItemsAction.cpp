/*
 * Commits the adding of a selection of items to a sequence. The items are first fitted to frames,
 * given tracks and shifted in time; then they are laid down, either into room made by an insert or
 * over what is there. Last come the change notice, links, groups and the format of video clips.
 * All of it goes through one transaction, and the order matters, since later steps read times,
 * tracks and attachment that earlier ones have changed.
 */
#include "Sequence/Action/AddItemsAction.h"

#include "BE/Component/IVideoFilterComponent.h"
#include "BE/Sequence/IVideoClipTrackItem.h"
#include "Clip/Clip.h"
#include "Sequence/Action/Brackets.h"
#include "Sequence/Action/ClipItemActions.h"
#include "Sequence/Action/CutActions.h"
#include "Sequence/Action/GroupActions.h"
#include "Sequence/Action/LinkActions.h"
#include "Sequence/Action/NotificationActions.h"
#include "Sequence/Action/OverwriteItemsAction.h"
#include "Sequence/Action/RippleActions.h"
#include "Sequence/Action/TrackItemActions.h"
#include "Sequence/Action/TransitionItemActions.h"
#include "Sequence/FrameGrid.h"
#include "Sequence/Query/AddQuery.h"
#include "Sequence/Query/FrameFit.h"
#include "Sequence/Query/RippleRoom.h"

namespace BE {

namespace {

using kelcore::utility::Guid;
using kelmediatypes::FrameRate, kelmediatypes::TickTime;

using SetClipFrameRateAction = SetAction<&Clip::GetFrameRate, &Clip::SetFrameRate>;

// A point that is not set would follow its source when that changes.
void SetPoints(ITransaction& transaction, IClip& ioClip, const TickTime& inInPoint, const TickTime& inOutPoint)
{
    // The action is left out only when the point is set and already has this value. An equal but
    // unset point is still set.
    if (!ioClip.IsInPointSet() || inInPoint != ioClip.GetInPoint())
        transaction.AddAction(ioClip.CreateSetInPointAction(inInPoint));
    if (!ioClip.IsOutPointSet() || inOutPoint != ioClip.GetOutPoint())
        transaction.AddAction(ioClip.CreateSetOutPointAction(inOutPoint));
}

// One commit. It works on a copy of the selection, which holds the same items.
class Drop {
public:
    // Items are later removed from the copy, which leaves the action's own selection whole.
    Drop(const SequenceAddItemsAction& inAction, ITransaction& ioTransaction)
        : mAction(inAction), mSequence(inAction.mSequence), mItems(inAction.mSelection->CreateCopy()),
          mTransaction(ioTransaction)
    {}

    void Land()
    {
        const FrameFit fit(mSequence, *mItems, mAction.mMediaType, mAction.mKeepShortClips);
        // Must precede the other steps, so that items left out get no tracks and do not widen the
        // span. If none remain, the transaction receives nothing.
        mItems->RemoveItemsIf([&](const ITrackItemRef& item) { return fit.LeavesOut(*item); });
        if (mItems->GetItemCount() == 0) return;
        // Video passes no map, so its tracks follow from the offset. For audio a map given with
        // the action wins over the offset.
        Aim(kMediaType_Video, mAction.mVideoTrackOffset, {});
        Aim(kMediaType_Audio, mAction.mAudioTrackOffset, mAction.mAudioTrackIndexMap);
        Conform(fit);
        // Follows Conform, which fits the times from before the shift, and precedes LayDown, which
        // reads the final start and end.
        mTransaction.AddAction(GroupApplyOffsetAction{mItems, mAction.mTimeOffset});

        // While the lock holds, GetInsertTargets does not flag the unselected tracks, as it looks
        // at unlocked ones only.
        if (mAction.mLockUnselectedTracks)
            WithUnselectedTracksLocked(mSequence, mItems, [this] { LayDown(); });
        else
            LayDown();
        Announce();

        mItems->RemoveUnattachedItems(); // some may have been overwritten by their fellows
        Tie();
        AdoptVideoClips();
    }

private:
    // The conversion gives null for items that are not clips, such as transitions, and these are
    // left out.
    ClipItems GetClips() const
    {
        ClipItems clips;
        for (const ITrackItemRef& item : mItems->GetTrackItems())
            if (ClipTrackItemRef clip{item}) clips.push_back(std::move(clip));
        return clips;
    }

    void Conform(const FrameFit& inFit)
    {
        // Each item is conformed once, even if the selection lists it repeatedly. A clip whose
        // fitted end is not after its start is skipped.
        for (const ITrackItemRef& item : GetDistinctItems(mItems->GetTrackItems())) {
            const TickTime start = inFit.Fit(item->GetStart()), end = inFit.FitEnd(*item);
            if (const TransitionTrackItemRef transition{item})
                SetExtent(mTransaction, transition, start, end,
                          inFit.Fit(item->GetStart() + transition->GetAlignment()));
            else if (end > start)
                Conform(ClipTrackItemRef(item), inFit, start, end);
        }
        // The starts may have changed, and with them the order.
        mItems->Sort();
    }

    void Conform(const ClipTrackItemRef& inItem, const FrameFit& inFit, const TickTime& inStart, const TickTime& inEnd)
    {
        const ClipRef clip(inItem->GetClip());
        const FrameRate rate = GetTrackGroupFrameRate(mSequence, inItem->GetMediaType());
        if (clip->GetFrameRate() != rate) mTransaction.AddAction(SetClipFrameRateAction{clip, rate});
        const TickTime inPoint = inFit.FitInPoint(*inItem, clip->GetInPoint());
        // The out point is derived so that the clip is as long as its item: in point 3 with an
        // item from 10 to 25 gives 18.
        SetPoints(mTransaction, *clip, inPoint, inPoint + inEnd - inStart);
        if (inStart != inItem->GetStart()) mTransaction.AddAction(TrackItemSetStartAction{inItem, inStart});
        if (inEnd != inItem->GetEnd()) mTransaction.AddAction(TrackItemSetEndAction{inItem, inEnd});
        mTransaction.AddAction(TrackItemKeepRangeAction{inItem});
    }

    // Gives the items their tracks, and the sequence those that it lacks.
    void Aim(const Guid& inMediaType, ORX::SInt64 inTrackOffset, TrackIndexMap inTracks)
    {
        // Keeps tracks from being added for a media type that the selection lacks.
        if (!mItems->ContainsMediaType(inMediaType)) return;
        if (inTracks.empty()) inTracks = MapTracks(mSequence, mItems, inMediaType, inTrackOffset);
        mTransaction.AddAction(GroupApplyTrackIndexMapAction{mItems, inMediaType, std::move(inTracks)});
        mTransaction.AddAction(mSequence->GetTrackGroup(inMediaType)->CreateAutoAddTracksAction(mItems));
    }

    void LayDown()
    {
        // Only an insert moves later material. Otherwise the targets, if any, are lifted over the
        // span of the items; without targets just the overwriting below clears space.
        if (mAction.mInsert)
            MakeRoom();
        else if (!mAction.mTargets.empty())
            mTransaction.AddAction(
                SequenceLiftAction{mSequence, mItems->GetStart(), mItems->GetEnd(), mAction.mTargets});
        // The removals before and after the overwriting take opposite flags, so they cannot trade
        // places.
        mTransaction.AddAction(mSequence->CreateRemoveUnattachedItemsAction(false, true));
        mTransaction.AddAction(SequenceOverwriteItemsAction{mSequence, mItems});
        mTransaction.AddAction(mSequence->CreateRemoveUnattachedItemsAction(true, false));
    }

    void MakeRoom()
    {
        const TickTime end = mItems->GetEnd();
        TickTime start = mItems->GetStart();
        if (mAction.mInsertAtFirstItem) start = FindFirstEditPosition(*mSequence, start, end, *mItems);
        if (start >= end) return;
        const TickTime cut = FindCut(start);
        // The room is never shorter than the items and reaches at least to their end. For items
        // from 100 to 150, a cut at 103 gives an end of 153, while a cut at 98 gives 150 and not
        // 148.
        mTransaction.AddAction(
            SequenceInsertAction{mSequence, cut, std::max(end, cut + (end - start)), GetInsertTargets()});
    }

    // The razor takes the nearest frame. If that is the later one, what lies before it would stay and be overwritten.
    TickTime FindCut(const TickTime& inStart) const
    {
        const TickTime nearest = GetCutPosition(mSequence, inStart);
        // Getting nearest back from the search means that no edit lies before it. With start 103
        // and nearest 105, an edit at 104 rules out 105.
        if (nearest <= inStart || FindFirstEditPosition(*mSequence, inStart, nearest, *mItems) == nearest)
            return nearest;
        return AlignTimeToMediaFrame(mSequence, inStart, kMediaType_Video);
    }

    // The tracks of the new clips are cut, and whatever else is going to ripple, as far as the given targets have
    // flags.
    TrackTargets GetInsertTargets() const
    {
        TrackTargets targets = mAction.mTargets;
        // Without given targets each track group gets one flag per clip track, all false, for the
        // loop below to set.
        if (targets.empty())
            for (const auto& [mediaType, trackGroup] : mSequence->GetTrackGroups())
                targets.push_back({mediaType, std::vector<bool>(trackGroup->GetClipTrackCount())});
        for (const ClipTrackRef& track : GetUnlockedTracks(*mSequence))
            for (auto& [mediaType, flags] : targets)
                if (track->IsSyncLocked() && mediaType == track->GetMediaType() && track->GetIndex() < flags.size())
                    flags[track->GetIndex()] = true;
        for (const ClipTrackRef& track : GetTracksOf(*mSequence, *mItems)) {
            // Track 2 becomes false, false, true. These are added as further entries, so a media
            // type can occur more than once, and a track beyond the given flags is still covered.
            targets.push_back({track->GetMediaType(), std::vector<bool>(track->GetIndex())});
            targets.back().tracks.push_back(true);
        }
        return targets;
    }

    // An insert shifts what follows, so it reports both media up to the end of time. Otherwise the
    // span of the items and the media they contain suffice. Land calls this before it drops
    // overwritten items, so the span includes them.
    void Announce()
    {
        const bool isInsert = mAction.mInsert;
        mTransaction.AddAction(SequenceChangedAction{mSequence, mItems->GetStart(),
                                                     isInsert ? kTrackTime_Max : mItems->GetEnd(),
                                                     isInsert || mItems->ContainsMediaType(kMediaType_Video),
                                                     isInsert || mItems->ContainsMediaType(kMediaType_Audio)});
    }

    // Runs after unattached items are gone, so that only items in the sequence are tied. The links
    // inside a group are made before the group itself.
    void Tie()
    {
        const auto linkAll = [this](const LinkContainer& inContainer) {
            for (const LinkRef& link : inContainer.GetLinks())
                mTransaction.AddAction(SequenceLinkItemsAction{mSequence, link});
        };
        linkAll(*mItems);
        for (const PersistentGroupRef& group : mItems->GetGroups()) {
            linkAll(*group);
            mTransaction.AddAction(SequenceGroupItemsAction{mSequence, group});
        }
    }

    // Their effects work in the format of the sequence from now on.
    void AdoptVideoClips()
    {
        for (const ClipTrackItemRef& clip : GetClips()) {
            const IVideoClipTrackItemRef video(clip);
            // Audio clips have no frame or pixel shape to adopt.
            if (!video) continue;
            std::vector<IComponentRef> effects;
            clip->GetComponentChain()->GetComponents(effects);
            for (const IComponentRef& effect : effects)
                mTransaction.AddAction(IVideoFilterComponentRef(effect)->CreateSetSequenceAction(mSequence));
            mTransaction.AddAction(video->CreateSetFrameRectAction(mSequence->GetVideoFrameRect()));
            mTransaction.AddAction(video->CreateSetPixelAspectRatioAction(mSequence->GetVideoPixelAspectRatio()));
        }
    }

    const SequenceAddItemsAction& mAction;
    const SequenceRef mSequence;
    const TrackItemSelectionRef mItems;
    ITransaction& mTransaction;
};

} // namespace

void SequenceAddItemsAction::Commit(ITransaction& transaction) const
{
    // A track finds its items by their starts, and those are going to change.
    KEL_REQUIRE(mSelection->GetAttachedItemCount() == 0);
    // The references that Drop keeps stay valid, since it lives only for this statement.
    Drop(*this, transaction).Land();
}

} // namespace BE
