#pragma once
#include <utility>
#include <vector>

#include "BE/Core/Action.h"
#include "BE/Core/Keys.h"

namespace BE {

// What a cue point tells a player. A plain value: a marker keeps a copy of it.
struct ILumoCueMarkerData : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ILumoCueMarkerData, "0b6c1d52-7d3e-4f0a-9a57-3c8e41f6b2d9")
    using NameValuePairs = std::vector<std::pair<kelcore::UTF16String, kelcore::UTF16String>>;

    virtual bool IsNavigationType() const = 0;
    virtual void SetIsNavigationType(bool inIsNavigationType) = 0;
    virtual NameValuePairs GetNameValuePairs() const = 0; // in the order given; names may repeat
    virtual void SetNameValuePairs(const NameValuePairs& inPairs) = 0;
    virtual ORX::ORXUnknownRef GetSelfReference() = 0;
};
using ILumoCueMarkerDataRef = ORX::InterfaceRef<ILumoCueMarkerData>;

// The property of a marker that holds its cue data.
inline constexpr Key kPropertyKey_LumoCueMarkerData{"BE.Marker.LumoCueMarkerData"};

// A marker as a cue point. Every marker answers this.
struct ILumoCueMarker : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ILumoCueMarker, "e4a9f3b7-52c1-4d68-8b0e-97d5a6c3f140")
    virtual bool HasCueMarkerData() = 0;
    virtual ILumoCueMarkerDataRef GetCueMarkerData() = 0; // a copy; empty when there is none
    virtual IActionRef CreateSetCueMarkerDataAction(const ILumoCueMarkerDataRef& inLumoCueMarkerData) = 0;
    virtual IActionRef CreateClearCueMarkerDataAction() = 0;
};
using ILumoCueMarkerRef = ORX::InterfaceRef<ILumoCueMarker>;

} // namespace BE
