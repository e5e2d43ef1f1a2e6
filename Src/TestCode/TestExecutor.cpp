/*
 * Builds a new executor on each call and caps its undo stack at 32 entries.
 */
#include "TestCode/TestExecutor.h"

#include "Core/Executor.h"

BE::IExecutorRef BE::CreateTestExecutor()
{
    const IExecutorRef executor(ORX::NewInstance<Executor>());
    executor->GetUndoStack()->SetMaxUndoDepth(32);
    return executor;
}
