#pragma once
#include "BE/Host/ProjectLoadSupport.h"

namespace BE {

class PostProcessContext;
class PreProcessContext;

// The pass before a save and the two after a load.
struct ITrackItemPrivate : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ITrackItemPrivate, "44bdfffa-c54c-445d-90b0-4794879929ca")
    virtual void PreProcess(PreProcessContext& ioContext) = 0;
    virtual void PostProcess(PostProcessContext& ioContext) = 0;
    virtual void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) = 0;
};
using ITrackItemPrivateRef = ORX::InterfaceRef<ITrackItemPrivate>;

} // namespace BE
