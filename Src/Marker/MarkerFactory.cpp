#include "BE/Marker/MarkerFactory.h"

#include "Marker/LumoCueMarkerData.h"
#include "Marker/Marker.h"
#include "kelcore/Contract.h"

using kelcore::UTF16String;
using kelmediatypes::TickTime;

namespace BE {

IMarkerRef MarkerFactory::CreateMarker(const UTF16String& inName, const TickTime& inTime, const TickTime& inDuration,
                                       double inSpeed, const TickTime& inEndTime, const UTF16String& inComments)
{
    const auto marker = ORX::NewInstance<Marker>();
    marker->Init(inName, inTime, inDuration, {inSpeed, inEndTime}, inComments);
    return marker;
}

IMarkerRef MarkerFactory::CreateLumoCueMarker(const TickTime& inStartTime, const UTF16String& inName)
{
    KEL_REQUIRE(inStartTime >= kelmediatypes::kTime_Zero);
    KEL_REQUIRE(!inName.empty());
    const IMarkerRef marker = CreateMarker(inName, inStartTime, kelmediatypes::kTime_Zero, 1.0, TickTime(1.0), {});
    IPropertiesRef(marker)->SetObject(kPropertyKey_LumoCueMarkerData, CreateLumoCueMarkerData(false, {}), true);
    return marker;
}

ILumoCueMarkerDataRef MarkerFactory::CreateLumoCueMarkerData(bool inIsNavigationType,
                                                             const ILumoCueMarkerData::NameValuePairs& inPairs)
{
    const auto data = ORX::NewInstance<LumoCueMarkerData>();
    data->SetIsNavigationType(inIsNavigationType);
    data->SetNameValuePairs(inPairs);
    return data;
}

} // namespace BE
