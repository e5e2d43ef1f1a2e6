#pragma once
#include "BE/Clip/IClip.h"
#include "BE/Host/ProjectLoadSupport.h"

namespace BE {

class PostProcessContext;
class PreProcessContext;

// What child clips and project items ask of a master clip.
struct IMasterClipPrivate : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMasterClipPrivate, "91c7f3ad-25e8-4b06-bd49-c6a08e17d532")

    // It knows the clips of its child clips by their IDs. One that is added twice has to be removed twice.
    virtual void AddChildClipID(const IClipRef& inClip) = 0;
    virtual void RemoveChildClipID(const IClipRef& inClip) = 0;
    virtual void ReplaceChildClipID(const kelcore::utility::Guid& inOldID, const IClipRef& inClip) = 0;

    // Empty when there is no such clip.
    virtual IContentRef GetContent(const kelcore::utility::Guid& inMediaType, ORX::UInt32 inIndex) const = 0;
    virtual void SetOwner(const ORX::WeakReference& inOwner) = 0;

    virtual void PreProcess(PreProcessContext& ioContext) = 0;
    virtual void PostProcess(PostProcessContext& ioContext) = 0;
    virtual void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) = 0;
};
using IMasterClipPrivateRef = ORX::InterfaceRef<IMasterClipPrivate>;

} // namespace BE
