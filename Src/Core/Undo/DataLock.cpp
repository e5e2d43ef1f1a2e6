#include "Core/DataLock.h"

#include "kelcore/Contract.h"

namespace BE {

bool DataLock::TryLock(const IDataLockClientRef& inClient, ORX::UInt32& outCookie)
{
    KEL_REQUIRE(inClient != NULL);
    IDataLockClientRef previous;
    {
        const ORX::CriticalSectionLock lock(mCriticalSection);
        if (mRevocationCount != 0) return false;
        previous = std::exchange(mHolder, inClient);
        outCookie = mCookie = mNextCookie++;
    }
    if (previous && previous != inClient) previous->OnDataLockRevoked();
    return true;
}

void DataLock::Unlock(ORX::UInt32 inCookie)
{
    IDataLockClientRef released;
    const ORX::CriticalSectionLock lock(mCriticalSection);
    if (inCookie == mCookie) released = std::exchange(mHolder, {});
}

DataLock::Revocation::Revocation(DataLock& ioLock) : mLock(ioLock)
{
    IDataLockClientRef previous;
    {
        const ORX::CriticalSectionLock lock(mLock.mCriticalSection);
        ++mLock.mRevocationCount;
        previous = std::exchange(mLock.mHolder, {});
    }
    try {
        if (previous) previous->OnDataLockRevoked();
    } catch (...) {
        mLock.EndRevocation(); // no destructor will do it
        throw;
    }
}

DataLock::Revocation::~Revocation() { mLock.EndRevocation(); }

void DataLock::EndRevocation() noexcept
{
    const ORX::CriticalSectionLock lock(mCriticalSection);
    --mRevocationCount;
}

} // namespace BE
