#include "Sequence/Link/Relinking.h"

#include <algorithm>
#include <optional>

#include "Sequence/Action/LinkActions.h"

namespace BE {

namespace {

struct Split {
    ITrackItemRef clip;
    TrackItemInfo piece;
    kelmediatypes::TickTime start; // of the cut
};

std::vector<Split> FindSplits(const Cuts& inCuts, Piece inPiece)
{
    std::vector<Split> splits;
    for (const auto& [track, start, end] : inCuts) {
        const ITrackItemRef clip = track->FindClipAt(start);
        if (!clip || clip->GetStart() == start || clip->GetEnd() <= end) continue;
        splits.push_back({clip, TrackItemInfo(clip), start});
        if (inPiece == Piece::kSecond) splits.back().piece.start = end;
    }
    return splits;
}

// Where a partner of a split clip is going to begin if that is behind the cut, and nothing if a lift takes it out.
std::optional<TrackItemInfo> FindFollower(const Cuts& inCuts, const Split& inSplit, const ITrackItemRef& inPartner)
{
    TrackItemInfo place(inPartner);
    const auto own = std::ranges::find_if(inCuts, [&](const Cut& cut) {
        return cut.track->GetMediaType() == place.mediaType && cut.track->GetIndex() == place.trackIndex;
    });
    if (place.start < (own == inCuts.end() ? inSplit.start : own->start)) return {};
    if (own != inCuts.end()) place.start = std::max(place.start, own->end);
    return place.start < inPartner->GetEnd() ? std::optional(place) : std::nullopt;
}

template <class FindHolder>
TrackItemInfoList Collect(const Cuts& inCuts, Piece inPiece, FindHolder inFindHolder)
{
    const std::vector<Split> splits = FindSplits(inCuts, inPiece);
    TrackItemInfoList lists;
    for (const Split& split : splits) {
        const auto holder = inFindHolder(split.clip);
        if (!holder) continue;
        TrackItemInfos list;
        for (const ITrackItemRef& member : holder->GetTrackItems()) {
            if (holder->GetRole() == ItemHolder::Role::kGroup) list.emplace_back(member);
            if (const auto found = std::ranges::find(splits, member, &Split::clip); found != splits.end())
                list.push_back(found->piece);
            else if (holder->GetRole() == ItemHolder::Role::kLink && inPiece == Piece::kSecond)
                if (const auto follower = FindFollower(inCuts, split, member)) list.push_back(*follower);
        }
        if (list.size() >= 2 && !lists.ContainsFirstOf(list)) lists.push_back(std::move(list));
    }
    return lists;
}

} // namespace

TrackItemInfoList CollectLinkRegroupingInfo(const Sequence& inSequence, const Cuts& inCuts, Piece inPiece)
{
    return Collect(inCuts, inPiece, [&](const ITrackItemRef& clip) { return inSequence.FindLink(clip, true); });
}

void UnlinkFollowers(ITransaction& transaction, const SequenceRef& inSequence, const Cuts& inCuts)
{
    for (const Split& split : FindSplits(inCuts, Piece::kSecond)) {
        const LinkRef link = inSequence->FindLink(split.clip, true);
        if (!link) continue;
        TakeOutOfLink(transaction, inSequence, link, [&](const ITrackItemRef& item) {
            return item != split.clip && FindFollower(inCuts, split, item);
        });
    }
}

TrackItemInfoList CollectGroupRegroupingInfo(const Sequence& inSequence, const Cuts& inCuts, Piece inPiece)
{
    return Collect(inCuts, inPiece, [&](const ITrackItemRef& clip) { return inSequence.FindGroup(clip); });
}

} // namespace BE
