#pragma once
#include "BE/Host/Progress.h"
#include "Core/Steps.h"

namespace BE {

// A stage of a progress, which may be empty. It ends with its scope, however that is left.
class ProgressStage {
public:
    ProgressStage(const IProgressRef& inProgress, ORX::UInt64 inWeight, ORX::UInt64 inSteps) : mProgress(inProgress)
    {
        if (mProgress) mProgress->Begin(inWeight, inSteps);
    }
    ~ProgressStage()
    {
        if (mProgress) TryStep([&] { mProgress->End(); });
    }
    ProgressStage(const ProgressStage&) = delete;
    ProgressStage& operator=(const ProgressStage&) = delete;

    // True when the user asked to cancel.
    bool Step(ORX::UInt64 inCount) { return mProgress && mProgress->Step(inCount); }

private:
    IProgressRef mProgress;
};

} // namespace BE
