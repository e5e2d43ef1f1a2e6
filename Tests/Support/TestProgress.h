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

// Lets a render go on for so many questions.
struct StopAfter final : IRenderProgress {
    ORX_OBJECT(StopAfter, IRenderProgress)
public:
    explicit StopAfter(int inQuestions) : questions(inQuestions) {}
    bool IsCancelled() override { return questions-- <= 0; }
    int questions;
};

} // namespace BE::Test
