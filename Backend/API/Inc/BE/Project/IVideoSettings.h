/*
 * Holds the frame rate, frame rectangle, pixel aspect ratio and a bit depth switch that together
 * make up a picture format. The getters return values, so a changed rate or rectangle must be
 * handed back through its setter.
 */
#pragma once
#include "ORX/Unknown.h"
#include "ORX/Values.h"
#include "kelmediatypes/TickTime.h"
#include "kelmediatypes/VideoFormat.h"

namespace BE {

// A format of pictures.
struct IVideoSettings : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IVideoSettings, "d619d2a5-783c-4ebe-81ff-21fb8652b428")
    virtual kelmediatypes::FrameRate GetFrameRate() const = 0;
    virtual void SetFrameRate(const kelmediatypes::FrameRate& inRate) = 0;
    virtual ORX::ParamRect GetFrameSize() const = 0;
    virtual void SetFrameSize(const ORX::ParamRect& inRect) = 0;
    virtual kelmediatypes::PixelAspectRatio GetPixelAspectRatio() const = 0;
    virtual void SetPixelAspectRatio(const kelmediatypes::PixelAspectRatio& inRatio) = 0;
    virtual bool GetMaximumBitDepth() const = 0;
    // A switch and not a number of bits: an argument of 10 would simply convert to true.
    virtual void SetMaximumBitDepth(bool inValue) = 0;

    virtual void CopyFrom(const ORX::InterfaceRef<IVideoSettings>& inVideoSettings) = 0;
};
using IVideoSettingsRef = ORX::InterfaceRef<IVideoSettings>;

} // namespace BE
