/*
 * Keeps chapter points in the order they were added and answers questions about one type of them
 * or all. Each question first has Select build a filtered list, so an index counts within that
 * filter. The searches by time walk the filtered list from the front and expect it to run from
 * early to late.
 */
#include "DVD/DVDChapterPoints.h"

#include <algorithm>

#include "BE/Marker/IDVDMarker.h"
#include "kelcore/Contract.h"

namespace BE {

std::vector<IDVDChapterPointRef> DVDChapterPoints::Select(ORX::UInt32 inType) const
{
    // Codes above the stop point's mean all types; Serialize relies on this to write the whole
    // list.
    const bool selectsAll = inType > DVDMarkerTypes::kDVDMarkerType_StopPoint;
    std::vector<IDVDChapterPointRef> points;
    for (const Entry& entry : mEntries)
        if (selectsAll || entry.type == inType) points.push_back(entry.point);
    return points;
}

IDVDChapterPointRef DVDChapterPoints::GetChapterPoint(ORX::UInt32 inIndex, ORX::UInt32 inType) const
{
    const auto points = Select(inType);
    return inIndex < points.size() ? points[inIndex] : nullptr;
}

void DVDChapterPoints::AddChapterPoint(const IDVDChapterPointRef& inChapterPoint)
{
    KEL_REQUIRE(inChapterPoint != NULL);
    mEntries.push_back({inChapterPoint, inChapterPoint->GetType()});
}

void DVDChapterPoints::RemoveChapterPoint(const IDVDChapterPointRef& inChapterPoint)
{
    KEL_REQUIRE(inChapterPoint != NULL);
    std::erase_if(mEntries, [&](const Entry& entry) { return entry.point == inChapterPoint; });
}

void DVDChapterPoints::MoveChapterPoint(const IDVDChapterPointRef& inChapterPoint,
                                        const IDVDChapterPointsRef& inTargetList)
{
    KEL_REQUIRE(inChapterPoint != NULL);
    KEL_REQUIRE(inTargetList != NULL);
    // Removal comes first: RemoveChapterPoint erases every entry of the point, so with this list
    // as the target the new one would go too.
    RemoveChapterPoint(inChapterPoint);
    inTargetList->AddChapterPoint(inChapterPoint);
}

IDVDChapterPointRef DVDChapterPoints::GetNextChapterPoint(const TickTime& inTime, ORX::UInt32 inType) const
{
    const auto points = Select(inType);
    const auto next = std::ranges::find_if(points, [&](const auto& point) { return point->GetTime() > inTime; });
    return next == points.end() ? nullptr : *next;
}

IDVDChapterPointRef DVDChapterPoints::GetPreviousChapterPoint(const TickTime& inTime, ORX::UInt32 inType) const
{
    const auto points = Select(inType);
    // With points at 10, 20 and 30, a time of 20 gives 10, 35 gives 30, and 10 gives null.
    const auto next = std::ranges::find_if(points, [&](const auto& point) { return point->GetTime() >= inTime; });
    return next == points.begin() ? nullptr : *std::prev(next);
}

void DVDChapterPoints::Serialize(Archive& ar)
{
    auto points = Select(DVDMarkerTypes::kDVDMarkerType_Any);
    ar.Items("ChapterPoints", "ChapterPoint", ar.IsWriting() ? points : mReadPoints);
    ar.AfterRead([this] {
        // Adding waits until the points are read, because AddChapterPoint notes the type each one
        // has by then.
        for (const IDVDChapterPointRef& point : std::exchange(mReadPoints, {}))
            if (point) AddChapterPoint(point);
    });
}

} // namespace BE
