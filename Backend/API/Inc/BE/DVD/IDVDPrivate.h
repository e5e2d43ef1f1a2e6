#pragma once
#include "ORX/Unknown.h"

namespace BE {

struct IProjectLoadSupport;
class PostProcessContext;
class PreProcessContext;

// The passes before a save and after a load, which a sequence hands on to its disc layout, and that to its parts.
struct IDVDPrivate : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IDVDPrivate, "d1a4e6b0-27c5-4f38-a9d2-7e83c50b64f1")
    virtual void PreProcess(PreProcessContext& ioContext) = 0;
    virtual void PostProcess(PostProcessContext& ioContext) = 0;
    virtual void PostLoad(const ORX::InterfaceRef<IProjectLoadSupport>& inLoadSupport,
                          PostProcessContext& ioContext) = 0;
};
using IDVDPrivateRef = ORX::InterfaceRef<IDVDPrivate>;

} // namespace BE
