#pragma once
#include "ORX/Unknown.h"
#include "kelcore/String.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

// A time of the sequence that a button can lead to; it answers IDVDLinkableItem. The types are those of disc markers.
// The setters work without undo or message. For an edit, wrap one in a SetAction (BE/Core/Action.h).
struct IDVDChapterPoint : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IDVDChapterPoint, "9e93fe69-a847-401f-b8ea-77ee459430dc")
    using TickTime = kelmediatypes::TickTime;

    virtual ORX::UInt32 GetType() const = 0;
    virtual kelcore::UTF16String GetText() const = 0;
    virtual TickTime GetTime() const = 0;
    virtual TickTime GetEndTime() const = 0;
    virtual TickTime GetPlaybackTime() const = 0;
    virtual TickTime GetThumbnailOffsetTime() const = 0;
    virtual bool GetHasMotion() const = 0;

    virtual void SetHasMotion(bool inHasMotion) = 0;
    virtual void SetType(ORX::UInt32 inType) = 0; // lists go by the type that it had when it was added
    virtual void SetText(const kelcore::UTF16String& inText) = 0;
    virtual void SetTime(const TickTime& inTime) = 0; // the playback time too
    virtual void SetEndTime(const TickTime& inTime) = 0;
    virtual void SetPlaybackTime(const TickTime& inTime) = 0;
    virtual void SetThumbnailOffsetTime(const TickTime& inTime) = 0;
};
using IDVDChapterPointRef = ORX::InterfaceRef<IDVDChapterPoint>;

// The points of a disc in the order in which they were added, which has to be that of their times. A query for scenes,
// main menus or stops sees those alone; any other type stands for all points.
struct IDVDChapterPoints : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IDVDChapterPoints, "657688f6-ac10-4656-a9c6-9bb70b1d82ab")
    using TickTime = kelmediatypes::TickTime;

    virtual ORX::UInt32 GetChapterPointCount(ORX::UInt32 inType) const = 0;
    virtual IDVDChapterPointRef GetChapterPoint(ORX::UInt32 inIndex, ORX::UInt32 inType) const = 0; // or empty
    virtual void AddChapterPoint(const IDVDChapterPointRef& inChapterPoint) = 0;
    virtual void RemoveChapterPoint(const IDVDChapterPointRef& inChapterPoint) = 0;
    virtual void MoveChapterPoint(const IDVDChapterPointRef& inChapterPoint,
                                  const ORX::InterfaceRef<IDVDChapterPoints>& inTargetList) = 0;

    // Never one at the time itself; empty when there is none.
    virtual IDVDChapterPointRef GetNextChapterPoint(const TickTime& inTime, ORX::UInt32 inType) const = 0;
    virtual IDVDChapterPointRef GetPreviousChapterPoint(const TickTime& inTime, ORX::UInt32 inType) const = 0;

    virtual ORX::ORXUnknownRef GetSelfReference() = 0;
};
using IDVDChapterPointsRef = ORX::InterfaceRef<IDVDChapterPoints>;

} // namespace BE
