#pragma once
#include "BE/Host/ProjectLoadSupport.h"

namespace BE {

class PostProcessContext;
class PreProcessContext;

// The passes before a save and after a load. They go to the master clip first, then to the clip.
struct IChildClipPrivate : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IChildClipPrivate, "e8b35c92-46af-4d17-8c0e-3b7d95a2f161")
    virtual void PreProcess(PreProcessContext& ioContext) = 0;
    virtual void PostProcess(PostProcessContext& ioContext) = 0;
    virtual void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) = 0;
};
using IChildClipPrivateRef = ORX::InterfaceRef<IChildClipPrivate>;

} // namespace BE
