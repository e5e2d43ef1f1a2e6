#pragma once
#include "BE/Marker/IMarkers.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "Marker/MarkerCollection.h"

namespace BE {

extern template class MarkerCollection<IMarkers>;

class Markers final : public MarkerCollection<IMarkers>, public Stored<Markers> {
    ORX_OBJECT(Markers, MarkerCollection<IMarkers>, StoredObject, Markers)
    ORX_INTERFACE_ID(Markers, "c61f4a8d-27b5-49e3-8d90-f4a3b51e6c28")
    static constexpr StoredClass kClass{kMarkersClassID, "Markers", 2};

    Markers() : MarkerCollection("Markers") {}

    IActionRef CreateAddMarkerAction(const IMarkerRef& inMarker) override;
    IActionRef CreateMoveMarkerAction(const IMarkerRef& inMarker, const Time& inTime) override;
    IActionRef CreateOffsetMarkersWithNativeTimeAction(const Time& inOffset) override;
    IActionRef CreateRemoveMarkerAction(const IMarkerRef& inMarker) override;
    IActionRef CreateRemoveMarkersAction() override;
    IMarkersRef Clone() override;

    void InsertMarker(const IMarkerRef& inMarker) override;

    // For the owner: at once, and without a message.
    void SetSpeedAndEnd(double inSpeed, const Time& inEndTime);
    void OffsetNativeTimes(const Time& inOffset);

    // Of all, in their order, which new ones have to keep.
    std::vector<Time> GetNativeTimes() const;
    void SetNativeTimes(const std::vector<Time>& inTimes);

    // Moves those that land from inLow to inHigh. One that meets a marker that stays takes the next free tick.
    void OffsetNativeTimesInRange(const Time& inOffset, const Time& inLow, const Time& inHigh);

    void Serialize(Archive& ar) override { SerializeMarkers(ar, "Markers", "Marker"); }

private:
    void NotifyChanged() override;
    void OnChildMessage(const ORX::Message& inMessage) override;
    void PlaceWithOffset(Map inMarkers, const Time& inOffset);
    void Place(Map::node_type inMarker, const Time& inOffset);
};
using MarkersRef = ORX::InterfaceRef<Markers>;

} // namespace BE
