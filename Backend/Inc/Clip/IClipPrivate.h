#pragma once
#include "BE/Clip/IClip.h"
#include "BE/Host/ProjectLoadSupport.h"

namespace BE {

struct IMarkers;
class PostProcessContext;
class PreProcessContext;

// Changes a clip at once, without undo: for undo steps and for its owners. Only SetInUse sends a message.
struct IClipPrivate : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IClipPrivate, "2a9e4d10-7c63-4b8f-a5d2-90f1e6c3b874")
    virtual bool IsInUse() const = 0;
    virtual void SetInUse(bool inIsInUse) = 0;
    virtual void RegenerateClipIDIfNotInUse() = 0;

    // As given; kTime_Invalid clears a point.
    virtual void SetNativeInPoint(const kelmediatypes::TickTime& inTime) = 0;
    virtual void SetNativeOutPointQuietly(const kelmediatypes::TickTime& inTime) = 0;

    virtual void SetFrameRate(const kelmediatypes::FrameRate& inFrameRate) = 0;
    virtual void ReplaceContent(const IContentRef& inContent) = 0; // leaves the time transform as it is
    virtual void SetMarkers(const ORX::InterfaceRef<IMarkers>& inMarkers) = 0;

    // The content of a sequence is cloned all the same, with the flag.
    virtual IClipRef CloneSharingMediaContent(bool inContentFlag) = 0;

    virtual void PreProcess(PreProcessContext& ioContext) = 0;
    virtual void PostProcess(PostProcessContext& ioContext) = 0;
    virtual void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) = 0;
};
using IClipPrivateRef = ORX::InterfaceRef<IClipPrivate>;

} // namespace BE
