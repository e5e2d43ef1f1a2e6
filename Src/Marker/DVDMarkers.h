#pragma once
#include "BE/Marker/IDVDMarkers.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "Marker/MarkerCollection.h"

namespace BE {

extern template class MarkerCollection<IDVDMarkers>;

class DVDMarkers final : public MarkerCollection<IDVDMarkers>, public Stored<DVDMarkers> {
    ORX_OBJECT(DVDMarkers, MarkerCollection<IDVDMarkers>, StoredObject)
public:
    static constexpr StoredClass kClass{kDVDMarkersClassID, "DVDMarkers", 1};

    DVDMarkers() : MarkerCollection("DVDMarkers") {}

    ORX::UInt64 GetMarkerCountByType(ORX::UInt32 inType) const override;
    ORX::UInt64 GetMarkerNumber(const Time& inTime, ORX::UInt32 inType) const override;
    IActionRef CreateAddDVDMarkerAction(const IDVDMarkerRef& inMarker) override;
    IActionRef CreateMoveDVDMarkerAction(const IDVDMarkerRef& inMarker, const Time& inTime) override;
    IActionRef CreateRemoveDVDMarkerAction(const IDVDMarkerRef& inMarker) override;
    IActionRef CreateRemoveDVDMarkersAction() override;
    IDVDMarkersRef Clone() override;

    void Serialize(Archive& ar) override { SerializeMarkers(ar, "DVDMarkers", "DVDMarker"); }

private:
    void NotifyChanged() override;
    void OnChildMessage(const ORX::Message& inMessage) override;
};

} // namespace BE
