#include "Marker/Markers.h"

#include <ranges>

#include "BE/Marker/MarkerMessages.h"
#include "Marker/MarkerEdits.h"

using kelmediatypes::TickTime;

namespace BE {

namespace {

struct OffsetMarkersWithNativeTimeAction {
    MarkersRef mMarkers;
    TickTime mOffset;

    void Do() const { mMarkers->OffsetNativeTimes(mOffset); }
    void Undo() const { mMarkers->OffsetNativeTimes(-mOffset); }
};

} // namespace

IActionRef Markers::CreateAddMarkerAction(const IMarkerRef& inMarker)
{
    return CreateAction(AddMarkerAction<Markers>{this, inMarker}, KeepsDataLock(inMarker));
}

IActionRef Markers::CreateMoveMarkerAction(const IMarkerRef& inMarker, const Time& inTime)
{
    return CreateAction(MoveMarkerAction<Markers>{this, inMarker, inTime}, KeepsDataLock(inMarker));
}

IActionRef Markers::CreateOffsetMarkersWithNativeTimeAction(const Time& inOffset)
{
    return CreateAction(OffsetMarkersWithNativeTimeAction{this, inOffset});
}

IActionRef Markers::CreateRemoveMarkerAction(const IMarkerRef& inMarker)
{
    return CreateAction(RemoveMarkerAction<Markers>{this, inMarker}, KeepsDataLock(inMarker));
}

IActionRef Markers::CreateRemoveMarkersAction() { return CreateAction(RemoveMarkersAction<Markers>{this}); }

IMarkersRef Markers::Clone()
{
    const auto copy = ORX::NewInstance<Markers>();
    copy->CopyFrom(*this);
    return copy;
}

void Markers::InsertMarker(const IMarkerRef& inMarker)
{
    MarkerBaseRef(inMarker)->SetSpeedAndEnd(mClock);
    MarkerCollection::InsertMarker(inMarker);
}

void Markers::SetSpeedAndEnd(double inSpeed, const Time& inEndTime)
{
    mClock = {inSpeed, inEndTime};
    for (const auto& [time, marker] : mMarkers)
        if (marker) MarkerBaseRef(marker)->SetSpeedAndEnd(mClock); // a load may finish the owner before its markers
}

void Markers::OffsetNativeTimes(const Time& inOffset) { PlaceWithOffset(std::exchange(mMarkers, {}), inOffset); }

void Markers::OffsetNativeTimesInRange(const Time& inOffset, const Time& inLow, const Time& inHigh)
{
    Map moving;
    for (auto it = mMarkers.lower_bound(inLow - inOffset); it != mMarkers.end() && it->first + inOffset <= inHigh;)
        moving.insert(moving.end(), mMarkers.extract(it++));
    PlaceWithOffset(std::move(moving), inOffset);
}

void Markers::PlaceWithOffset(Map inMarkers, const Time& inOffset)
{
    while (!inMarkers.empty()) Place(inMarkers.extract(inMarkers.begin()), inOffset);
}

void Markers::Place(Map::node_type inMarker, const Time& inOffset)
{
    const MarkerBaseRef marker(inMarker.mapped());
    for (Time step = inOffset; inMarker; step = Time::TicksToTime(1)) { // a refused entry stays in its handle
        marker->OffsetNativeTime(step);
        inMarker.key() = marker->GetNativeTime();
        mMarkers.insert(mMarkers.end(), std::move(inMarker));
    }
}

std::vector<TickTime> Markers::GetNativeTimes() const
{
    const auto times = mMarkers | std::views::keys;
    return {times.begin(), times.end()};
}

void Markers::SetNativeTimes(const std::vector<Time>& inTimes)
{
    KEL_REQUIRE(inTimes.size() == mMarkers.size());
    Map markers = std::exchange(mMarkers, {});
    for (const Time& time : inTimes) {
        const Time oldTime = markers.begin()->first;
        Place(markers.extract(markers.begin()), time - oldTime);
    }
}

void Markers::NotifyChanged() { SendMessage(MarkersChangedMessage(this)); }

void Markers::OnChildMessage(const ORX::Message& inMessage)
{
    if (ORX::MessageAs<MarkerChangedMessage>(inMessage)) NotifyChanged();
}

} // namespace BE
