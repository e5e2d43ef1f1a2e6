#include "Marker/MarkerRegistration.h"

#include "BE/Marker/MarkerMessages.h"
#include "Core/MessagePoolers.h"

void BE::RegisterMarkerPoolers()
{
    AddPooler<SimpleMessagePooler<MarkerChangedMessage>>();
    AddPooler<SimpleMessagePooler<MarkersChangedMessage>>();
    AddPooler<SimpleMessagePooler<DVDMarkerChangedMessage>>();
    AddPooler<SimpleMessagePooler<DVDMarkersChangedMessage>>();
}
