/*
 * Plain value types that start at zero and compare member by member. ParamRect compares its edges
 * as stored, so two rectangles of equal size at different positions are unequal. No range is
 * checked here.
 */
#pragma once
#include "ORX/Types.h"

namespace ORX {

template <class T>
struct ParamPoint {
    T x{}, y{};
    bool operator==(const ParamPoint&) const = default;
};

struct ParamRect {
    SInt32 left = 0, top = 0, right = 0, bottom = 0;
    bool operator==(const ParamRect&) const = default;
};

struct ParamDimension {
    SInt32 width = 0, height = 0;
    bool operator==(const ParamDimension&) const = default;
};

// red + green * 256 + blue * 65536, the top byte 0.
struct ParamColor {
    UInt32 value = 0;
    bool operator==(const ParamColor&) const = default;
};

// Seconds since 1970-01-01 00:00 UTC.
struct Date {
    SInt64 seconds = 0;
    bool operator==(const Date&) const = default;
};

} // namespace ORX
