#pragma once
#include "BE/Core/Action.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

struct IProjectLoadSupport;
using IProjectLoadSupportRef = ORX::InterfaceRef<IProjectLoadSupport>;
class PostProcessContext;
class PreProcessContext;

// What clips ask of their content.
struct IContentPrivate : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IContentPrivate, "f52aafdf-77b0-4917-a5ed-9000d81a8768")

    // Plays another media, importer's stream or sequence from now on. Neither undo nor a message.
    virtual void Retarget(const ORX::ORXUnknownRef& inNewTarget) = 0;

    virtual void PreProcess(PreProcessContext& ioContext) = 0;
    virtual void PostProcess(PostProcessContext& ioContext) = 0;
    virtual void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) = 0;

    virtual void SetOriginalDuration(const kelmediatypes::TickTime& inDuration) = 0;
    virtual void ClearSource() = 0;

    // Two invalid times take the boundaries away.
    virtual IActionRef CreateSetBoundariesAction(const kelmediatypes::TickTime& inStart,
                                                 const kelmediatypes::TickTime& inEnd) = 0;
};
using IContentPrivateRef = ORX::InterfaceRef<IContentPrivate>;

} // namespace BE
