#pragma once
#include "BE/Host/ProjectLoadSupport.h"
#include "BE/Sequence/IClipTrackItem.h"

namespace BE {

class PostProcessContext;

// What the owner of a chain asks of it.
struct IComponentChainPrivate : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IComponentChainPrivate, "9fa3576f-9f8f-45e0-8887-ad10346f50de")

    // The two passes after a load.
    virtual void PostProcess(PostProcessContext& ioContext) = 0;
    virtual void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) = 0;

    // Tells the video effects which clip they belong to.
    virtual void SetFilterHost(const IClipTrackItemRef& inHost) = 0;
};
using IComponentChainPrivateRef = ORX::InterfaceRef<IComponentChainPrivate>;

} // namespace BE
