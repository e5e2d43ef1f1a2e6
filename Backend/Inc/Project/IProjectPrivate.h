#pragma once
#include "BE/Sequence/ISequence.h"

namespace BE {

// What a sequence asks of its project.
struct IProjectPrivate : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IProjectPrivate, "c066b1d1-287a-49dd-bc90-176b5428fcd8")
    // Makes the sequence known by its ID. One that has none gets it now or, when that is deferred, at the end of the
    // load.
    virtual void AddSequence(const ISequenceRef& inSequence, bool inDefer) = 0;
};
using IProjectPrivateRef = ORX::InterfaceRef<IProjectPrivate>;

} // namespace BE
