#pragma once
#include "BE/Clip/IMasterClip.h"

namespace BE {

// The item that stands for a master clip, and bears its name.
struct IClipProjectItem : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IClipProjectItem, "5F3E2582-307A-4AF4-ADCF-DEE65B0DF1E4")
    virtual IMasterClipRef GetMasterClip() const = 0;
};
using IClipProjectItemRef = ORX::InterfaceRef<IClipProjectItem>;

} // namespace BE
