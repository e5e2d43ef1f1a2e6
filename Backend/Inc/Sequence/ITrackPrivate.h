#pragma once
#include "BE/Host/ProjectLoadSupport.h"

namespace BE {

class PostProcessContext;
class PreProcessContext;

// The pass before a save and the two after a load.
struct ITrackPrivate : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ITrackPrivate, "ff57c5f2-a048-4ddc-8372-84a2db1f3c1d")
    virtual void PreProcess(PreProcessContext& ioContext) = 0;
    virtual void PostProcess(PostProcessContext& ioContext) = 0;
    virtual void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) = 0;
};
using ITrackPrivateRef = ORX::InterfaceRef<ITrackPrivate>;

} // namespace BE
