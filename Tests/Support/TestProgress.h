#pragma once
#include "BE/Host/Progress.h"

namespace BE::Test {

// Asks to cancel at the step with a number, and knows whether every stage was ended.
class TestProgress final : public IProgress {
    ORX_OBJECT(TestProgress, IProgress)
public:
    explicit TestProgress(int inCancelAt = 0) : mCancelAt(inCancelAt) {}

    void Begin(ORX::UInt64, ORX::UInt64) override { ++openStages; }
    bool Step(ORX::UInt64) override { return ++steps == mCancelAt; }
    void End() override { --openStages; }

    int openStages = 0;
    int steps = 0;

private:
    int mCancelAt;
};

} // namespace BE::Test
