/*
 * Works out which pieces of a clip stay visible between the clips that cover it, and maintains
 * lists and sets of such places.
 */
#include "Sequence/Regrouping.h"

#include <algorithm>

#include "kelcore/Contract.h"

namespace BE {

bool TrackItemInfoList::ContainsFirstOf(const TrackItemInfos& inVector) const
{
    KEL_REQUIRE(inVector.size() >= 2);
    // Lists count as the same if their first places match; the rest is not compared.
    return std::any_of(begin(), end(), [&](const TrackItemInfos& each) { return each.front() == inVector.front(); });
}

void GetCutRegroupingInfo(const ITrackItemGroupRef& inGroup, const ITrackItemRef& inItemToCut, bool inIncludeFirst,
                          TrackItemInfos& ioInfos)
{
    KEL_REQUIRE(inItemToCut != NULL);
    KEL_REQUIRE(inItemToCut->GetType() == kTrackItemType_Clip);
    ITrackItemGroup::Items covers;
    inGroup->GetItemsOnTrack(kTrackItemType_Clip, inItemToCut->GetMediaType(), inItemToCut->GetTrackIndex(), covers);
    GetCutRegroupingInfo(covers, inItemToCut, inIncludeFirst, ioInfos);
}

void GetCutRegroupingInfo(std::span<const ITrackItemRef> inCovers, const ITrackItemRef& inItemToCut,
                          bool inIncludeFirst, TrackItemInfos& ioInfos)
{
    TrackItemInfo piece(inItemToCut);
    auto endPiece = [&, isWanted = inIncludeFirst](const kelmediatypes::TickTime& inEnd) mutable {
        if (piece.start < std::min(inEnd, inItemToCut->GetEnd()) && std::exchange(isWanted, true))
            ioInfos.push_back(piece);
    };

    // Covers must come in order of start. For an item 0 to 100 with covers 20 to 30 and 50 to 60,
    // the pieces start at 0, 30 and 60; without inIncludeFirst, at 30 and 60.
    for (const ITrackItemRef& cover : inCovers) {
        endPiece(cover->GetStart());
        piece.start = std::max(piece.start, cover->GetEnd());
    }
    endPiece(kelmediatypes::kTime_Max);
}

void InsertTrackItemInfo(TrackItemInfoSet& ioSet, const TrackItemInfo& inInfo, bool inKeepEarliest)
{
    if (const auto held = ioSet.find(inInfo); held != ioSet.end()) {
        if (inKeepEarliest && held->start <= inInfo.start) return;
        // A set does not replace an equal element on insert, so the held one has to go first.
        ioSet.erase(held);
    }
    ioSet.insert(inInfo);
}

} // namespace BE
