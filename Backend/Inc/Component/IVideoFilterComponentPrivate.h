/*
 * Gives a video effect its clip track item through a single call, which every concrete implementer
 * has to define.
 */
#pragma once
#include "BE/Sequence/IClipTrackItem.h"

namespace BE {

struct IVideoFilterComponentPrivate : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IVideoFilterComponentPrivate, "58ad0416-582b-478d-8842-2a4453bd40bf")
    virtual void SetClipTrackItem(const IClipTrackItemRef& inClipTrackItem) = 0; // at once, without undo
};
using IVideoFilterComponentPrivateRef = ORX::InterfaceRef<IVideoFilterComponentPrivate>;

} // namespace BE
