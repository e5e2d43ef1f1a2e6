#include "BE/Marker/DVDMarkerFactory.h"

#include "Marker/DVDMarker.h"

using kelcore::UTF16String;
using kelmediatypes::TickTime;

namespace BE {

IDVDMarkerRef DVDMarkerFactory::CreateDVDMarker(const UTF16String& inName, const TickTime& inTime, double inSpeed,
                                                const TickTime& inEndTime, const TickTime& inThumbnailOffset,
                                                ORX::UInt32 inType, bool inIsMotionButton)
{
    const auto marker = ORX::NewInstance<DVDMarker>();
    marker->Init(inName, inTime, {inSpeed, inEndTime}, {inThumbnailOffset, inType, inIsMotionButton});
    return marker;
}

IDVDMarkerRef DVDMarkerFactory::CreateDVDMarker(const UTF16String& inName, const TickTime& inTime, double inSpeed,
                                                const TickTime& inEndTime)
{
    return CreateDVDMarker(inName, inTime, inSpeed, inEndTime, {}, DVDMarkerTypes::kDVDMarkerType_Scene, false);
}

} // namespace BE
