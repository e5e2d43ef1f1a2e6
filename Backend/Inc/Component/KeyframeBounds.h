#pragma once
#include <algorithm>
#include <limits>

#include "ORX/Values.h"
#include "kelcore/String.h"

namespace BE {

// The least and the greatest value of a parameter. At first they let every value through.
template <class T>
struct KeyframeBounds {
    T lower = std::numeric_limits<T>::lowest();
    T upper = std::numeric_limits<T>::max(); // an empty text bounds nothing

    // The upper bound wins if the two are crossed.
    T Clamp(const T& inValue) const
    {
        const T& raised = inValue < lower ? lower : inValue;
        return IsAbove(raised) ? upper : raised;
    }

    // A bound never passes the other one.
    void SetLower(const T& inLower) { lower = IsAbove(inLower) ? upper : inLower; }
    void SetUpper(const T& inUpper) { upper = IsOpen(inUpper) || !(inUpper < lower) ? inUpper : lower; }

private:
    bool IsAbove(const T& inValue) const { return upper < inValue && !IsOpen(upper); }

    // Texts have no greatest one.
    static bool IsOpen(const T& inUpper)
    {
        if constexpr (std::is_same_v<T, kelcore::UTF16String>)
            return inUpper.empty();
        else
            return false;
    }
};

// The same for a point, each coordinate by itself. Here the lower bound wins if the two are crossed.
struct PointBounds {
    using Point = ORX::ParamPoint<double>;

    Point lower{KeyframeBounds<double>().lower, KeyframeBounds<double>().lower};
    Point upper{KeyframeBounds<double>().upper, KeyframeBounds<double>().upper};

    Point Clamp(const Point& inValue) const
    {
        return {std::max(std::min(inValue.x, upper.x), lower.x), std::max(std::min(inValue.y, upper.y), lower.y)};
    }
};

} // namespace BE
