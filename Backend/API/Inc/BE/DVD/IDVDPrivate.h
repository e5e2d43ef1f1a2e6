#pragma once
#include "ORX/Unknown.h"

namespace BE {

struct IProjectLoadSupport;
class PostProcessContext;
class PreProcessContext;

// The passes before a save and after a load, which a sequence hands on to its disc layout, and that to its parts.
struct IDVDPrivate : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IDVDPrivate, "7a859071-d6a3-4ac6-9571-743b9c54f9d8")
    virtual void PreProcess(PreProcessContext& ioContext) = 0;
    virtual void PostProcess(PostProcessContext& ioContext) = 0;
    virtual void PostLoad(const ORX::InterfaceRef<IProjectLoadSupport>& inLoadSupport,
                          PostProcessContext& ioContext) = 0;
};
using IDVDPrivateRef = ORX::InterfaceRef<IDVDPrivate>;

} // namespace BE
