#pragma once
#include <atomic>
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

#include "ORX/Types.h"

namespace ORX {

using InterfaceID = kelcore::utility::Guid;

// In an interface: its ID. In a class: its class identity, answered with the object itself.
#define ORX_INTERFACE_ID(Self, Text) \
public:                              \
    using IdentityOf = Self;         \
    static constexpr ORX::InterfaceID kInterfaceID{Text};

struct ORXUnknown {
    ORX_INTERFACE_ID(ORXUnknown, "4f9cb3f7-c5df-4f33-b5a5-784cdf9c3fb9")
    virtual void AddRef() noexcept = 0;
    virtual void Release() noexcept = 0;
protected:
    virtual ~ORXUnknown() = default;
public:
    // A hit adds a reference and answers 0; a miss gives null and kResult_NoInterface.
    virtual Result QueryInterface(const InterfaceID& inID, void** outInterface) noexcept = 0;
};

[[noreturn, gnu::cold, gnu::noinline]] inline void ThrowNullInterface() { throw NullInterfaceException(); }

template <class T>
class InterfaceRef {
    // An unambiguous base is reached by a plain pointer conversion, except the root, which must be
    // the same pointer whatever face it is asked through.
    template <class U> static constexpr bool kUpcast = std::is_convertible_v<U*, T*> && !std::is_same_v<T, ORXUnknown>;
public:
    InterfaceRef(T* inObject = nullptr) noexcept : mObject(inObject)
    {
        if (mObject) mObject->AddRef();
    }
    InterfaceRef(const InterfaceRef& inOther) noexcept : InterfaceRef(inOther.mObject) {}
    InterfaceRef(InterfaceRef&& inOther) noexcept : mObject(std::exchange(inOther.mObject, nullptr)) {}

    // Queries the object; empty when it does not answer T. Implicit only towards a base or the root.
    template <class U>
        requires(!std::is_same_v<T, U>)
    explicit(!kUpcast<U> && !std::is_same_v<T, ORXUnknown>) InterfaceRef(const InterfaceRef<U>& inOther) noexcept
    {
        if constexpr (kUpcast<U>) {
            if ((mObject = inOther.Get())) mObject->AddRef();
        } else if (inOther.Get()) {
            static_assert(std::is_same_v<typename T::IdentityOf, T>, "T has no interface ID of its own");
            void* found = nullptr;
            inOther.Get()->QueryInterface(T::kInterfaceID, &found);
            mObject = static_cast<T*>(found);
        }
    }
    template <class U>
        requires(!std::is_same_v<T, U> && kUpcast<U>)
    InterfaceRef(InterfaceRef<U>&& inOther) noexcept : mObject(std::exchange(inOther.mObject, nullptr))
    {}

    // Takes over a reference that was counted already.
    static InterfaceRef Adopt(T* inCounted) noexcept
    {
        InterfaceRef result;
        result.mObject = inCounted;
        return result;
    }

    ~InterfaceRef()
    {
        if (mObject) mObject->Release();
    }
    InterfaceRef& operator=(InterfaceRef inOther) noexcept
    {
        std::swap(mObject, inOther.mObject);
        return *this;
    }

    T* operator->() const
    {
        if (!mObject) ThrowNullInterface();
        return mObject;
    }
    T& operator*() const { return *operator->(); }
    T* Get() const noexcept { return mObject; } // may be null
    explicit operator bool() const noexcept { return mObject != nullptr; }

    template <class U> bool IsSameObject(const InterfaceRef<U>& inOther) const noexcept
    {
        return dynamic_cast<const void*>(mObject) == dynamic_cast<const void*>(inOther.Get());
    }
    friend bool operator==(const InterfaceRef& a, std::nullptr_t) noexcept { return !a.mObject; }
    friend bool operator<(const InterfaceRef& a, const InterfaceRef& b) noexcept
    {
        return std::less<T*>()(a.mObject, b.mObject);
    }
private:
    template <class U> friend class InterfaceRef;
    T* mObject = nullptr;
};

template <class T, class U>
bool operator==(const InterfaceRef<T>& a, const InterfaceRef<U>& b) noexcept
{
    return a.IsSameObject(b);
}

using ORXUnknownRef = InterfaceRef<ORXUnknown>;

template <class T, class... Args>
InterfaceRef<T> NewInstance(Args&&... inArgs)
{
    return InterfaceRef<T>(new T(std::forward<Args>(inArgs)...));
}

// The first of the answers (an interface, a part, or Self) that knows inID. Adds no reference.
template <class Self, class First, class... Rest>
void* FindAnswer(Self* self, const InterfaceID& inID) noexcept
{
    void* found = nullptr;
    if constexpr (std::is_same_v<First, Self>) {
        static_assert(std::is_same_v<typename Self::IdentityOf, Self>, "the class has no identity of its own");
        if (inID == Self::kInterfaceID) found = self;
    } else if constexpr (requires(First* part) { part->InternalQueryInterface(inID); }) {
        found = static_cast<First*>(self)->First::InternalQueryInterface(inID);
    } else {
        static_assert(std::is_same_v<typename First::IdentityOf, First>, "the interface has no ID of its own");
        if (inID == First::kInterfaceID)
            found = static_cast<First*>(self);
        else if (inID == ORXUnknown::kInterfaceID)
            found = static_cast<ORXUnknown*>(static_cast<First*>(self));
    }
    if constexpr (sizeof...(Rest) > 0)
        if (!found) return FindAnswer<Self, Rest...>(self, inID);
    return found;
}

// An abstract part: answers, and leaves counting to the concrete class.
#define ORX_PART(Self, ...)                                                            \
public:                                                                                \
    void AddRef() noexcept override = 0;                                               \
    void Release() noexcept override = 0;                                              \
    ORX::Result QueryInterface(const ORX::InterfaceID&, void**) noexcept override = 0; \
    void* InternalQueryInterface(const ORX::InterfaceID& inID) noexcept                \
    {                                                                                  \
        return ORX::FindAnswer<Self, __VA_ARGS__>(this, inID);                         \
    }                                                                                  \
private:

// A concrete class that writes AddRef and Release itself (singletons, objects on the stack).
#define ORX_ANSWERS(Self, ...)                                                                      \
public:                                                                                             \
    ORX::Result QueryInterface(const ORX::InterfaceID& inID, void** outInterface) noexcept override \
    {                                                                                               \
        *outInterface = InternalQueryInterface(inID);                                               \
        if (!*outInterface) return ORX::kResult_NoInterface;                                        \
        AddRef();                                                                                   \
        return 0;                                                                                   \
    }                                                                                               \
    void* InternalQueryInterface(const ORX::InterfaceID& inID) noexcept                             \
    {                                                                                               \
        return ORX::FindAnswer<Self, __VA_ARGS__>(this, inID);                                      \
    }                                                                                               \
private:

class ReferenceCount {
public:
    void Add() noexcept { mCount.fetch_add(1, std::memory_order_relaxed); }

