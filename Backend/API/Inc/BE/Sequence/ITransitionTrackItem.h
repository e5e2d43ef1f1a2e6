#pragma once
#include "ORX/Strings.h"
#include "ORX/Unknown.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

struct ITransition;
using ITransitionRef = ORX::InterfaceRef<ITransition>;

// A transition over a cut, or a fade at one end of a clip. It also answers ITrackItem. While its plug-in is missing it
// keeps everything that it has.
struct ITransitionTrackItem : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ITransitionTrackItem, "054d2a0d-a8a8-4262-bad4-37a8f489a910")

    virtual ITransitionRef GetTransition() const = 0;                   // empty without a plug-in
    virtual void SetTransition(const ITransitionRef& inTransition) = 0; // only while it has none; takes its names
    virtual kelcore::UTF16String GetDisplayName() const = 0;
    virtual ORX::ImmutableString GetMatchName() const = 0;
    virtual float GetAlignmentFraction() const = 0; // where the cut lies: 0 at the start, 1 at the end

    virtual kelmediatypes::FrameRate GetFrameRate() const = 0; // of sound; zero for pictures
    virtual ORX::UInt32 GetChannelMask() const = 0;            // all bits: a transition takes in every channel
};
using ITransitionTrackItemRef = ORX::InterfaceRef<ITransitionTrackItem>;

} // namespace BE
