#pragma once
#include "BE/Core/Action.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

// A named point or range in a clip or a sequence. Its times are those of its owner's time line: it stays at its place
// in the media when a clip changes speed or direction. Its collection moves it.
struct IMarker : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMarker, "f6e655b3-84f6-4bb7-948d-f03fb97f4ba3")
    using Time = kelmediatypes::TickTime;

    virtual kelcore::UTF16String GetName() const = 0;
    virtual IActionRef CreateSetNameAction(const kelcore::UTF16String& inName) = 0;
    virtual Time GetTime() const = 0;
    virtual Time GetDuration() const = 0;                                   // negative when the owner plays backwards
    virtual IActionRef CreateSetDurationAction(const Time& inDuration) = 0; // above zero
    virtual kelcore::UTF16String GetComments() const = 0;
    virtual IActionRef CreateSetCommentsAction(const kelcore::UTF16String& inComments) = 0;

    // A copy that is in no collection.
    virtual ORX::InterfaceRef<IMarker> Clone() = 0;
};
using IMarkerRef = ORX::InterfaceRef<IMarker>;

} // namespace BE
