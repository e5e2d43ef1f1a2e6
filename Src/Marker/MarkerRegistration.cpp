#include "Marker/MarkerRegistration.h"

#include "BE/Marker/MarkerMessages.h"
#include "Core/MessagePoolers.h"
#include "Marker/DVDMarker.h"
#include "Marker/DVDMarkers.h"
#include "Marker/LumoCueMarkerData.h"
#include "Marker/Marker.h"
#include "Marker/Markers.h"
#include "ORX/ClassFactory.h"

void BE::RegisterMarkerClasses()
{
    using namespace ORX::ClassFactory;
    RegisterORXClass(kDVDMarkerClassID, "kDVDMarkerClassID", "DVDMarker", CreateObject<DVDMarker>);
    RegisterORXClass(kDVDMarkersClassID, "kDVDMarkersClassID", "DVDMarkers", CreateObject<DVDMarkers>);
    RegisterORXClass(kLumoCueMarkerDataClassID, "kLumoCueMarkerDataClassID", "LumoCueMarkerData",
                     CreateObject<LumoCueMarkerData>);
    RegisterORXClass(kMarkerClassID, "kMarkerClassID", "Marker", CreateObject<Marker>);
    RegisterORXClass(kMarkersClassID, "kMarkersClassID", "Markers", CreateObject<Markers>);
}

void BE::RegisterMarkerPoolers()
{
    AddPooler<SimpleMessagePooler<MarkerChangedMessage>>();
    AddPooler<SimpleMessagePooler<MarkersChangedMessage>>();
    AddPooler<SimpleMessagePooler<DVDMarkerChangedMessage>>();
    AddPooler<SimpleMessagePooler<DVDMarkersChangedMessage>>();
}
