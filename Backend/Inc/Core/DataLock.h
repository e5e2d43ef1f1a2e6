#pragma once
#include "BE/Core/IDataLock.h"
#include "ORX/Sharing.h"

namespace BE {

class DataLock final : public IDataLock {
    ORX_OBJECT(DataLock, IDataLock, DataLock)
    ORX_INTERFACE_ID(DataLock, "ae26a3d4-8202-4b43-8761-c5c9515f682a")

    bool TryLock(const IDataLockClientRef& inClient, ORX::UInt32& outCookie) override;
    void Unlock(ORX::UInt32 inCookie) override;
    ORX::ORXUnknownRef GetSelfReference() override { return this; }

    // Takes the lock away from its client for as long as this object lives. Such times may overlap. A client that
    // throws when it is told keeps the edit from starting, and the lock is free again.
    class Revocation {
    public:
        explicit Revocation(DataLock& ioLock);
        ~Revocation();
        Revocation(const Revocation&) = delete;
        Revocation& operator=(const Revocation&) = delete;

    private:
        DataLock& mLock;
    };

private:
    void EndRevocation() noexcept;

    // Both leave the clients out of the critical section: they may come back to the lock at once.
    ORX::CriticalSection mCriticalSection;
    ORX::UInt32 mNextCookie = 1;
    ORX::UInt32 mRevocationCount = 0;
    ORX::UInt32 mCookie = 0; // of the holder
    IDataLockClientRef mHolder;
};

} // namespace BE
