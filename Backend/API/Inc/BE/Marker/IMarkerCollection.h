#pragma once
#include <vector>

#include "ORX/Unknown.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

// What can be asked of markers of either kind. No two can begin at the same time.
//
// Times are those of the owner's time line. The order is that of the media, the native time, so for a clip that plays
// backwards the next marker is an earlier one. A search that finds nothing answers an empty reference.
template <class Marker>
struct IMarkerCollection : ORX::ORXUnknown {
    using Time = kelmediatypes::TickTime;
    using MarkerRef = ORX::InterfaceRef<Marker>;

    virtual ORX::UInt64 GetMarkerCount() const = 0;
    virtual void GetMarkers(std::vector<MarkerRef>& ioMarkers) const = 0;                           // appends
    virtual void GetMarkersAtTime(const Time& inTime, std::vector<MarkerRef>& ioMarkers) const = 0; // that cover it
    virtual MarkerRef FindMarkerByName(const kelcore::UTF16String& inName) const = 0;
    virtual MarkerRef GetMarkerAtTime(const Time& inTime) const = 0; // that begins there
    virtual MarkerRef GetNextMarker(const Time& inTime) const = 0;
    virtual MarkerRef GetPreviousMarker(const Time& inTime) const = 0;

    virtual double GetSpeed() const = 0; // the owner's; negative when it plays backwards
    virtual Time GetEndTime() const = 0;
    virtual Time ToNativeTime(const Time& inTime) const = 0;
    virtual Time ToClipDuration(const Time& inNativeDuration) const = 0;
};

} // namespace BE
