#pragma once
#include <map>

#include "BE/Core/Keys.h"
#include "Core/Node.h"
#include "Marker/MarkerClock.h"

namespace BE {

// The markers of one owner by native time, for both kinds. Each is a child, and stands under its own time.
template <class Interface>
class MarkerCollection : public Interface, public Node {
    ORX_PART(MarkerCollection, Interface, Node)
public:
    using Time = kelmediatypes::TickTime;
    using MarkerRef = typename Interface::MarkerRef;

    using Node::Node;
    ~MarkerCollection() override;

    ORX::UInt64 GetMarkerCount() const override { return mMarkers.size(); }
    void GetMarkers(std::vector<MarkerRef>& ioMarkers) const override;
    void GetMarkersAtTime(const Time& inTime, std::vector<MarkerRef>& ioMarkers) const override;
    MarkerRef FindMarkerByName(const kelcore::UTF16String& inName) const override;
    MarkerRef GetMarkerAtTime(const Time& inTime) const override;
    MarkerRef GetNextMarker(const Time& inTime) const override;
    MarkerRef GetPreviousMarker(const Time& inTime) const override;
    double GetSpeed() const override { return mClock.speed; }
    Time GetEndTime() const override { return mClock.end; }
    Time ToNativeTime(const Time& inTime) const override { return mClock.ToNativeTime(inTime); }
    Time ToClipDuration(const Time& inNativeDuration) const override { return mClock.ToClipDuration(inNativeDuration); }

    bool Holds(const MarkerRef& inMarker) const;
    virtual void InsertMarker(const MarkerRef& inMarker); // throws exInvalidTime when its time is taken
    void EraseMarker(const MarkerRef& inMarker);          // only that very marker

    void GetChildren(bool inOwnedOnly, NodeList& ioChildren) const override;

protected:
    using Map = std::map<Time, MarkerRef>;

    virtual void NotifyChanged() = 0;
    // Whoever adds, moves or removes a marker named "0" takes the lock from its holder. Nothing else knows that name.
    static bool KeepsDataLock(const MarkerRef& inMarker) { return inMarker->GetName() != u"0"; }
    void CopyFrom(const MarkerCollection& inSource);
    void SerializeMarkers(Archive& ar, Key inList, Key inItem);

    Map mMarkers;
    MarkerClock mClock;

private:
    using Range = std::pair<typename Map::const_iterator, typename Map::const_iterator>;
    Range FindBeginningAt(const Time& inTime) const;
    void AdoptReadMarkers();
};

} // namespace BE
