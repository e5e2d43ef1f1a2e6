/*
 * Works out which places have to be linked or grouped again when cuts divide clips. FindSplits
 * picks the clips that a cut really divides, and Collect turns the link or group of each into a
 * list of places. FindFollower decides which partners go with the second pieces, both for the new
 * lists and for UnlinkFollowers. The clips must still be whole when these functions run, since a
 * clip that is already cut no longer counts as split.
 */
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
        // A cut from 40 to 60 divides a clip from 0 to 100, and its second piece starts at 60. A
        // cut from 0 or up to 100 only trims the clip, so it is left out.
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
    // Without a cut on the partner's own track, the start of the split clip's cut decides.
    if (place.start < (own == inCuts.end() ? inSplit.start : own->start)) return {};
    // With a cut from 40 to 60, a partner from 50 to 90 will begin at 60, while one from 50 to 60
    // is gone.
    if (own != inCuts.end()) place.start = std::max(place.start, own->end);
    return place.start < inPartner->GetEnd() ? std::optional(place) : std::nullopt;
}

bool AddPiece(TrackItemInfos& ioPlaces, const std::vector<Split>& inSplits, const ITrackItemRef& inMember)
{
    const auto split = std::ranges::find(inSplits, inMember, &Split::clip);
    if (split == inSplits.end()) return false;
    ioPlaces.push_back(split->piece);
    return true;
}

// A list for each link, or each group, of the split clips: the places that its members add.
template <class FindHolder, class AddPlaces>
TrackItemInfoList Collect(const std::vector<Split>& inSplits, FindHolder inFindHolder, AddPlaces inAddPlaces)
{
    TrackItemInfoList lists;
    for (const Split& split : inSplits) {
        const auto holder = inFindHolder(split.clip);
        if (!holder) continue;
        TrackItemInfos places;
        for (const ITrackItemRef& member : holder->GetTrackItems()) inAddPlaces(places, split, member);
        // Two split clips of one link yield the same list, which its first place reveals. The size
        // is tested first because ContainsFirstOf requires two places.
        if (places.size() >= 2 && !lists.ContainsFirstOf(places)) lists.push_back(std::move(places));
    }
    return lists;
}

} // namespace

TrackItemInfoList CollectLinkRegroupingInfo(const Sequence& inSequence, const Cuts& inCuts, Piece inPiece)
{
    const std::vector<Split> splits = FindSplits(inCuts, inPiece);
    const auto findLink = [&](const ITrackItemRef& clip) { return inSequence.FindLink(clip, true); };
    return Collect(splits, findLink, [&](TrackItemInfos& ioPlaces, const Split& split, const ITrackItemRef& member) {
        // First pieces are linked among themselves; unsplit partners matter only for second
        // pieces.
        if (AddPiece(ioPlaces, splits, member) || inPiece == Piece::kFirst) return;
        if (const auto follower = FindFollower(inCuts, split, member)) ioPlaces.push_back(*follower);
    });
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
    const std::vector<Split> splits = FindSplits(inCuts, inPiece);
    const auto findGroup = [&](const ITrackItemRef& clip) { return inSequence.FindGroup(clip); };
    return Collect(splits, findGroup, [&](TrackItemInfos& ioPlaces, const Split&, const ITrackItemRef& member) {
        // A split member adds two places: with kSecond, a clip from 0 to 100 cut from 40 to 60
        // adds 0 and 60.
        ioPlaces.emplace_back(member);
        AddPiece(ioPlaces, splits, member);
    });
}

} // namespace BE
