#include "BE/Core/BackendLock.h"

#include <pthread.h>

#include <type_traits>

namespace BE {

namespace {

// Goes from hand to hand: when it is let go, whoever has waited longest has it already. An ordinary lock is free until
// a waiting thread has woken up, so one that draws without a pause would take it again and again before the editor.
struct FairLock {
    FairLock()
    {
        pthread_mutexattr_t attributes;
        pthread_mutexattr_init(&attributes);
        pthread_mutexattr_settype(&attributes, PTHREAD_MUTEX_RECURSIVE);
        pthread_mutexattr_setprotocol(&attributes, PTHREAD_PRIO_INHERIT); // the kind that the system hands over
        pthread_mutex_init(lock.native_handle(), &attributes);
        pthread_mutexattr_destroy(&attributes);
    }

    ORX::CriticalSection lock;
};
static_assert(std::is_trivially_destructible_v<FairLock>, "It is still used while the process ends.");

} // namespace

ORX::CriticalSection& GetBackendLock()
{
    static FairLock sLock;
    return sLock.lock;
}

} // namespace BE
