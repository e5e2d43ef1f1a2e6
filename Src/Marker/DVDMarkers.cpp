#include "Marker/DVDMarkers.h"

#include <algorithm>

#include "BE/Marker/MarkerMessages.h"
#include "Marker/MarkerEdits.h"

namespace BE {

namespace {

bool IsOfType(const IDVDMarkerRef& inMarker, ORX::UInt32 inType)
{
    return inType == DVDMarkerTypes::kDVDMarkerType_Any || inMarker->GetType() == inType;
}

} // namespace

ORX::UInt64 DVDMarkers::GetMarkerCountByType(ORX::UInt32 inType) const
{
    return std::ranges::count_if(mMarkers, [&](const auto& entry) { return IsOfType(entry.second, inType); });
}

ORX::UInt64 DVDMarkers::GetMarkerNumber(const Time& inTime, ORX::UInt32 inType) const
{
    ORX::UInt64 number = 0;
    for (const auto& [time, marker] : mMarkers) {
        if (marker->GetTime() == inTime) return number + 1;
        number += IsOfType(marker, inType);
    }
    return number;
}

IActionRef DVDMarkers::CreateAddDVDMarkerAction(const IDVDMarkerRef& inMarker)
{
    return CreateAction(AddMarkerAction<DVDMarkers>{this, inMarker}, KeepsDataLock(inMarker));
}

IActionRef DVDMarkers::CreateMoveDVDMarkerAction(const IDVDMarkerRef& inMarker, const Time& inTime)
{
    return CreateAction(MoveMarkerAction<DVDMarkers>{this, inMarker, inTime});
}

IActionRef DVDMarkers::CreateRemoveDVDMarkerAction(const IDVDMarkerRef& inMarker)
{
    return CreateAction(RemoveMarkerAction<DVDMarkers>{this, inMarker});
}

IActionRef DVDMarkers::CreateRemoveDVDMarkersAction() { return CreateAction(RemoveMarkersAction<DVDMarkers>{this}); }

IDVDMarkersRef DVDMarkers::Clone()
{
    const auto copy = ORX::NewInstance<DVDMarkers>();
    copy->CopyFrom(*this);
    return copy;
}

void DVDMarkers::NotifyChanged() { SendMessage(DVDMarkersChangedMessage(this)); }

void DVDMarkers::OnChildMessage(const ORX::Message& inMessage)
{
    if (ORX::MessageAs<DVDMarkerChangedMessage>(inMessage)) NotifyChanged();
}

} // namespace BE
