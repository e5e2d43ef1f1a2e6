#pragma once
#include "ORX/Unknown.h"

namespace BE {

// A clip of sound on a track. It also answers IClipTrackItem and IAudioRenderable.
struct IAudioClipTrackItem : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioClipTrackItem, "e6a1d93f-40b7-4d28-b5c3-8f72c0a4e159")
    virtual ORX::UInt32 GetAutomationMode() const = 0; // of its effects
    virtual void SetAutomationMode(ORX::UInt32 inMode) = 0;
};
using IAudioClipTrackItemRef = ORX::InterfaceRef<IAudioClipTrackItem>;

} // namespace BE
