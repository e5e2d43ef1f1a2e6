#pragma once
#include "BE/Marker/IDVDMarker.h"
#include "BE/Marker/IMarkerCollection.h"

namespace BE {

// The disc markers of a sequence. One covers an NTSC frame.
struct IDVDMarkers : IMarkerCollection<IDVDMarker> {
    ORX_INTERFACE_ID(IDVDMarkers, "8fff0ac7-0ac6-4772-8169-f2c9450a32f5")
    virtual ORX::UInt64 GetMarkerCountByType(ORX::UInt32 inType) const = 0;

    // One more than the markers of the type before the marker at the time; all of the type when none is there.
    virtual ORX::UInt64 GetMarkerNumber(const Time& inTime, ORX::UInt32 inType) const = 0;

    // Adding and moving throw exInvalidTime when they are executed and the time is taken.
    virtual IActionRef CreateAddDVDMarkerAction(const IDVDMarkerRef& inMarker) = 0;
    virtual IActionRef CreateMoveDVDMarkerAction(const IDVDMarkerRef& inMarker, const Time& inTime) = 0;
    virtual IActionRef CreateRemoveDVDMarkerAction(const IDVDMarkerRef& inMarker) = 0;
    virtual IActionRef CreateRemoveDVDMarkersAction() = 0;

    virtual ORX::InterfaceRef<IDVDMarkers> Clone() = 0; // with copies of the markers
};
using IDVDMarkersRef = ORX::InterfaceRef<IDVDMarkers>;

// Sequences answer this.
struct IDVDMarkerOwner : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IDVDMarkerOwner, "3f81a6c9-0d74-4be2-95c3-6a2b7e48d01f")
    virtual IDVDMarkersRef GetDVDMarkers() const = 0;
};
using IDVDMarkerOwnerRef = ORX::InterfaceRef<IDVDMarkerOwner>;

} // namespace BE
