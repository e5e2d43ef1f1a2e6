#include "Marker/DVDMarkerOwner.h"

#include "Core/OwnNode.h"
#include "Marker/DVDMarkers.h"

namespace BE {

void DVDMarkerOwner::CreateDVDMarkers() { ReplaceChildOfOwnNode(*this, mDVDMarkers, ORX::NewInstance<DVDMarkers>()); }

void DVDMarkerOwner::CopyDVDMarkersFrom(const DVDMarkerOwner& inSource)
{
    ReplaceChildOfOwnNode(*this, mDVDMarkers, inSource.mDVDMarkers->Clone());
}

void DVDMarkerOwner::SerializePart(Archive& outer)
{
    Archive ar = outer.Part("DVDMarkerOwner", 1);
    if (ar.IsReading()) ReplaceChildOfOwnNode(*this, mDVDMarkers, nullptr);
    ar.Ref("DVDMarkers", mDVDMarkers);
    ar.AfterRead([this] { mDVDMarkers ? LinkToOwnNode(*this, mDVDMarkers) : CreateDVDMarkers(); });
}

} // namespace BE
