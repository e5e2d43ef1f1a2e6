#pragma once
#include "ORX/Unknown.h"

namespace BE {

// What the audio tracks of a sequence can tell of their previews without working out how they sound.
struct IPreviewedMix : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IPreviewedMix, "0b6f7d1c-52a9-4e83-b7c4-9d31e6a85f20")

    // Of the mix or of a camera, as they are or as they once were.
    virtual bool HasAnyPreview() const = 0;

    // Tells a camera together with the render hash of the mix, in which tracks without sound do not count.
    virtual ORX::UInt64 GetCameraNumber(ORX::UInt64 inClipTrackIndex) const = 0;
};
using IPreviewedMixRef = ORX::InterfaceRef<IPreviewedMix>;

} // namespace BE
