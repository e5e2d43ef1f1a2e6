#pragma once
#include "ImporterHost/MediaStream.h"

// What the overridden values of a stream answer. With inIsSet false a value is no longer overridden.
namespace BE {

struct ISettableSourceProperties : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ISettableSourceProperties, "66abfc81-4f05-4037-b1d7-cf155fe251eb")
    virtual void Clear() = 0; // those of the medium too
    virtual void SetDuration(const kelmediatypes::TickTime& inDuration, bool inIsSet) = 0;
    virtual void SetFrameCount(ORX::UInt64 inCount, bool inIsSet) = 0;
    virtual void SetFrameRate(const kelmediatypes::FrameRate& inRate, bool inIsSet) = 0;
};
using ISettableSourcePropertiesRef = ORX::InterfaceRef<ISettableSourceProperties>;

struct ISettableAudioSourceProperties : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ISettableAudioSourceProperties, "21f78961-4d5d-4d03-831b-e15735dc4e6d")
    virtual void SetChannelCount(ORX::UInt64 inCount, bool inIsSet) = 0;
    virtual void SetChannelLayout(std::vector<ORX::UInt32> inLayout, bool inIsSet) = 0; // is not stored
};
using ISettableAudioSourcePropertiesRef = ORX::InterfaceRef<ISettableAudioSourceProperties>;

struct ISettableVideoSourceProperties : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ISettableVideoSourceProperties, "b83277b8-1532-44eb-81a1-44a8cf8b7d11")
    using Size = std::pair<ORX::SInt32, ORX::SInt32>; // width, height
    virtual void SetFrameDimensions(const Size& inDimensions, bool inIsSet) = 0;
    virtual void SetFrameAspect(const Size& inAspect, bool inIsSet) = 0;
    virtual void SetPixelAspectRatio(const kelmediatypes::PixelAspectRatio& inRatio, bool inIsSet) = 0;
    virtual void SetAlpha(ORX::SInt32 inAlpha, bool inIsSet) = 0;
    virtual void SetFields(ORX::SInt32 inFields, bool inIsSet) = 0;
};
using ISettableVideoSourcePropertiesRef = ORX::InterfaceRef<ISettableVideoSourceProperties>;

} // namespace BE
