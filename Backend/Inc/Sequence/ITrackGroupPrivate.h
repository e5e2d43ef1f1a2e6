#pragma once
#include "BE/Host/ProjectLoadSupport.h"
#include "BE/Sequence/IClipTrack.h"

namespace BE {

class PostProcessContext;
class PreProcessContext;

// What a sequence asks of its track groups.
struct ITrackGroupPrivate : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ITrackGroupPrivate, "a0bda7c2-6696-4755-8e29-96d0f46370b4")

    virtual std::vector<IClipTrackRef>& GetClipTracks() = 0;

    // The action passes the flag on to every track and clip; the setter does not.
    virtual IActionRef CreateSetInUseAction(bool inIsInUse) = 0;
    virtual void SetInUse(bool inIsInUse) = 0;
    virtual bool IsInUse() const = 0;

    // The pass before a save and the two after a load.
    virtual void PreProcess(PreProcessContext& ioContext) = 0;
    virtual void PostProcess(PostProcessContext& ioContext) = 0;
    virtual void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) = 0;

    // What previews are filed under.
    virtual void SetSequenceID(const kelcore::utility::Guid& inID) = 0;
    virtual void SetPreviewFormatIdentifier(const kelcore::utility::Guid& inIdentifier) = 0;
};
using ITrackGroupPrivateRef = ORX::InterfaceRef<ITrackGroupPrivate>;

} // namespace BE
