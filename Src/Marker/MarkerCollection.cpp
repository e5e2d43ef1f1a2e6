#include "Marker/MarkerCollection.h"

#include "BE/Core/Exceptions.h"
#include "BE/Marker/IDVDMarkers.h"
#include "BE/Marker/IMarkers.h"
#include "Core/StoredMap.h"
#include "Marker/MarkerBase.h"
#include "kelcore/Contract.h"

namespace BE {

template <class Interface>
MarkerCollection<Interface>::~MarkerCollection()
{
    for (const auto& [time, marker] : mMarkers) RemoveChild(INodePrivateRef(marker));
}

template <class Interface>
void MarkerCollection<Interface>::GetMarkers(std::vector<MarkerRef>& ioMarkers) const
{
    for (const auto& [time, marker] : mMarkers) ioMarkers.push_back(marker);
}

template <class Interface>
void MarkerCollection<Interface>::GetMarkersAtTime(const Time& inTime, std::vector<MarkerRef>& ioMarkers) const
{
    const Time t = ToNativeTime(inTime);
    for (const auto& [time, marker] : mMarkers) {
        if (time > t) return;
        if (time + MarkerBaseRef(marker)->GetNativeDuration() > t) ioMarkers.push_back(marker);
    }
}

template <class Interface>
auto MarkerCollection<Interface>::FindMarkerByName(const kelcore::UTF16String& inName) const -> MarkerRef
{
    for (const auto& [time, marker] : mMarkers)
        if (marker->GetName() == inName) return marker;
    return nullptr;
}

template <class Interface>
auto MarkerCollection<Interface>::GetMarkerAtTime(const Time& inTime) const -> MarkerRef
{
    const auto it = mMarkers.find(ToNativeTime(inTime));
    return it == mMarkers.end() ? nullptr : it->second;
}

template <class Interface>
auto MarkerCollection<Interface>::GetNextMarker(const Time& inTime) const -> MarkerRef
{
    KEL_REQUIRE(inTime >= kelmediatypes::kTime_Zero);
    const auto it = mMarkers.upper_bound(ToNativeTime(inTime));
    return it == mMarkers.end() ? nullptr : it->second;
}

template <class Interface>
auto MarkerCollection<Interface>::GetPreviousMarker(const Time& inTime) const -> MarkerRef
{
    KEL_REQUIRE(inTime >= kelmediatypes::kTime_Zero);
    const auto it = mMarkers.lower_bound(ToNativeTime(inTime));
    return it == mMarkers.begin() ? nullptr : std::prev(it)->second;
}

template <class Interface>
bool MarkerCollection<Interface>::Holds(const MarkerRef& inMarker) const
{
    const auto it = mMarkers.find(MarkerBaseRef(inMarker)->GetNativeTime());
    return it != mMarkers.end() && it->second == inMarker;
}

template <class Interface>
void MarkerCollection<Interface>::InsertMarker(const MarkerRef& inMarker)
{
    const MarkerBaseRef marker(inMarker);
    if (!mMarkers.try_emplace(marker->GetNativeTime(), inMarker).second) throw exInvalidTime();
    AddChild(marker, false);
    NotifyChanged();
}

template <class Interface>
void MarkerCollection<Interface>::EraseMarker(const MarkerRef& inMarker)
{
    if (!Holds(inMarker)) return;
    const MarkerBaseRef marker(inMarker);
    RemoveChild(marker);
    mMarkers.erase(marker->GetNativeTime());
    NotifyChanged();
}

template <class Interface>
void MarkerCollection<Interface>::GetChildren(bool, NodeList& ioChildren) const
{
    for (const auto& [time, marker] : mMarkers) ioChildren.emplace_back(marker);
}

// The copy is in no document yet, so nobody is there to be told.
template <class Interface>
void MarkerCollection<Interface>::CopyFrom(const MarkerCollection& inSource)
{
    CopyPersistentProperties(inSource);
    mClock = inSource.mClock;
    for (const auto& [time, marker] : inSource.mMarkers)
        AddChild(INodePrivateRef(mMarkers.emplace_hint(mMarkers.end(), time, marker->Clone())->second), true);
}

template <class Interface>
void MarkerCollection<Interface>::SerializeMarkers(Archive& ar, Key inList, Key inItem)
{
    Node::SerializePart(ar);
    SerializeMap(ar, inList, inItem, mMarkers);
    if (!mMarkers.empty()) ar.AfterRead([this] { AdoptReadMarkers(); });
}

// A file tells each time twice. Where the two differ the marker's own counts, or no edit would find it again.
template <class Interface>
void MarkerCollection<Interface>::AdoptReadMarkers()
{
    for (Map read = std::exchange(mMarkers, {}); !read.empty();) {
        auto entry = read.extract(read.begin());
        const MarkerBaseRef marker(entry.mapped());
        entry.key() = marker->GetNativeTime();
        if (mMarkers.insert(std::move(entry)).inserted) AddChild(marker, false);
    }
}

template class MarkerCollection<IMarkers>;
template class MarkerCollection<IDVDMarkers>;

} // namespace BE
