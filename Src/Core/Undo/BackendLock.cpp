#include "BE/Core/BackendLock.h"

namespace BE {

ORX::CriticalSection& GetBackendLock()
{
    static constinit ORX::CriticalSection sLock;
    return sLock;
}

} // namespace BE
