#include "Marker/MarkerOwner.h"

#include "Core/OwnNode.h"
#include "Marker/Markers.h"
#include "kelcore/Contract.h"

namespace BE {

void MarkerOwner::CreateMarkers() { ReplaceChildOfOwnNode(*this, mMarkers, ORX::NewInstance<Markers>()); }

void MarkerOwner::CopyMarkersFrom(const MarkerOwner& inSource)
{
    ReplaceChildOfOwnNode(*this, mMarkers, inSource.mMarkers->Clone());
}

void MarkerOwner::SetMarkers(const IMarkersRef& inMarkers)
{
    KEL_REQUIRE(inMarkers != NULL);
    KEL_REQUIRE(mMarkers != NULL);
    ReplaceChildOfOwnNode(*this, mMarkers, inMarkers);
}

void MarkerOwner::SerializePart(Archive& outer)
{
    Archive ar = outer.Part("MarkerOwner", 1);
    if (ar.IsReading()) ReplaceChildOfOwnNode(*this, mMarkers, nullptr);
    ar.Ref("Markers", mMarkers);
    ar.AfterRead([this] { mMarkers ? LinkToOwnNode(*this, mMarkers) : CreateMarkers(); });
}

} // namespace BE
