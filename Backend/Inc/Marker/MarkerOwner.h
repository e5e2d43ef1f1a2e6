#pragma once
#include "BE/Marker/IMarkers.h"

namespace BE {

class Archive;

// The part of a node that owns markers. Their collection is a child of that node, which lists it in GetChildren and
// removes it in its destructor like its other children. There is none until it is created, copied or read.
class MarkerOwner : public IMarkerOwner {
    ORX_PART(MarkerOwner, IMarkerOwner, MarkerOwner)
    ORX_INTERFACE_ID(MarkerOwner, "9d2b67f0-4e8c-4a15-b3a7-61c0e5d8f294")
    IMarkersRef GetMarkers() const override { return mMarkers; }
    void CreateMarkers();
    void CopyMarkersFrom(const MarkerOwner& inSource);
    void SetMarkers(const IMarkersRef& inMarkers);

    void SerializePart(Archive& outer);

private:
    IMarkersRef mMarkers;
};

} // namespace BE
