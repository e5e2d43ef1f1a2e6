#pragma once
#include "BE/Core/ChangeMessages.h"
#include "BE/Marker/IDVDMarker.h"
#include "BE/Marker/IDVDMarkers.h"
#include "BE/Marker/IMarker.h"
#include "BE/Marker/IMarkers.h"

namespace BE {

struct MarkerChangedMessage : ChangeMessage<MarkerChangedMessage, IMarkerRef> {
    using Base::Base;
};
struct MarkersChangedMessage : ChangeMessage<MarkersChangedMessage, IMarkersRef> {
    using Base::Base;
};
struct DVDMarkerChangedMessage : ChangeMessage<DVDMarkerChangedMessage, IDVDMarkerRef> {
    using Base::Base;
};
struct DVDMarkersChangedMessage : ChangeMessage<DVDMarkersChangedMessage, IDVDMarkersRef> {
    using Base::Base;
};

} // namespace BE
