#pragma once
#include "AR/AudioFilter.h"
#include "BE/Component/IComponent.h"

namespace BE {

inline constexpr ORX::SInt32 kNoFilterIndex = -1;

// An audio effect of a plug-in. Without the plug-in it is offline and keeps everything that it has.
struct IAudioFilterComponent : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioFilterComponent, "a80a80dc-607e-45a2-a383-519615373ebc")

    virtual AR::IAudioFilterRef GetFilter() const = 0;     // empty when offline
    virtual ORX::ImmutableString GetMatchName() const = 0; // tells the effect in projects
    virtual ORX::SInt32 GetFilterIndex() const = 0;        // the slot of a built-in filter, 0 to 4, or kNoFilterIndex
    virtual bool QueryFilter(ORX::UInt32 inQuery) const = 0;
    virtual MF::AudioChannelType GetChannelType() const = 0;
    virtual kelmediatypes::FrameRate GetFrameRate() const = 0;

    virtual ORX::UInt32 GetPresetCount() const = 0;
    virtual void ApplyPreset(ORX::UInt32 inPreset) = 0; // at once, without undo
    virtual kelcore::UTF16String GetPresetName(ORX::UInt32 inPreset) const = 0;
};
using IAudioFilterComponentRef = ORX::InterfaceRef<IAudioFilterComponent>;

} // namespace BE
