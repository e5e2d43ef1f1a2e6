#pragma once
#include <atomic>
#include <new>

#include "ORX/Sharing.h"
#include "ORX/Unknown.h"

namespace BE {

// The one object of a class, in static storage: the first Get builds it, the last Release destroys it in place, and the
// next Get builds it anew. Getting it takes no lock while it exists. T counts its references with AddRef and Release
// from here; its constructor and destructor must not get it.
template <class T>
class Singleton {
public:
    static ORX::InterfaceRef<T> Get()
    {
        // The hold keeps a last Release on another thread from destroying the object before it is handed out.
        const Hold hold;
        return reinterpret_cast<T*>(sStorage);
    }

    static void AddRef() noexcept { ++sUseCount; }

    static void Release() noexcept
    {
        if (--sUseCount != 0) return;
        const ORX::CriticalSectionLock lock(sLock);
        ORX::SInt32 unused = 0;
        if (sUseCount.compare_exchange_strong(unused, kNotBuilt)) reinterpret_cast<T*>(sStorage)->~T();
    }

private:
    static constexpr ORX::SInt32 kNotBuilt = -10000000;

    struct Hold {
        Hold()
        {
            if (++sUseCount >= 0) return;
            const ORX::CriticalSectionLock lock(sLock);
            if (sUseCount >= 0) return; // built by another thread meanwhile
            try {
                new (sStorage) T;
            } catch (...) {
                --sUseCount;
                throw;
            }
            sUseCount -= kNotBuilt;
        }
        ~Hold() { --sUseCount; }
    };

    alignas(T) static inline std::byte sStorage[sizeof(T)];
    static inline std::atomic<ORX::SInt32> sUseCount{kNotBuilt};
    static inline ORX::CriticalSection sLock;
};

} // namespace BE
