#pragma once
#include "BE/Core/Action.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

namespace DVDMarkerTypes {
inline constexpr ORX::UInt32 kDVDMarkerType_Scene = 0;
inline constexpr ORX::UInt32 kDVDMarkerType_MainMenu = 1;
inline constexpr ORX::UInt32 kDVDMarkerType_StopPoint = 2;
inline constexpr ORX::UInt32 kDVDMarkerType_Any = 4; // in queries only
} // namespace DVDMarkerTypes

// A point of a sequence that a disc can jump to. The setters act at once, without undo.
struct IDVDMarker : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IDVDMarker, "515707ff-38c2-4780-a7c9-d51541d10ff4")
    using Time = kelmediatypes::TickTime;

    virtual Time GetTime() const = 0;

    virtual kelcore::UTF16String GetName() const = 0;
    virtual void SetName(const kelcore::UTF16String& inName) = 0;
    virtual IActionRef CreateSetNameAction(const kelcore::UTF16String& inName) = 0;

    virtual ORX::UInt32 GetType() const = 0;
    virtual void SetType(ORX::UInt32 inType) = 0;
    virtual IActionRef CreateSetTypeAction(ORX::UInt32 inType, ORX::UInt32 inTypeAfterUndo) = 0;

    // For the button that the host makes of the marker; the engine only keeps them.
    virtual Time GetThumbnailOffset() const = 0;
    virtual void SetThumbnailOffset(const Time& inOffset) = 0;
    virtual IActionRef CreateSetThumbnailOffsetAction(const Time& inOffset) = 0;
    virtual bool IsMotionButton() const = 0;
    virtual void SetMotionButton(bool inIsMotionButton) = 0;
    virtual IActionRef CreateSetMotionInDVDButtonAction(bool inIsMotionButton) = 0;

    // A copy that is in no collection.
    virtual ORX::InterfaceRef<IDVDMarker> Clone() = 0;
};
using IDVDMarkerRef = ORX::InterfaceRef<IDVDMarker>;

} // namespace BE
