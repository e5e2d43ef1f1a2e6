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

// On a fast clip several native ticks fall on one of the owner's, so the time that a marker tells may lead back to a
// tick beside it. An empty range stands where such a marker would.
template <class Interface>
auto MarkerCollection<Interface>::FindBeginningAt(const Time& inTime) const -> Range
{
    const auto isThere = [&](const auto& inEntry) { return mClock.ToClipTime(inEntry.first) == inTime; };
    auto [first, last] = mMarkers.equal_range(ToNativeTime(inTime));
    while (first != mMarkers.begin() && isThere(*std::prev(first))) --first;
    while (last != mMarkers.end() && isThere(*last)) ++last;
    return {first, last};
}

template <class Interface>
void MarkerCollection<Interface>::GetMarkersAtTime(const Time& inTime, std::vector<MarkerRef>& ioMarkers) const
{
    const auto [first, last] = FindBeginningAt(inTime);
    const Time t = first == last ? ToNativeTime(inTime) : std::prev(last)->first;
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
    const auto [first, last] = FindBeginningAt(inTime);
    return first == last ? nullptr : first->second;
}

template <class Interface>
auto MarkerCollection<Interface>::GetNextMarker(const Time& inTime) const -> MarkerRef
{
    KEL_REQUIRE(inTime >= kelmediatypes::kTime_Zero);
    const auto it = FindBeginningAt(inTime).second;
    return it == mMarkers.end() ? nullptr : it->second;
}

template <class Interface>
auto MarkerCollection<Interface>::GetPreviousMarker(const Time& inTime) const -> MarkerRef
{
    KEL_REQUIRE(inTime >= kelmediatypes::kTime_Zero);
    const auto it = FindBeginningAt(inTime).first;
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
