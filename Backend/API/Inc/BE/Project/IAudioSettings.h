#pragma once
#include "MF/Types.h"
#include "ORX/Unknown.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

// A format of sound. Its frame rate is the sample rate.
struct IAudioSettings : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioSettings, "13d134e7-7b06-4f80-9e23-5a1af15d123a")
    virtual kelmediatypes::FrameRate GetFrameRate() const = 0;
    virtual void SetFrameRate(const kelmediatypes::FrameRate& inRate) = 0;
    virtual MF::AudioChannelType GetChannelType() const = 0;
    virtual void SetChannelType(MF::AudioChannelType inType) = 0;

    virtual void CopyFrom(const ORX::InterfaceRef<IAudioSettings>& inAudioSettings) = 0;
};
using IAudioSettingsRef = ORX::InterfaceRef<IAudioSettings>;

} // namespace BE
