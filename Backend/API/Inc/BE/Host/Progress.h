#pragma once
#include "ORX/Unknown.h"

namespace BE {

// Shows the progress of long work and lets the user cancel it. Stages nest: the weight of a stage is the number of
// steps of the enclosing one that it covers.
struct IProgress : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IProgress, "3c1c4f4e-8d8b-4a40-9b62-0b9a5d0f7c11")
    virtual void Begin(ORX::UInt64 inWeight, ORX::UInt64 inSteps) = 0;
    virtual bool Step(ORX::UInt64 inCount) = 0; // true: the user asked to cancel
    virtual void End() = 0;
};
using IProgressRef = ORX::InterfaceRef<IProgress>;
using IProgressCallback = IProgress;
using IProgressCallbackRef = IProgressRef;

// Shows whether a preview is still wanted while it is rendered.
struct IRenderProgress : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IRenderProgress, "a3f6c1d2-5b0e-4f57-9c43-6e2d1b8f4a90")
    virtual bool IsCancelled() = 0;
};
using IRenderProgressRef = ORX::InterfaceRef<IRenderProgress>;

} // namespace BE
