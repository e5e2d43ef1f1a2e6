#pragma once
#include "BE/Project/FourCC.h"
#include "BE/Project/IAudioSettings.h"

namespace BE {

// How an exporter writes sound. The codes are the exporter's own.
struct IAudioCompileSettings : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IAudioCompileSettings, "ad317af9-29d5-43d5-8324-1dbaf2a7ad48")
    // Both share the object; CopyFrom takes only its values.
    virtual IAudioSettingsRef GetAudioSettings() const = 0;
    virtual void SetAudioSettings(const IAudioSettingsRef& inAudioSettings) = 0;

    virtual FourCC GetCompressor() const = 0;
    virtual void SetCompressor(FourCC inCode) = 0;
    virtual ORX::SInt32 GetInterleave() const = 0;
    virtual void SetInterleave(ORX::SInt32 inValue) = 0;
    virtual ORX::SInt32 GetSampleType() const = 0;
    virtual void SetSampleType(ORX::SInt32 inValue) = 0;
    virtual MF::BinaryData GetCodecPrivateData() const = 0;
    virtual void SetCodecPrivateData(const MF::BinaryData& inData) = 0;

    virtual void CopyFrom(const ORX::InterfaceRef<IAudioCompileSettings>& inAudioCompileSettings) = 0;
};
using IAudioCompileSettingsRef = ORX::InterfaceRef<IAudioCompileSettings>;

} // namespace BE
