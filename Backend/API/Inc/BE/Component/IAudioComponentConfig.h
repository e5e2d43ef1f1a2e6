#pragma once
#include "BE/Component/AutomationMode.h"
#include "MF/Types.h"
#include "ORX/Unknown.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

// Bits that tell the kind of an audio component. Filters and panners have none.
inline constexpr ORX::UInt32 kAudioComponentType_Fader = 1, kAudioComponentType_Meter = 2, kAudioComponentType_Send = 8;

// The sound that an audio component works on. Its holder sets the rate first, then the layout, at once and without
// undo.
struct IAudioComponentConfig : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioComponentConfig, "f4394067-04c7-4a47-892b-d82b6976b5fc")

    virtual MF::AudioChannelType GetChannelType() const = 0;
    virtual void SetChannelType(MF::AudioChannelType inType) = 0;
    virtual kelmediatypes::FrameRate GetFrameRate() const = 0;
    virtual void SetFrameRate(const kelmediatypes::FrameRate& inRate) = 0;
    virtual ORX::UInt32 GetAudioComponentType() const = 0;

    // For all its parameters, from their next render on.
    virtual void SetAutomationMode(ORX::UInt32 inMode) = 0;
};
using IAudioComponentConfigRef = ORX::InterfaceRef<IAudioComponentConfig>;

} // namespace BE
