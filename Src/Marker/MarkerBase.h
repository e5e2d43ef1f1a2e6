#pragma once
#include "Core/Node.h"
#include "Marker/MarkerClock.h"

namespace BE {

// What a collection needs of a marker of either kind: a place in time.
class MarkerBase : public NodeWithNoChildren, public ORX::IWeakReferenceCapable {
    ORX_PART(MarkerBase, NodeWithNoChildren, ORX::IWeakReferenceCapable, MarkerBase)
    ORX_INTERFACE_ID(MarkerBase, "5b7e20c4-e1a9-4836-bf53-08c6d94a7e12")
    using NodeWithNoChildren::NodeWithNoChildren;

    void Place(const kelmediatypes::TickTime& inTime, const MarkerClock& inClock); // a new one, at a native time

    kelmediatypes::TickTime GetNativeTime() const { return mTime; }
    virtual kelmediatypes::TickTime GetNativeDuration() const = 0;

    // A collection is ordered by time, so these are for the collection alone. Only the first two send a message.
    void SetTime(const kelmediatypes::TickTime& inTime);
    void SetNativeTime(const kelmediatypes::TickTime& inTime);
    void OffsetNativeTime(const kelmediatypes::TickTime& inOffset) { mTime += inOffset; }
    void SetSpeedAndEnd(const MarkerClock& inClock) { mClock = inClock; }

protected:
    virtual void NotifyChanged() = 0;
    void CopyFrom(const MarkerBase& inSource);

    template <class Value>
    void Change(Value& ioField, const Value& inValue)
    {
        ioField = inValue;
        NotifyChanged();
    }

    kelcore::UTF16String mName;
    kelmediatypes::TickTime mTime;
    MarkerClock mClock;
};
using MarkerBaseRef = ORX::InterfaceRef<MarkerBase>;

} // namespace BE
