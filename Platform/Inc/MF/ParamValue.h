#pragma once
#include <atomic>
#include <concepts>

#include "MF/Types.h"
#include "ORX/Sharing.h"

namespace MF {

// For the ten value types: numbers in decimal (float with 12 and double with 24 decimals), "true" or "false", the
// text itself, "BinaryData" and "x:y".
template <class T>
kelcore::UTF16String ParamValueText(const T& inValue);

// One value of any parameter type. Callers compare the type code, then cast.
class ParamValueBase {
public:
    virtual ~ParamValueBase() = default;
    virtual std::uint32_t GetType() const = 0;
};

// A number or bool may be read while another thread sets it.
template <class T>
class ParamValue : public ParamValueBase {
public:
    explicit ParamValue(const T& inValue = T()) : mValue(inValue) {}
    ParamValue(const ParamValue& inOther) : ParamValue(inOther.Load()) {}
    ParamValue& operator=(const ParamValue& inOther)
    {
        Store(inOther.Load());
        return *this;
    }

    std::uint32_t GetType() const override { return ParamType<T>::kCode; }
    virtual void SetValue(const T& inValue) { Store(inValue); }
    virtual T GetValue() const { return Load(); }
    virtual kelcore::UTF16String ToString() const { return ParamValueText(Load()); }
    virtual ORX::ObjectPtr<ParamValue> Clone() const { return std::make_shared<ParamValue>(*this); }

    T GetBinaryData() const
        requires std::same_as<T, BinaryData>
    {
        return GetValue();
    }
    T GetPoint() const
        requires std::same_as<T, ORX::ParamPoint<double>>
    {
        return GetValue();
    }

private:
    static constexpr bool kIsNumber = std::is_arithmetic_v<T>;

    T Load() const
    {
        if constexpr (kIsNumber)
            return std::atomic_ref<T>(mValue).load(std::memory_order_relaxed);
        else
            return mValue;
    }
    void Store(const T& inValue)
    {
        if constexpr (kIsNumber)
            std::atomic_ref<T>(mValue).store(inValue, std::memory_order_relaxed);
        else
            mValue = inValue;
    }

    mutable T mValue; // an atomic read wants a changeable object
};

using ArbParamValue = ParamValue<BinaryData>;
using PointParamValue = ParamValue<ORX::ParamPoint<double>>;

} // namespace MF
