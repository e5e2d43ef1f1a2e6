#pragma once
#include "ORX/Unknown.h"

namespace BE {

struct IDataLockClient : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IDataLockClient, "5f0c7c1d-52a0-4c5b-9a0d-2f0be6a4c7d1")
    virtual void OnDataLockRevoked() = 0; // somebody else holds the lock now
};
using IDataLockClientRef = ORX::InterfaceRef<IDataLockClient>;

// A lease on the data of a document for somebody who reads it over a longer time. It blocks nobody: an edit or
// another client takes it over, and the holder is told.
struct IDataLock : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IDataLock, "181207ee-360a-4fd0-a7ae-2aa2c33ee84a")

    // False, with outCookie unchanged, while an edit is running.
    virtual bool TryLock(const IDataLockClientRef& inClient, ORX::UInt32& outCookie) = 0;
    virtual void Unlock(ORX::UInt32 inCookie) = 0; // nothing when the lock has changed hands since
    virtual ORX::ORXUnknownRef GetSelfReference() = 0;
};
using IDataLockRef = ORX::InterfaceRef<IDataLock>;

} // namespace BE
