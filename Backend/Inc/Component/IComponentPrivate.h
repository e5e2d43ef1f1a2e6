#pragma once
#include "BE/Core/Action.h"
#include "BE/Host/ProjectLoadSupport.h"

namespace BE {

class PostProcessContext;

// What the chain of a component and the loaders ask of it.
struct IComponentPrivate : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IComponentPrivate, "b058d450-d8fc-4b65-b343-88154eef1467")

    virtual ORX::UInt32 GetID() const = 0;
    virtual void SetID(ORX::UInt32 inID) = 0;
    virtual IActionRef CreateSetIDAction(ORX::UInt32 inID) = 0;

    // The two passes after a load.
    virtual void PostProcess(PostProcessContext& ioContext) = 0;
    virtual void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) = 0;

    virtual IActionRef CreateOffsetKeyframesAction(const kelmediatypes::TickTime& inOffset) = 0;
};
using IComponentPrivateRef = ORX::InterfaceRef<IComponentPrivate>;

} // namespace BE
