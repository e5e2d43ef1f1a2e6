#pragma once
#include "BE/Component/IComponent.h"
#include "BE/Host/Plugins.h"
#include "BE/Sequence/IClipTrackItem.h"
#include "BE/Sequence/ISequence.h"

namespace BE {

// A video effect of a plug-in. Without the plug-in it is offline and keeps everything that it has.
struct IVideoFilterComponent : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IVideoFilterComponent, "1817aa87-0a85-429c-bb27-1b3124856b71")

    virtual IVideoFilterRef GetVideoFilter() const = 0;    // empty when offline
    virtual ORX::ImmutableString GetMatchName() const = 0; // tells the effect in projects
    virtual ORX::SInt32 GetVideoFilterType() const = 0;    // kVideoFilterType_...

    // Appends the present values of all parameters, for a renderer.
    virtual void GetParamLightCopies(std::vector<IComponentParamRef>& ioParams) = 0;

    // Tell the effect where it is used.
    virtual IActionRef CreateSetSequenceAction(const ISequenceRef& inSequence) = 0;
    virtual IActionRef CreateSetClipTrackItemAction(const IClipTrackItemRef& inClipTrackItem) = 0;
    virtual ISequenceRef GetSequence() const = 0; // empty when there is none any more

    // At once, without undo. Empty data change nothing.
    virtual void SetPrivateData(const MF::BinaryData& inData) = 0;
    virtual void SetParams(const std::vector<IComponentParamRef>& inParams) = 0;
};
using IVideoFilterComponentRef = ORX::InterfaceRef<IVideoFilterComponent>;

} // namespace BE
