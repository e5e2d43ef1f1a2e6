#include "Sequence/Action/OverwriteItemsAction.h"

#include <algorithm>
#include <unordered_set>

#include "Sequence/Action/Brackets.h"
#include "Sequence/Action/ClipTrackActions.h"
#include "Sequence/Action/GroupActions.h"
#include "Sequence/Action/LinkActions.h"
#include "Sequence/Action/TransitionActions.h"

namespace BE {

namespace {

using Items = TrackItemGroup::Items;
using kelmediatypes::TickTime;

ClipTrackRef GetTrackFor(const Sequence& inSequence, const ITrackItemRef& inItem)
{
    if (!inSequence.GetTrackGroup(inItem->GetMediaType())) throw exUnrecognizedMediaType();
    return inSequence.GetTrackOf(TrackItemInfo(inItem));
}

// Of two that are equally near, the earlier.
TrackItemInfo TakeNearest(std::set<TrackItemInfo>& ioPieces, const TickTime& inStart)
{
    TrackItemInfo probe = *ioPieces.begin();
    probe.start = inStart;
    auto nearest = ioPieces.lower_bound(probe);
    if (nearest == ioPieces.end() ||
        (nearest != ioPieces.begin() && inStart - std::prev(nearest)->start <= nearest->start - inStart))
        --nearest;
    return ioPieces.extract(nearest).value();
}

// The links and groups that the pieces of split clips are going to need.
class RebuildPlan {
public:
    RebuildPlan(const Sequence& inSequence, const Items& inNewClips)
    {
        for (const ITrackItemRef& clip : inNewClips) mCovers[KeyOf(clip)].Add(clip);

        std::unordered_set<const ItemHolder*> planned;
        for (const ITrackItemRef& clip : inNewClips) {
            const ClipTrackItemRef old = GetTrackFor(inSequence, clip)->FindClipAt(clip->GetStart());
            if (!old || old->GetStart() == clip->GetStart() || old->GetEnd() <= clip->GetEnd()) continue;
            if (mCovers[KeyOf(clip)].ReachUpTo(clip->GetStart())) continue; // the clips before it cut there
            if (const LinkRef link = inSequence.FindLink(old, true); link && planned.insert(link.Get()).second)
                PlanLinks(link, clip->GetStart());
            if (const auto group = inSequence.FindGroup(old); group && planned.insert(group.Get()).second)
                PlanGroup(*group);
        }
    }

    TrackItemInfoList links, groups;
    std::vector<std::pair<LinkRef, std::set<ITrackItemRef>>> followers; // that leave the link of the first pieces

private:
    // The new clips of one track. They may overlap, so their ends alone cannot be searched.
    struct Covers {
        Items clips;
        std::vector<TickTime> reach; // the latest end up to each

        void Add(const ITrackItemRef& inClip)
        {
            clips.push_back(inClip);
            reach.push_back(reach.empty() ? inClip->GetEnd() : std::max(reach.back(), inClip->GetEnd()));
        }
        bool ReachUpTo(const TickTime& inTime) const
        {
            const auto next = std::ranges::lower_bound(clips, inTime, {}, &ITrackItem::GetStart);
            return next != clips.begin() && reach[std::size_t(next - clips.begin()) - 1] >= inTime;
        }
        std::span<const ITrackItemRef> Over(const ITrackItem& inItem) const
        {
            const auto first = clips.begin() + (std::ranges::upper_bound(reach, inItem.GetStart()) - reach.begin());
            const auto startsInTime = [&](const ITrackItemRef& clip) { return clip->GetStart() < inItem.GetEnd(); };
            return {first, std::partition_point(first, clips.end(), startsInTime)};
        }
    };
    using TrackKey = std::pair<kelcore::utility::Guid, ORX::UInt64>;
    static TrackKey KeyOf(const ITrackItemRef& inItem) { return {inItem->GetMediaType(), inItem->GetTrackIndex()}; }

    void AddPieces(const ITrackItemRef& inClip, TrackItemInfos& ioPieces)
    {
        GetCutRegroupingInfo(mCovers[KeyOf(inClip)].Over(*inClip), inClip, true, ioPieces);
    }

    // Each new piece of the member that has the fewest is linked to the nearest piece of every other. A member without
    // any stays with the first pieces. What begins behind the cut has new pieces alone, as the picture does when its
    // sound leads.
    void PlanLinks(const LinkRef& inLink, const TickTime& inCut)
    {
        std::vector<std::set<TrackItemInfo>> members;
        std::set<ITrackItemRef> behindCut;
        for (const ITrackItemRef& member : inLink->GetTrackItems()) {
            TrackItemInfos pieces;
            AddPieces(member, pieces);
            const bool isBehindCut = !pieces.empty() && pieces.front().start >= inCut;
            if (isBehindCut) behindCut.insert(member);
            const std::size_t oldPieces = isBehindCut ? 0 : 1;
            if (pieces.size() > oldPieces) members.emplace_back(pieces.begin() + oldPieces, pieces.end());
        }
        if (members.size() < 2) return;
        const auto fewest = std::ranges::min_element(members, {}, [](const auto& pieces) { return pieces.size(); });
        if (!behindCut.empty()) followers.emplace_back(inLink, std::move(behindCut));
        for (const TrackItemInfo& piece : *fewest) {
            TrackItemInfos link{piece};
            for (auto other = members.begin(); other != members.end(); ++other)
                if (other != fewest) link.push_back(TakeNearest(*other, piece.start));
            if (mLeadingPieces.insert(piece).second) links.push_back(std::move(link));
        }
    }

    void PlanGroup(const PersistentGroup& inGroup)
    {
        TrackItemInfos& pieces = groups.emplace_back();
        for (const ITrackItemRef& member : inGroup.GetTrackItems()) AddPieces(member, pieces);
    }

    std::map<TrackKey, Covers> mCovers;
    std::set<TrackItemInfo> mLeadingPieces;
};

Items GetDistinct(const TrackItemGroup& inGroup, TrackItemType inType)
{
    Items items;
    inGroup.GetItemsOfType(inType, items);
    return GetDistinctItems(items);
}

} // namespace

void SequenceOverwriteItemsAction::Commit(ITransaction& transaction) const
{
    const Items clips = GetDistinct(*mGroup, kTrackItemType_Clip);
    RebuildPlan plan(*mSequence, clips);

    for (const auto& [link, items] : plan.followers)
        TakeOutOfLink(transaction, mSequence, link, [&](const auto& item) { return items.contains(item); });
    Sorted(transaction, mSequence, [&] {
        for (const ITrackItemRef& clip : clips)
            transaction.AddAction(ClipTrackOverwriteItemAction{GetTrackFor(*mSequence, clip), clip});
        for (const ITrackItemRef& item : GetDistinct(*mGroup, kTrackItemType_Transition)) {
            const TransitionTrackItemRef transition(item);
            const ClipTrackRef track = GetTrackFor(*mSequence, item);
            SequenceAddTransitionAction{mSequence, transition, track->FindOutgoingClip(*transition),
                                        track->FindIncomingClip(*transition)}
                .Attach(transaction);
        }
    });

    transaction.AddAction(GroupRemoveUnattachedAction{mSequence});
    transaction.AddAction(SequenceLinkItemInfosAction{mSequence, std::move(plan.links)});
    transaction.AddAction(SequenceGroupItemInfosAction{mSequence, std::move(plan.groups)});
}

} // namespace BE
