#pragma once
#include "BE/Export.h"
#include "BE/Marker/ILumoCueMarker.h"
#include "BE/Marker/IMarker.h"

namespace BE::MarkerFactory {

// The time is native: for a marker of a clip, pass IMarkers::ToNativeTime of the time in the clip. So is the duration.
// For a marker that you add at once, pass the speed 1.0 and the end of its owner.
BE_EXPORT IMarkerRef CreateMarker(const kelcore::UTF16String& inName, const kelmediatypes::TickTime& inTime,
                                  const kelmediatypes::TickTime& inDuration, double inSpeed,
                                  const kelmediatypes::TickTime& inEndTime, const kelcore::UTF16String& inComments);

// A marker without duration, with cue data that is still empty.
BE_EXPORT IMarkerRef CreateLumoCueMarker(const kelmediatypes::TickTime& inStartTime,
                                         const kelcore::UTF16String& inName);

BE_EXPORT ILumoCueMarkerDataRef CreateLumoCueMarkerData(bool inIsNavigationType,
                                                        const ILumoCueMarkerData::NameValuePairs& inPairs);

} // namespace BE::MarkerFactory
