#pragma once
#include "BE/Core/Action.h"
#include "ORX/Values.h"
#include "kelmediatypes/TickTime.h"
#include "kelmediatypes/VideoFormat.h"

namespace BE {

// What a clip of pictures has besides IClip. It also answers IVideoSegments and MF::IRenderableCutlistProvider.
struct IVideoClip : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IVideoClip, "b2ee72db-f86a-4559-bd89-4c9c57733dec")
    virtual kelmediatypes::FrameRate GetFrameRate() const = 0;

    // Those of the content.
    virtual ORX::ParamRect GetFrameRect() const = 0;
    virtual kelmediatypes::PixelAspectRatio GetPixelAspectRatio() const = 0;
    virtual kelmediatypes::FieldType GetFieldType() const = 0;

    // In clip time. It stays with its frame when the speed changes.
    virtual kelmediatypes::TickTime GetPosterFrame() const = 0;
    virtual IActionRef CreateSetPosterFrameAction(const kelmediatypes::TickTime& inTime) = 0;

    // Kept for the host's renderer, which gives them their meaning.
    virtual ORX::UInt32 GetFrameHold() const = 0;
    virtual IActionRef CreateSetFrameHoldAction(ORX::UInt32 inCode) = 0;
    virtual bool GetHoldFilters() const = 0;
    virtual IActionRef CreateSetHoldFiltersAction(bool inIsOn) = 0;
    virtual bool GetDeinterlaceOnHold() const = 0;
    virtual IActionRef CreateSetDeinterlaceOnHoldAction(bool inIsOn) = 0;
    virtual bool GetReverseFieldDominance() const = 0;
    virtual IActionRef CreateSetReverseFieldDominanceAction(bool inIsOn) = 0;
    virtual ORX::UInt32 GetFieldProcessing() const = 0;
    virtual IActionRef CreateSetFieldProcessingAction(ORX::UInt32 inCode) = 0;
    virtual bool GetFrameBlend() const = 0;
    virtual IActionRef CreateSetFrameBlendAction(bool inIsOn) = 0;
    virtual bool GetScaleToFrameSize() const = 0;
    virtual IActionRef CreateSetScaleToFrameSizeAction(bool inIsOn) = 0;
};
using IVideoClipRef = ORX::InterfaceRef<IVideoClip>;

} // namespace BE
