#include "Sequence/Link/Relinking.h"

#include <algorithm>

namespace BE {

namespace {

struct Split {
    ITrackItemRef clip;
    TrackItemInfo piece;
};

std::vector<Split> FindSplits(const Cuts& inCuts, Piece inPiece)
{
    std::vector<Split> splits;
    for (const auto& [track, start, end] : inCuts) {
        const ITrackItemRef clip = track->FindClipAt(start);
        if (!clip || clip->GetStart() == start || clip->GetEnd() <= end) continue;
        splits.push_back({clip, TrackItemInfo(clip)});
        if (inPiece == Piece::kSecond) splits.back().piece.start = end;
    }
    return splits;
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

TrackItemInfoList CollectGroupRegroupingInfo(const Sequence& inSequence, const Cuts& inCuts, Piece inPiece)
{
    return Collect(inCuts, inPiece, [&](const ITrackItemRef& clip) { return inSequence.FindGroup(clip); });
}

} // namespace BE
