#pragma once
#include "BE/Clip/IChildClip.h"
#include "BE/Host/ProjectLoadSupport.h"

namespace BE {

class PostProcessContext;
class PreProcessContext;

struct IChildClipPrivate : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IChildClipPrivate, "e8b35c92-46af-4d17-8c0e-3b7d95a2f161")

    // Like IChildClip::Retarget, to a master clip in which everything lies later by the offset. The duration is that of
    // its source; kTime_Invalid leaves it as it is known.
    virtual ORX::Result MoveToMasterClip(const ORX::InterfaceRef<IMasterClip>& inMasterClip,
                                         const ContentIndexMap& inMap, const kelmediatypes::TickTime& inOffset,
                                         const kelmediatypes::TickTime& inDuration) = 0;

    // The passes before a save and after a load. They go to the master clip first, then to the clip.
    virtual void PreProcess(PreProcessContext& ioContext) = 0;
    virtual void PostProcess(PostProcessContext& ioContext) = 0;
    virtual void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) = 0;
};
using IChildClipPrivateRef = ORX::InterfaceRef<IChildClipPrivate>;

} // namespace BE
