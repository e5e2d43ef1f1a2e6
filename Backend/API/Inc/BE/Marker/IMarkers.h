#pragma once
#include "BE/Marker/IMarker.h"
#include "BE/Marker/IMarkerCollection.h"

namespace BE {

// The markers of a clip or a sequence. One covers the span of its duration.
struct IMarkers : IMarkerCollection<IMarker> {
    ORX_INTERFACE_ID(IMarkers, "93405e4d-8cf0-4ad1-8505-edca707fbc00")

    // Adding and moving throw exInvalidTime when they are executed and the time is taken.
    virtual IActionRef CreateAddMarkerAction(const IMarkerRef& inMarker) = 0;
    virtual IActionRef CreateMoveMarkerAction(const IMarkerRef& inMarker, const Time& inTime) = 0;
    virtual IActionRef CreateOffsetMarkersWithNativeTimeAction(const Time& inOffset) = 0; // sends no message
    virtual IActionRef CreateRemoveMarkerAction(const IMarkerRef& inMarker) = 0;
    virtual IActionRef CreateRemoveMarkersAction() = 0;

    virtual ORX::InterfaceRef<IMarkers> Clone() = 0; // with copies of the markers
};
using IMarkersRef = ORX::InterfaceRef<IMarkers>;

// Clips and sequences answer this.
struct IMarkerOwner : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMarkerOwner, "7c2e9d04-b6a3-4157-a8f2-d1305e9b6c7a")
    virtual IMarkersRef GetMarkers() const = 0;
};
using IMarkerOwnerRef = ORX::InterfaceRef<IMarkerOwner>;

} // namespace BE
