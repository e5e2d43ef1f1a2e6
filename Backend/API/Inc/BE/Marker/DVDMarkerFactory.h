#pragma once
#include "BE/Export.h"
#include "BE/Marker/IDVDMarker.h"

namespace BE::DVDMarkerFactory {

// The time is native; speed and end time say how it is shown.
BE_EXPORT IDVDMarkerRef CreateDVDMarker(const kelcore::UTF16String& inName, const kelmediatypes::TickTime& inTime,
                                        double inSpeed, const kelmediatypes::TickTime& inEndTime,
                                        const kelmediatypes::TickTime& inThumbnailOffset, ORX::UInt32 inType,
                                        bool inIsMotionButton);

// A scene with a still button.
BE_EXPORT IDVDMarkerRef CreateDVDMarker(const kelcore::UTF16String& inName, const kelmediatypes::TickTime& inTime,
                                        double inSpeed, const kelmediatypes::TickTime& inEndTime);

} // namespace BE::DVDMarkerFactory
