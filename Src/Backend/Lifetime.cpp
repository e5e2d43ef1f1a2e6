#include "Backend/Lifetime.h"

namespace BE {

void Lifetime::Start()
{
    const ORX::CriticalSectionLock lock(mLock);
    if (mStartCount == 0) {
        try {
            for (; mDoneSteps < mSteps.size(); ++mDoneSteps) mSteps[mDoneSteps].start();
        } catch (...) {
            UndoSteps();
            throw;
        }
    }
    ++mStartCount;
}

void Lifetime::Stop()
{
    const ORX::CriticalSectionLock lock(mLock);
    if (mStartCount > 0 && --mStartCount == 0) UndoSteps();
}

void Lifetime::UndoSteps()
{
    while (mDoneSteps > 0)
        if (const auto stop = mSteps[--mDoneSteps].stop) stop();
}

} // namespace BE
