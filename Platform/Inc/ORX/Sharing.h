#pragma once
#include <atomic>
#include <memory>
#include <mutex>

#include "ORX/Types.h"
#include "kelcore/Contract.h"

namespace ORX {

using AtomicValue = std::atomic<SInt32>;

template <class T, class Count = AtomicValue>
using ObjectPtr = std::shared_ptr<T>;

// Entered again by its own thread; usable before and after the library's own lifetime.
using CriticalSection = std::recursive_mutex;
using CriticalSectionLock = std::lock_guard<CriticalSection>;

struct SharedObjectBase {
    // One of 64 locks, handed out in turn.
    static CriticalSection* GetCriticalSection() noexcept;
};

// Holds a record that is shared until it changes. Everything that ever shared a record shares the lock, so the
// lock is taken first and the record looked up after that. Never take the lock of a second holder while holding one.
template <class T>
class SharedObject : public SharedObjectBase {
public:
    SharedObject() = default;
    SharedObject(const SharedObject& inOther) { Adopt(inOther); }
    SharedObject& operator=(const SharedObject&) = delete;

    void CreateTag()
    {
        KEL_REQUIRE(mTag == NULL);
        mLock = GetCriticalSection();
        mTag = std::make_shared<T>();
    }

    // Shares the other holder's record and lock. For a holder that no other thread knows yet.
    void Adopt(const SharedObject& inOther)
    {
        const CriticalSectionLock lock(inOther.GetLock());
        mLock = inOther.mLock;
        mTag = inOther.mTag;
    }

    void Lock() const { GetLock().lock(); }
    void Unlock() const { GetLock().unlock(); }

    const T& Get() const
    {
        KEL_REQUIRE(mTag != NULL);
        return *mTag;
    } // under Lock
    T& Get()
    {
        KEL_REQUIRE(mTag != NULL);
        return *mTag;
    } // after MakeUnique

    // Returns with the lock held and the record owned by this holder alone.
    void MakeUnique()
    {
        std::unique_lock lock(GetLock());
        if (mTag.use_count() > 1) mTag = std::make_shared<T>(*mTag);
        lock.release();
    }

    // Whether both hold the same record, so that neither has changed since one was made from the other.
    bool SharesRecordWith(const SharedObject& inOther) const
    {
        if (mLock != inOther.mLock) return false;
        const CriticalSectionLock lock(GetLock());
        return mTag == inOther.mTag;
    }

    class ReadLock {
    public:
        explicit ReadLock(const SharedObject& inHolder) : mHolder(inHolder) { mHolder.Lock(); }
        ~ReadLock() { mHolder.Unlock(); }
        ReadLock(const ReadLock&) = delete;
        ReadLock& operator=(const ReadLock&) = delete;
        const T* operator->() const { return mHolder.mTag.get(); }
        const T& operator*() const { return *mHolder.mTag; }

    private:
        const SharedObject& mHolder;
    };

    // For a thread that must not wait. It is false, and shows nothing, when another one has the lock.
    class TryReadLock {
    public:
        explicit TryReadLock(const SharedObject& inHolder)
            : mHolder(inHolder), mHold(inHolder.GetLock(), std::try_to_lock)
        {}
        explicit operator bool() const { return mHold.owns_lock(); }
        const T* operator->() const { return mHolder.mTag.get(); }
        const T& operator*() const { return *mHolder.mTag; }

    private:
        const SharedObject& mHolder;
        std::unique_lock<CriticalSection> mHold;
    };

    class ChangeLock {
    public:
        explicit ChangeLock(SharedObject& inHolder) : mHolder(inHolder) { mHolder.MakeUnique(); }
        ~ChangeLock() { mHolder.Unlock(); }
        ChangeLock(const ChangeLock&) = delete;
        ChangeLock& operator=(const ChangeLock&) = delete;
        T* operator->() const { return mHolder.mTag.get(); }
        T& operator*() const { return *mHolder.mTag; }

    private:
        SharedObject& mHolder;
    };

private:
    // The lock never changes once there is a record, so it can be read without holding anything.
    CriticalSection& GetLock() const
    {
        KEL_REQUIRE_AS(mLock != nullptr, "mTag != NULL");
        return *mLock;
    }

    CriticalSection* mLock = nullptr;
    ObjectPtr<T> mTag;
};

} // namespace ORX
