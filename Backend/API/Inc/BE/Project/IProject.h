#pragma once
#include "BE/Sequence/ISequence.h"
#include "kelcore/String.h"

namespace BE {

struct IProject : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IProject, "e11b087f-18f2-450e-a711-9ecaf3f73f76")
    virtual kelcore::UTF16String GetName() const = 0;
    virtual ISequenceRef FindSequence(ORX::UInt32 inSequenceID) const = 0; // or an empty reference
};
using IProjectRef = ORX::InterfaceRef<IProject>;

} // namespace BE
