#pragma once
#include "BE/Marker/IDVDMarkers.h"

namespace BE {

class Archive;

// The part of a node that owns disc markers. Their collection is a child of that node, which lists it in GetChildren
// and removes it in its destructor like its other children. There is none until it is created, copied or read.
class DVDMarkerOwner : public IDVDMarkerOwner {
    ORX_PART(DVDMarkerOwner, IDVDMarkerOwner, DVDMarkerOwner)
    ORX_INTERFACE_ID(DVDMarkerOwner, "2a94c7e5-81f3-4d06-9e6b-b7d5103f48ac")
    IDVDMarkersRef GetDVDMarkers() const override { return mDVDMarkers; }
    void CreateDVDMarkers();
    void CopyDVDMarkersFrom(const DVDMarkerOwner& inSource);

    void SerializePart(Archive& outer);

private:
    IDVDMarkersRef mDVDMarkers;
};

} // namespace BE