    // True when that was the last reference, so that the object has to be deleted now. A class can have a say in which
    // thread that is: its TakeLastReference answers whether the reference lives on elsewhere.
    template <class Object> bool Drop(Object& ioObject) noexcept
    {
        UInt32 count = mCount.load(std::memory_order_relaxed);
        do {
            if constexpr (requires { ioObject.TakeLastReference(); })
                if (count == 1 && ioObject.TakeLastReference()) return false;
        } while (!mCount.compare_exchange_weak(count, count - 1, std::memory_order_acq_rel, std::memory_order_relaxed));
        if (count != 1) return false;
        mCount.store(kDying, std::memory_order_relaxed);
        return true;
    }

    bool AddUnlessGone() noexcept
    {
        UInt32 count = mCount.load(std::memory_order_relaxed);
        while (count > 0 && count < kDying)
            if (mCount.compare_exchange_weak(count, count + 1, std::memory_order_acquire, std::memory_order_relaxed))
                return true;
        return false;
    }

private:
    // Stands in the count while the object is deleted: a reference that the destructor takes to its own object can't
    // delete it again, and a weak reference sees that it is too late.
    static constexpr UInt32 kDying = 1u << 30;

    std::atomic<UInt32> mCount{0};
};

// A concrete class with a count of its own.
#define ORX_OBJECT(Self, ...)                            \
    ORX_ANSWERS(Self, __VA_ARGS__)                       \
public:                                                  \
    void AddRef() noexcept override { mRefCount.Add(); } \
    void Release() noexcept override                     \
    {                                                    \
        if (mRefCount.Drop(*this)) delete this;          \
    }                                                    \
private:                                                 \
    ORX::ReferenceCount mRefCount;

// The record that outlives a brokered object as long as weak references hold it.
class ReferenceBroker : public ReferenceCount {
public:
    explicit ReferenceBroker(ORXUnknown* inObject) noexcept : mObject(inObject) {}
    ORXUnknown* TryAcquire() noexcept { return AddUnlessGone() ? mObject : nullptr; } // the object, counted once more

private:
    ORXUnknown* const mObject;
};
using WeakReference = std::shared_ptr<ReferenceBroker>;

struct IWeakReferenceCapable : ORXUnknown {
    ORX_INTERFACE_ID(IWeakReferenceCapable, "F30494F3-AFD0-4490-94B8-0ED6670526FF")
    virtual WeakReference GetWeakReference() const = 0;
};
using IWeakReferenceCapableRef = InterfaceRef<IWeakReferenceCapable>;

// The object behind a weak reference, held for as long as the result lives; empty when it is gone.
inline ORXUnknownRef LockedWeakReference(const WeakReference& inReference) noexcept
{
    return ORXUnknownRef::Adopt(inReference ? inReference->TryAcquire() : nullptr);
}

// A concrete class that can be referred to weakly. Also answers GetWeakReference for whichever
// bases declare it, if any: hence final in place of override.
#define ORX_BROKERED_OBJECT(Self, ...)                                            \
    ORX_ANSWERS(Self, __VA_ARGS__)                                                \
public:                                                                           \
    void AddRef() noexcept override { mBroker->Add(); }                           \
    void Release() noexcept override                                              \
    {                                                                             \
        if (mBroker->Drop(*this)) delete this;                                    \
    }                                                                             \
    virtual ORX::WeakReference GetWeakReference() const final { return mBroker; } \
private:                                                                          \
    ORX::WeakReference mBroker = std::make_shared<ORX::ReferenceBroker>(          \
        static_cast<ORX::ORXUnknown*>(InternalQueryInterface(ORX::ORXUnknown::kInterfaceID)));

} // namespace ORX
