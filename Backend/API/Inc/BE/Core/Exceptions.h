#pragma once
#include "ORX/Types.h"

// What edits and queries of several areas throw at a wrong argument.
namespace BE {

struct exInvalidTime : ORX::Exception {
    exInvalidTime() noexcept : Exception("BE: An invalid time value was passed to the Backend.") {}
};
struct exInvalidTimeRange : ORX::Exception {
    exInvalidTimeRange() noexcept : Exception("BE: An invalid time range (start-end) was passed to the Backend.") {}
};
struct exInvalidTrackIndex : ORX::Exception {
    exInvalidTrackIndex() noexcept : Exception("BE: An invalid track index was passed to the sequence.") {}
};
struct exInvalidTrackItemType : ORX::Exception {
    exInvalidTrackItemType() noexcept : Exception("BE: An invalid track item type was passed to the sequence.") {}
};
struct exUnrecognizedMediaType : ORX::Exception {
    exUnrecognizedMediaType() noexcept : Exception("BE: An invalid media type was passed to the Backend.") {}
};

} // namespace BE
